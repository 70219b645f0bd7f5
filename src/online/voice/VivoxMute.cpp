#include "online/voice/VivoxMute.h"

#include "online/LocalPlayerInfo.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxManager.h"

namespace game {

REGISTER(VivoxMute);

using services::Voice;
using services::VoiceParticipant;

void VivoxMute::OnFirstFrame() {
  VivoxEvents::OnParticipantAdded->Add(this, [this](const Ref<VivoxChannel>&, VoiceParticipant* participant) {
    if (const bool* mute = MutedParticipants.Find(participant->Account())) participant->SetMuted(*mute);
  });
  Start(ApplyWhenStarted());
}

// However late that is: or the microphone would be open while its icon says otherwise.
Routine VivoxMute::ApplyWhenStarted() {
  co_await Until([] { return Voice::Inst().IsStarted(); });
  SetMutedSelf(!VivoxManager::HasPermissions() || MuteSelf.Value(), false);
}

bool VivoxMute::GetMutedSelf() const { return MuteSelf.Value() || Voice::Inst().IsInputMuted(); }

void VivoxMute::SetMutedSelf(bool mute, bool requestPermissions) {
  VivoxManager::Tell(Format("Vivox set Mute Self: {0}", mute));
  if (!mute && requestPermissions) VivoxManager::RequestPermissions({});
  if (Voice::Inst().IsStarted()) Voice::Inst().SetInputMuted(mute);
  MuteSelf.SetValue(mute);
  VivoxEvents::OnMuteChanged->RaiseGuarded(LocalPlayerInfo::PlayerID(), mute);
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
