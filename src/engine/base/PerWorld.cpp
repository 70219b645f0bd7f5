#include "engine/base/PerWorld.h"

#include "engine/base/Fault.h"

namespace engine {

void WorldValues::ThrowWrongThread() { throw WrongThread("No world is current on this thread."); }

void WorldValues::Clear() {
  WorldValues* former = Use(this);
  while (!m_Made.empty()) {
    uint32_t slot = m_Made.back();
    m_Made.pop_back();
    Value value = m_Values[slot];
    value.destroy(value.value);  // still readable meanwhile: its own destructor may ask for it
    m_Values[slot] = {};
  }
  Use(former == this ? nullptr : former);
}

void PerWorldBase::Store(void* value, void (*destroy)(void*)) const {
  static std::atomic<uint32_t> last = 0;
  uint32_t slot = m_Slot;
  if (slot == 0) {
    uint32_t fresh = ++last;
    if (m_Slot.compare_exchange_strong(slot, fresh)) slot = fresh;  // else another thread was first
  }
  WorldValues& world = WorldValues::Current();
  if (slot >= world.m_Values.size()) world.m_Values.resize(last + 1);
  world.m_Values[slot] = {value, destroy};
  world.m_Made.push_back(slot);
}

}  // namespace engine
