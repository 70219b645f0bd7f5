#include "engine/base/PerWorld.h"

#include "engine/base/Fault.h"

namespace engine {

void WorldValues::ThrowWrongThread() { throw WrongThread("No world is current on this thread."); }

void WorldValues::Clear() {
  WorldValues* former = Use(this);
  while (!m_Made.empty()) {
    int slot = m_Made.back();
    m_Made.pop_back();
    Value value = m_Values[slot];
    value.destroy(value.value);  // still readable meanwhile: its own destructor may ask for it
    m_Values[slot] = {};
  }
  Use(former == this ? nullptr : former);
}

void PerWorldBase::Store(void* value, void (*destroy)(void*)) const {
  WorldValues& world = WorldValues::Current();
  if (m_Slot >= int(world.m_Values.size())) world.m_Values.resize(s_SlotCount);
  world.m_Values[m_Slot] = {value, destroy};
  world.m_Made.push_back(m_Slot);
}

}  // namespace engine
