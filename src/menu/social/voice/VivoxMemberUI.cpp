/*
 * Shows whether a voice member is muted, lets a tap change that, and fills an image by how loud he
 * is. The member isn't stored: each use asks the nearest IMemberView above, so only the icon can
 * fall behind, and UpdateUI redraws it. SetMicIco is the one place where icons are chosen, and the
 * room variant overrides it for the local player. The team variant hides the button outside a
 * team.
 */
#include "menu/social/voice/VivoxMemberUI.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "menu/social/IMemberView.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/social/TesselTeams.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxManager.h"
#include "online/voice/VivoxMute.h"
#include "ui/core/UIButtonBase.h"

namespace game {

REGISTER(VivoxMemberUI);
REGISTER(VivoxTeamMemberUI);
REGISTER(VivoxRoomMemberUI);

namespace {

VivoxMute& Mutes() { return *VivoxManager::Inst()->mute; }

}  // namespace

void VivoxMemberUI::OnCreate() {
  if (muteButton) muteButton->onClickKadraEvent.Add(this, &VivoxMemberUI::OnMuteClick);
}

void VivoxMemberUI::OnFirstFrame() {
  // The energy is of use only to the fill image, so without one there is nothing to listen for.
  if (voiceIcoFill) VivoxEvents::OnParticipantUpdated->Add(this, &VivoxMemberUI::OnParticipantUpdated);
  VivoxEvents::OnMuteChanged->Add(this, &VivoxMemberUI::OnMuteChanged);
}

Text VivoxMemberUI::MemberId() const {
  Ref<IMemberView> visualizer = GetInParents<IMemberView>();
  // Without a view above, the id is absent, and UpdateUI and OnMuteClick do nothing.
  return visualizer ? visualizer->MemberId() : Text();
}

bool VivoxMemberUI::IsLocal() const { return MemberId() == LocalPlayerInfo::PlayerID(); }

void VivoxMemberUI::UpdateUI() {
  if (!MemberId().IsAbsent()) SetMicIco(Mutes().GetMuted(MemberId()));
}

void VivoxMemberUI::ShowIcon(const Ref<Sprite>& icon) {
  for (const Ref<Image>& image : voiceIco) image->sprite = icon;
}

void VivoxMemberUI::OnMuteClick() {
  if (MemberId().IsAbsent()) return;
  bool mute = !Mutes().GetMuted(MemberId());
  // Only unmuting himself needs the microphone. Muting himself, or muting and unmuting others,
  // goes on below without permission.
  if (IsLocal() && !mute && !VivoxManager::HasPermissions())
    return VivoxManager::RequestPermissions([this](bool) {
      // The answer passed to the callback is ignored; UnmuteIfPermitted asks for the permission
      // itself after the delay.
      TaskMaster::AddDelayed({this, &VivoxMemberUI::UnmuteIfPermitted}, VivoxMute::kTimeToAnswer);
    });
  Mutes().SetMuted(MemberId(), mute);
  SetMicIco(mute);
}

void VivoxMemberUI::UnmuteIfPermitted() {
  // Still refused: he is told about the microphone and stays muted.
  if (!VivoxManager::HasPermissions()) return Mutes().TellOfMicrophone();
  Mutes().SetMutedSelf(false, true);
  UpdateUI();
}

void VivoxMemberUI::OnMuteChanged(const Text& userId, bool mute) {
  if (userId == MemberId()) SetMicIco(mute);
}

void VivoxMemberUI::OnParticipantUpdated(const Ref<VivoxChannel>&, services::VoiceParticipant* participant) {
  // With the default multiplier of 3, an energy of 0.2 gives 0.6, and anything from a third
  // upwards gives the full 1.
  if (participant->Account() == MemberId())
    audioEnergy = std::clamp(fillEnergyMultiplier * participant->Energy(), 0.f, 1.f);
}

void VivoxMemberUI::OnEachFrame() {
  // A device may turn out deaf long after the tap. In a match, where he couldn't unmute himself, it may still come
  // back.
  if (services::Voice::Inst().IsDeaf() && IsLocal() && !Mutes().GetMutedSelf()) Mutes().TellOfMicrophone();
  if (!voiceIcoFill) return;
  // Without new reports the level sinks to 0 and stops there. At the default speed of 2, a full
  // level lasts half a unit of Clock time.
  audioEnergy = std::max(audioEnergy - fillDeclineSpeed * Clock::Delta(), 0.f);
  voiceIcoFill->fillAmount = audioEnergy * float(std::sin(Clock::Now() * fillYoyoSpeed));
}

void VivoxTeamMemberUI::OnFirstFrame() {
  VivoxMemberUI::OnFirstFrame();
  TesselTeams& teams = *TesselManager::Inst()->Teams;
  teams.OnJoined.Add(this, [this](const auto&) { SetIsInTeam(true); });
  teams.OnLeft.Add(this, [this](const auto&) { SetIsInTeam(false); });
  // The events tell of changes only, and he may already be in a team.
  SetIsInTeam(bool(teams.Current));
}

void VivoxTeamMemberUI::SetIsInTeam(bool isInTeam) {
  if (muteButton) muteButton->GetObject()->SetActive(isInTeam);
  if (isInTeam) UpdateUI();
}

void VivoxRoomMemberUI::OnFirstFrame() {
  VivoxMemberUI::OnFirstFrame();
  // The base class draws no icon on the first frame, so it is done here.
  UpdateUI();
}

// The base class calls this for taps, mute events and UpdateUI alike, so the player's own icons
// appear in each case.
void VivoxRoomMemberUI::SetMicIco(bool mute) {
  IsLocal() ? ShowIcon(mute ? localLoiceMuteIco : localVoiceActiveIco) : VivoxMemberUI::SetMicIco(mute);
}

}  // namespace game
