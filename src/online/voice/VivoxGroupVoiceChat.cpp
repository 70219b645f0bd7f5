/*
 * Keeps at most one voice channel for the group the player is in. Joining, leaving and changes of
 * members all lead to CheckState, which compares the current group with the channel and makes,
 * replaces or drops it. Whether the channel is active is decided apart from that, in each frame.
 * Teams and rooms differ in where the group comes from, when voice is wanted and what happens to a
 * channel with another id.
 */
#include "online/voice/VivoxGroupVoiceChat.h"

#include "backend/client/modules/Group.h"
#include "models/RoomModel.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "online/voice/VivoxChannel.h"
#include "online/voice/VivoxManager.h"

namespace game {

REGISTER(VivoxGroupVoiceChat);
REGISTER(VivoxTeamVoiceChat);
REGISTER(VivoxRoomVoiceChat);

using tessel::Group;

template <class Module>
void VivoxGroupVoiceChat::Follow(Module& groups) {
  groups.OnJoined.Add(this, &VivoxGroupVoiceChat::OnJoined);
  groups.OnLeft.Add(this, [this](const Shared<Group>&) { CheckState(); });
  // A group joined before this component started raises no event any more, so it is handled by
  // hand.
  if (groups.Current) OnJoined(groups.Current);
}

void VivoxGroupVoiceChat::OnJoined(const Shared<Group>& group) {
  CheckState();
  group->OnMembersChanged.Add(this, [this](const List<Text>&) { CheckState(); });
}

// A group id "T:AB12" gives the channel "T_AB12".
Text VivoxGroupVoiceChat::GetChannelId() const { return Current() ? Current()->GroupId.Replace(":", "_") : Text(); }

void VivoxGroupVoiceChat::CheckState() {
  // Current() goes through the manager's instance, so this check must stay first.
  if (!TesselManager::HasInstanceCheck()) return;
  if (!Current()) return DropChannel();
  if (channel && channel->ChannelId() != GetChannelId()) {
    Log::Error(Format("Vivox Channel id is defferent from Team ID {0} {1}", channel->ChannelId(), GetChannelId()));
    // A room drops the channel here, and the next step can make the right one in the same call. A
    // team keeps its channel.
    OnForeignChannel();
  }
  // The count matters only for making the channel. If members go from 1 to 2 and back to 1, it is
  // made at 2 and stays until the group is left.
  if (!channel && Current()->Members.Count() > 1) {
    channel = VivoxManager::Inst()->GetObject()->AddComponent<VivoxChannel>();
    // The new channel is still inactive, so the id alone doesn't connect it; OnEachFrame does
    // that.
    channel->SetChannelId(GetChannelId());
  }
}

void VivoxGroupVoiceChat::OnEachFrame() {
  if (channel && TesselManager::HasInstanceCheck())
    channel->SetIsActive(IsWanted() && !TesselManager::Inst()->Presence->IsIdle());
}

void VivoxGroupVoiceChat::DropChannel() {
  if (channel) channel->Destroy();
  channel = nullptr;
}

void VivoxTeamVoiceChat::OnFirstFrame() { Follow(*TesselManager::Inst()->Teams); }

Shared<Group> VivoxTeamVoiceChat::Current() const { return TesselManager::Inst()->Teams->Current; }

void VivoxRoomVoiceChat::OnFirstFrame() {
  TesselRooms& rooms = *TesselManager::Inst()->Rooms;
  Follow(rooms);
  rooms.Room.AddListener(Callback<>(this, &VivoxRoomVoiceChat::CheckState), true);
}

Shared<Group> VivoxRoomVoiceChat::Current() const { return TesselManager::Inst()->Rooms->Current; }

bool VivoxRoomVoiceChat::IsWanted() const {
  const Shared<RoomModel>& room = TesselManager::Inst()->Rooms->Room.Value;
  return room && room->voiceChat == VoiceChatOption::On;
}

}  // namespace game
