#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace services {
class VoiceParticipant;
}

namespace game {

class IMemberView;
class UIButtonBase;
class VivoxChannel;

// A member's microphone: it pulses while he speaks, and mutes him. It stands on or below an IMemberView, which calls
// UpdateUI when it shows somebody else.
class VivoxMemberUI : public Component {
  DESCRIBED(VivoxMemberUI, Component)

 public:
  FIELD(muteButton, Ref<UIButtonBase>);
  FIELD(voiceIco, List<Ref<Image>>);
  FIELD(voiceIcoFill, Ref<Image>);
  FIELD(voiceActiveIco, Ref<Sprite>);
  FIELD(voiceMuteIco, Ref<Sprite>);
  FIELD(fillDeclineSpeed, float) = 2;
  FIELD(fillYoyoSpeed, float) = 5;
  FIELD(fillEnergyMultiplier, float) = 3;

  Text MemberId() const;
  void UpdateUI();
  void OnMuteClick();

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 protected:
  virtual void SetMicIco(bool mute) { ShowIcon(mute ? voiceMuteIco : voiceActiveIco); }
  void ShowIcon(const Ref<Sprite>& icon);
  bool IsLocal() const;

 private:
  void UnmuteIfPermitted();
  void OnParticipantUpdated(const Ref<VivoxChannel>&, services::VoiceParticipant* participant);
  void OnMuteChanged(const Text& userId, bool mute);

  float audioEnergy = 0;
};

// Its button shows only in a team.
class VivoxTeamMemberUI : public VivoxMemberUI {
  DESCRIBED(VivoxTeamMemberUI, VivoxMemberUI)

 public:
  void OnFirstFrame() override;

 private:
  void SetIsInTeam(bool isInTeam);
};

// The player's own has icons of its own.
class VivoxRoomMemberUI : public VivoxMemberUI {
  DESCRIBED(VivoxRoomMemberUI, VivoxMemberUI)

 public:
  FIELD(localVoiceActiveIco, Ref<Sprite>);
  FIELD(localLoiceMuteIco, Ref<Sprite>);

  void OnFirstFrame() override;

 protected:
  void SetMicIco(bool mute) override;
};

}  // namespace game
