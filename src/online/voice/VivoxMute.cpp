#include "online/voice/VivoxMute.h"

#include "foundation/time/TaskMaster.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxManager.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(VivoxMute);

using services::Voice;
using services::VoiceParticipant;

void VivoxMute::OnFirstFrame() {
  VivoxEvents::OnParticipantAdded->Add(this, [this](const Ref<VivoxChannel>&, VoiceParticipant* participant) {
    if (const bool* mute = MutedParticipants.Find(participant->Account())) participant->SetMuted(*mute);
  });
  // Another account brings its own settings.
  GameEvents::OnBackendAuthenticated->Add(this, [this] {
    if (Voice::Inst().IsStarted()) Apply();
  });
  Start(ApplyWhenStarted());
}

// However late that is: or the microphone would be open while its icon says otherwise. Until he has signed in, the
// setting may still be that of the last player.
Routine VivoxMute::ApplyWhenStarted() {
  co_await Until([] { return Voice::Inst().IsStarted() && Errands::IsSignedIn(); });
  Apply();
}

void VivoxMute::Apply() { SetMutedSelf(!VivoxManager::HasPermissions() || MuteSelf.Value(), false); }

bool VivoxMute::GetMutedSelf() const { return MuteSelf.Value() || Voice::Inst().IsInputMuted(); }

void VivoxMute::SetMutedSelf(bool mute, bool requestPermissions) {
  VivoxManager::Tell(Format("Vivox set Mute Self: {0}", mute));
  if (!mute && requestPermissions) VivoxManager::RequestPermissions({});
  if (Voice::Inst().IsStarted()) Voice::Inst().SetInputMuted(mute);
  MuteSelf.SetValue(mute);
  VivoxEvents::OnMuteChanged->RaiseGuarded(LocalPlayerInfo::PlayerID(), mute);
  if (!mute && requestPermissions) TaskMaster::AddDelayed({this, &VivoxMute::TellOfMicrophone}, kTimeToAnswer);
}

void VivoxMute::TellOfMicrophone() {
  if (!VivoxManager::HasPermissions()) return Refuse("#microphone_not_allowed");
  if (GetMutedSelf()) return;
  if (Voice::Inst().IsDeaf()) return Refuse("#no_microphone");
  Voice::Inst().FindMicrophone({this, [this](bool isThere) {
                                  if (!isThere && !GetMutedSelf()) Refuse("#no_microphone");
                                }});
}

void VivoxMute::Refuse(const Text& why) {
  if (!GetMutedSelf()) SetMutedSelf(true, false);
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(LocalizedKey(why)).Open();
}

bool VivoxMute::GetMuted(const Text& userId) const {
  if (userId == LocalPlayerInfo::PlayerID()) return GetMutedSelf();
  if (const bool* mute = MutedParticipants.Find(userId)) return *mute;
  for (VoiceParticipant* participant : VivoxManager::Inst()->Participants()) {
    if (participant->Account() != userId) continue;
    VivoxManager::Tell(Format("Vivox get Muted value {0}: {1}", userId, participant->IsMuted()));
    return participant->IsMuted();
  }
  return false;
}

void VivoxMute::SetMuted(const Text& userId, bool mute) {
  if (userId == LocalPlayerInfo::PlayerID()) return SetMutedSelf(mute, true);
  VivoxManager::Tell(Format("Vivox set Mute {0}: {1}", userId, mute));
  for (VoiceParticipant* participant : VivoxManager::Inst()->Participants())
    if (participant->Account() == userId) participant->SetMuted(mute);
  MutedParticipants.Set(userId, mute);
  VivoxEvents::OnMuteChanged->RaiseGuarded(userId, mute);
}

}  // namespace game
