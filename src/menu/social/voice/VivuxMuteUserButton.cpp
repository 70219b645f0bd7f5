/*
 * Draws one person's entry, with icon, colour and name, and toggles his mute on a click. Refresh
 * does the drawing and reads the mute state afresh each time; it runs when the entry is enabled,
 * after a click and whenever the owner asks. SetUserId merely stores the id and blanks the name,
 * so a Refresh has to follow before the entry shows the new person.
 */
#include "menu/social/voice/VivuxMuteUserButton.h"

#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "online/voice/VivoxManager.h"
#include "online/voice/VivoxMute.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"

namespace game {

REGISTER(VivuxMuteUserButton);

void VivuxMuteUserButton::OnCreate() {
  button->onClickKadraEvent.Add(this, &VivuxMuteUserButton::OnClick);
  // Refresh would take any text left in the label for a name already found, and wouldn't replace
  // it.
  if (userId.IsEmpty() && displayName) displayName->SetTextValue("");
}

void VivuxMuteUserButton::SetUserId(const Text& id) {
  // The former person's name must go, as Refresh writes only into an empty label. Setting the same
  // id again keeps the name.
  if (std::exchange(userId, id) != id && displayName) displayName->SetTextValue("");
}

void VivuxMuteUserButton::Refresh() {
  // The entry may be enabled before it has an id or before voice chat exists.
  if (userId.IsEmpty() || !VivoxManager::HasInstanceCheck()) return;
  bool isMuted = VivoxManager::Inst()->mute->GetMuted(userId), isLocal = userId == LocalPlayerInfo::PlayerID();
  if (isLocal)
    voiceIco->sprite = isMuted ? localVoiceMuteIco : localVoiceActiveIco;
  else
    voiceIco->sprite = isMuted ? voiceMuteIco : voiceActiveIco;
  voiceIco->color = isLocal ? localPlayerColor : defaultColor;
  if (!displayName) return;
  // A name once found stays. If none is found yet, the label remains empty and the next Refresh
  // tries again.
  if (Text name = GetDisplayName(); !name.IsEmpty() && displayName->GetTextValue().IsEmpty())
    displayName->SetTextValue(PlayerName::Shown(name));
  displayName->SetTextColor(voiceIco->color);
}

Text VivuxMuteUserButton::GetDisplayName() const {
  if (!TesselManager::HasInstanceCheck()) return {};
  TesselManager& session = *TesselManager::Inst();
  // Until the player's own data has arrived, he is looked up like anybody else.
  if (userId == LocalPlayerInfo::PlayerID() && session.User->Data.HasValue())
    return session.User->Data.Value->displayName;
  auto nameIn = [this](const auto& group) {
    auto status = group.GetMemberStatus(userId);
    return status ? status->playerName : Text();
  };
  // The first name that isn't empty wins: the team's, then the room's, then the friend list's. If
  // the team has none and the room has one, the room's is shown.
  for (const Text& name : {nameIn(*session.Teams), nameIn(*session.Rooms), session.Friends->GetDisplayName(userId)})
    if (!name.IsEmpty()) return name;
  return {};
}

void VivuxMuteUserButton::OnClick() {
  VivoxMute& mutes = *VivoxManager::Inst()->mute;
  mutes.SetMuted(userId, !mutes.GetMuted(userId));
  // Nothing here listens for mute changes, so the icon is redrawn by hand.
  Refresh();
}

}  // namespace game
