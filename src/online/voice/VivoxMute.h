#pragma once

#include "engine/world/Component.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/time/CoroutineX.h"

namespace game {

// Whom the player doesn't want to hear in this run, and whether he is heard himself, which is kept.
//   VivoxManager::Inst()->mute->SetMuted(userId, true);
class VivoxMute : public Component {
  DESCRIBED(VivoxMute, Component)

 public:
  static constexpr double kTimeToAnswer = 0.5;  // s; when the microphone is asked for
  static inline const PersistentBool MuteSelf{"vivox_mute_self", true};

  bool GetMutedSelf() const;
  void SetMutedSelf(bool mute, bool requestPermissions);
  bool GetMuted(const Text& userId) const;  // these two take the player's own id as well
  void SetMuted(const Text& userId, bool mute);

  void OnFirstFrame() override;
  void TellOfMicrophone();  // if he can't be heard although he wants to

 private:
  Routine ApplyWhenStarted();
  void Apply();
  void DoWithoutMicrophone();
  Routine AwaitMicrophone();

  Map<Text, bool> MutedParticipants;
  CoroutineX m_Search{this};
};

}  // namespace game
