#pragma once

#include "engine/world/Clock.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/core/TrackableValue.h"
#include "match/net/IClusterLink.h"
#include "services/Fleet.h"

namespace game {

struct RoomModel;
using AllocationState = services::Fleet::State;

// For which match the fleet has chosen this dedicated server. There is none elsewhere.
class ClusterManager : public MonoDontDestroySingleton<ClusterManager>, public IClusterLink {
  DESCRIBED(ClusterManager, MonoDontDestroySingleton<ClusterManager>)

 public:
  template <class T>
  class TrackableValueX : public TrackableValue<T> {
   public:
    void UpdateValue(T newValue) override {
      m_UpdateTime = Clock::Now();
      TrackableValue<T>::UpdateValue(std::move(newValue));
    }
    float ElapsedSinceLastUpdate() const { return float(Clock::Now() - m_UpdateTime); }  // game time

   private:
    double m_UpdateTime = 0;
  };

  // All others are there before the state says Allocated.
  TrackableValueX<game::AllocationState> AllocationState;
  TrackableValueX<Text> AssignedMode, AssignedScene;  // ids
  TrackableValueX<Shared<RoomModel>> AssignedRoom;    // absent: no custom room
  TrackableValueX<List<Text>> AssignedTickets;        // ids of matchmaking
  TrackableValue<List<Text>> AssignedUsers;           // ids of players

  void SetReady();
  void Shutdown();

  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  void OnAwake() override;

 private:
  void OnStateChanged(game::AllocationState state);
};

}  // namespace game
