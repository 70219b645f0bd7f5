#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class VivoxChannel;

namespace tessel {
class Group;
}

// Keeps a voice channel for a group, from its second member on until the player leaves it. On a device that lies idle
// while he uses another one it is silent: nobody listens to his home.
class VivoxGroupVoiceChat : public Component {
  DESCRIBED(VivoxGroupVoiceChat, Component)

 public:
  Ref<VivoxChannel> channel;

  Text GetChannelId() const;  // "T_AB12"; absent outside a group
  void CheckState();

  void OnEachFrame() override;

 protected:
  virtual Shared<tessel::Group> Current() const = 0;
  virtual bool IsWanted() const = 0;
  virtual void OnForeignChannel() {}  // it is another group's

  template <class Module>
  void Follow(Module& groups);
  void DropChannel();

 private:
  void OnJoined(const Shared<tessel::Group>& group);
};

class VivoxTeamVoiceChat : public VivoxGroupVoiceChat {
  DESCRIBED(VivoxTeamVoiceChat, VivoxGroupVoiceChat)

 public:
  void OnFirstFrame() override;

 protected:
  Shared<tessel::Group> Current() const override;
  bool IsWanted() const override { return true; }
};

// Its channel is active while the room's option is on.
class VivoxRoomVoiceChat : public VivoxGroupVoiceChat {
  DESCRIBED(VivoxRoomVoiceChat, VivoxGroupVoiceChat)

 public:
  void OnFirstFrame() override;

 protected:
  Shared<tessel::Group> Current() const override;
  bool IsWanted() const override;
  void OnForeignChannel() override { DropChannel(); }
};

}  // namespace game
