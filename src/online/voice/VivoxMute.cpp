/*
 * Holds two kinds of muting. The player's own is a stored setting that SetMutedSelf applies to the
 * microphone input; that of others is a map by user id, applied to participants who are there and
 * to those who come later. If the player wants to be heard but no microphone works, only the input
 * is muted, and a search runs until one turns up.
 */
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

namespace {

void Toast(const Text& key) {
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(LocalizedKey(key)).Open();
}

}  // namespace

void VivoxMute::OnFirstFrame() {
  VivoxEvents::OnParticipantAdded->Add(this, [this](const Ref<VivoxChannel>&, VoiceParticipant* participant) {
    // Someone without an entry is left as he is.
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

void VivoxMute::Apply() {
  const bool isMuted = !VivoxManager::HasPermissions() || MuteSelf.Value();
  // While a search runs, an unmuted setting is left to it: SetMutedSelf would stop the search and
  // open the input without a microphone.
  if (isMuted || !m_Search.IsStarted()) SetMutedSelf(isMuted, false);
}

// Either is enough: during a search the setting says unmuted, but the input is muted.
bool VivoxMute::GetMutedSelf() const { return MuteSelf.Value() || Voice::Inst().IsInputMuted(); }

void VivoxMute::SetMutedSelf(bool mute, bool requestPermissions) {
  VivoxManager::Tell(Format("Vivox set Mute Self: {0}", mute));
  // Each new decision ends a running search, which would otherwise unmute later against the
  // player's will.
  m_Search.Stop();
  if (!mute && requestPermissions) VivoxManager::RequestPermissions({});
  // Before the service has started only the setting is stored; ApplyWhenStarted brings it to the
  // input.
  if (Voice::Inst().IsStarted()) Voice::Inst().SetInputMuted(mute);
  MuteSelf.SetValue(mute);
  VivoxEvents::OnMuteChanged->RaiseGuarded(LocalPlayerInfo::PlayerID(), mute);
  if (!mute && requestPermissions) TaskMaster::AddDelayed({this, &VivoxMute::TellOfMicrophone}, kTimeToAnswer);
}

void VivoxMute::TellOfMicrophone() {
  if (!VivoxManager::HasPermissions()) {
    // Unlike a missing microphone, a missing permission changes the stored setting too.
    if (!GetMutedSelf()) SetMutedSelf(true, false);
    return Toast("#microphone_not_allowed");
  }
  if (GetMutedSelf()) return;
  if (Voice::Inst().IsDeaf()) return DoWithoutMicrophone();
  Voice::Inst().FindMicrophone({this, [this](bool isThere) {
                                  // Asked again because the player may have muted himself before
                                  // the answer came.
                                  if (!isThere && !GetMutedSelf()) DoWithoutMicrophone();
                                }});
}

// The player still wants to be heard, so that is what is kept.
void VivoxMute::DoWithoutMicrophone() {
  Voice::Inst().SetInputMuted(true);
  VivoxEvents::OnMuteChanged->RaiseGuarded(LocalPlayerInfo::PlayerID(), true);
  Toast("#no_microphone");
  m_Search.Start(AwaitMicrophone());
}

// One that is there but doesn't work has to go first.
Routine VivoxMute::AwaitMicrophone() {
  constexpr double kPause = 3;  // s
  // Shared with the answer, which may still come after the search has been stopped.
  auto isThere = std::make_shared<std::optional<bool>>();
  // Ends only on a change from absent to there. Since wasThere begins as true, the answers yes,
  // no, yes end it at the third, and no, yes at the second.
  for (bool wasThere = true;; wasThere = **isThere) {
    isThere->reset();
    Voice::Inst().FindMicrophone([isThere](bool answer) { *isThere = answer; });
    co_await Until([&] { return isThere->has_value(); });
    if (**isThere && !wasThere) break;
    co_await RealSeconds(kPause);
  }
  // Must stay the last step, as SetMutedSelf stops this very routine.
  SetMutedSelf(false, false);
}

bool VivoxMute::GetMuted(const Text& userId) const {
  if (userId == LocalPlayerInfo::PlayerID()) return GetMutedSelf();
  // The player's own choice goes before what the service says of the participant. Someone unknown
  // to both counts as not muted.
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
  // Kept even if he is in no channel now; OnParticipantAdded applies it when he comes.
  MutedParticipants.Set(userId, mute);
  VivoxEvents::OnMuteChanged->RaiseGuarded(userId, mute);
}

}  // namespace game
