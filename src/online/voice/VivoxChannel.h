#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "services/Voice.h"

namespace game {

// A voice channel that the game wants to be in. It stands on the manager's object.
class VivoxChannel : public Component {
  DESCRIBED(VivoxChannel, Component)

 public:
  Ref<services::VoiceChannel> Session;  // from the first connection on

  bool IsActive() const { return isActive; }
  void SetIsActive(bool value);
  const Text& ChannelId() const { return channelId; }
  void SetChannelId(const Text& value);
  bool ShouldConnect() const { return shouldConnect; }

  void CheckState();
  void Connect();
  void Disconnect();
  void Destroy();

  void OnFirstFrame() override;
  void OnDestroying() override { Withdraw(); }

 protected:
  virtual bool GetShouldConnect() const { return isActive && !channelId.IsEmpty(); }

 private:
  void UpdateShouldConnect();
  void Follow(const Ref<services::VoiceChannel>& session);
  void Withdraw();

  bool isActive = false, shouldConnect = false;
  Text channelId;
};

}  // namespace game
