#include "engine/base/Tracked.h"

#include <deque>
#include <mutex>

namespace engine {
namespace {

// Worlds may run on several threads, so all share the store.
struct CellStore {
  std::mutex mutex;
  std::deque<uint64_t> cells;
  std::vector<uint64_t*> unused;

  uint64_t* Take() {
    std::lock_guard lock(mutex);
    if (unused.empty()) return &cells.emplace_back(1);
    uint64_t* cell = unused.back();
    unused.pop_back();
    return cell;
  }
  void Return(uint64_t* cell) {
    std::lock_guard lock(mutex);
    unused.push_back(cell);
  }
};

CellStore& Store() {
  static CellStore* store = new CellStore;  // outlives every static object that holds a Ref
  return *store;
}

}  // namespace

Tracked::Tracked() : m_Cell(Store().Take()), m_Life(*m_Cell) {}

Tracked::~Tracked() { EndLife(); }

void Tracked::EndLife() {
  if (!m_Cell) return;
  ++*m_Cell;
  Store().Return(m_Cell);
  m_Cell = nullptr;
}

}  // namespace engine
