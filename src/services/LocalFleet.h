#pragma once

#include "engine/base/PerWorld.h"
#include "services/Fleet.h"
#include "services/StandIn.h"

namespace services {

// Allocates this server, once it is ready, as the command line or the environment says:
//   -allocate '{"mode": "Race", "scene": "Harbour", "users": ["ann", "bob"]}'      or the same in MATCH_ALLOCATION
class LocalFleet : public Fleet, public StandIn {
 public:
  static inline engine::PerWorld<LocalFleet> Current;
  LocalFleet();

  void Allocate(FleetAllocation allocation);  // as the manager does at any time

  State GetState() const override { return m_State; }
  const FleetAllocation& Allocation() const override { return m_Allocation; }
  void SetReady() override;
  void Shutdown() override;

 private:
  void Change(State state);

  State m_State = State::Scheduled;
  FleetAllocation m_Allocation;
  std::optional<FleetAllocation> m_Planned;
};

}  // namespace services
