#include "services/LocalFleet.h"

#include "engine/world/Device.h"
#include "engine/world/WorldSettings.h"

namespace services {

Fleet& Fleet::Inst() { return *LocalFleet::Current; }

LocalFleet::LocalFleet() {
  auto find = [this](const char* argument, const char* variable) -> Text {
    std::string given = engine::WorldSettings::Current->ArgumentAfter(argument);
    Text text = given.empty() ? engine::Device::Environment(variable) : Text(given);
    m_IsPlanned |= !text.IsEmpty();
    return text;
  };
  auto findAll = [&](const char* argument, const char* variable) {
    Text text = find(argument, variable);
    return text.IsEmpty() ? List<Text>::Empty() : List<Text>(text.Split(','));
  };
  m_Planned = {find("-mode", "MATCH_MODE"), find("-scene", "MATCH_SCENE"), find("-room", "MATCH_ROOM"),
               findAll("-tickets", "MATCH_TICKETS"), findAll("-users", "MATCH_USERS")};
}

void LocalFleet::Allocate(FleetAllocation allocation) {
  m_Allocation = std::move(allocation);
  Change(State::Allocated);
}

void LocalFleet::SetReady() {
  Reply("SetReady", [this](const Text& error) {
    if (!error.IsAbsent() || m_State != State::Scheduled) return;
    Change(State::Ready);
    if (m_IsPlanned) Later(0, [this] { Allocate(m_Planned); });
  });
}

void LocalFleet::Shutdown() {
  Reply("Shutdown", [this](const Text& error) {
    if (error.IsAbsent()) Change(State::Shutdown);
  });
}

void LocalFleet::Change(State state) {
  if (m_State == state) return;
  m_State = state;
  OnStateChanged.RaiseEach(state);
}

}  // namespace services
