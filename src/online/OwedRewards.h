#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

namespace tessel {
struct ErrorResponse;
struct GrantMatchRewardRequest;
struct GrantMatchRewardResponse;
}  // namespace tessel

// Brings the rewards of matches to the backend, in their order and each once. The device keeps them until then, over
// outages and restarts.
class OwedRewards : public MonoSingleton<OwedRewards> {
  DESCRIBED(OwedRewards, MonoSingleton<OwedRewards>)

 public:
  void Add(const tessel::GrantMatchRewardRequest& request);

  void OnFirstFrame() override { Begin(); }

 private:
  void Begin();
  void SendFirst();
  void Send(const tessel::GrantMatchRewardRequest& request);
  void OnGranted(const tessel::GrantMatchRewardResponse& response);
  void OnFailed(const tessel::ErrorResponse& error);
  void DropFirst();

  bool m_IsBusy = false;
  bool m_HasFailed = false;  // the player is told of it once
};

}  // namespace game
