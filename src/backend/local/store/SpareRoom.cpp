/*
 * Asks for the free disk space at most once in five seconds and answers from memory in between.
 */
#include "backend/local/store/SpareRoom.h"

#include "engine/storage/Files.h"
#include "foundation/time/Time.h"

namespace game::tessel {
namespace {

constexpr double kBetweenLooks = 5;  // s

}  // namespace

bool SpareRoom::IsThere() {
  if (Time::time() < m_NextLook) return m_IsThere;
  m_NextLook = Time::time() + kBetweenLooks;
  const int64_t free = Files::FreeBytes();
  bool wasThere = std::exchange(m_IsThere, free >= least);
  // Warns only on the change from enough to too little, not at each look while the disk stays
  // full.
  if (wasThere && !m_IsThere)
    Log::Warning(Format("Only {0} MB are free in {1}. Strangers get no new accounts, events and letters any more.",
                        free >> 20, Files::DataFolder().string()));
  return m_IsThere;
}

}  // namespace game::tessel
