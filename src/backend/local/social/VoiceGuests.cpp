/*
 * Passes on to the voice relay what the backend knows: who belongs to which channel and from which
 * addresses a player is connected. Channels follow in `Update`, from the ids that `LocalGroups`
 * has gathered since the last round; addresses follow whenever the sessions raise `OnLines`.
 * `AddSettings` gives a player what he needs to reach the relay.
 */
#include "backend/local/social/VoiceGuests.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"
#include "engine/world/WorldSettings.h"

namespace game::tessel {

VoiceGuests::VoiceGuests(LocalBackend& backend) : m_Backend(backend), m_Relay(SecretKey().Str()) {
  backend.sessions.OnLines.Add(this, &VoiceGuests::Review);
}

void VoiceGuests::Open() {
  // In a driven world `ServeAside` is left out, because `Update` serves the relay itself, by the
  // world's time.
  if (m_Relay.Open(m_Backend.server.Port(), m_Backend.settings.isShared) && !WorldSettings::Current->driven)
    m_Relay.ServeAside();
}

void VoiceGuests::Update() {
  TellGroups();
  if (WorldSettings::Current->driven) m_Relay.Serve(Time::time());
}

// Any other group may have a name that reads like a room's channel.
void VoiceGuests::TellGroups() {
  for (const Text& id : m_Backend.groups->TakeUntold()) {
    if (!LocalGroup::IsOfTeamOrRoom(id)) continue;
    std::set<std::string> accounts;
    auto group = m_Backend.groups->all.find(id);
    // A group that has ended, or a room without voice chat, is still told, with an empty set of
    // accounts.
    if (group != m_Backend.groups->all.end() &&
        (!group->second.room || group->second.room->voiceChat == VoiceChatOption::On))
      for (const auto& [userId, status] : group->second.members) accounts.insert(userId.Str());
    m_Relay.SetMembers(id.Replace(":", "_").Str(), accounts);
  }
}

void VoiceGuests::Review(const Text& userId) {
  std::set<std::string> hosts;
  // For a banned player the set stays empty even while he has connections.
  if (!m_Backend.bans.IsBanned(userId))
    for (int connection : m_Backend.sessions.ConnectionsOf(userId))
      hosts.insert(m_Backend.server.GetClientAddress(connection).Str());
  m_Relay.SetAddresses(userId.Str(), hosts);
}

// Not as their record, whose key would stay behind.
void VoiceGuests::AddSettings(Map<Text, Text>& titleData, const Text& userId) const {
  Map<Text, Text> settings{{"serverUri", m_Backend.Endpoint()},
                           {"domain", "local"},
                           {"tokenIssuer", "local"},
                           {"tokenSigningKey", m_Relay.KeyOf(userId.Str())}};
  titleData.Add(GD::TitleDataKey::SETTINGS_VOICE_CHAT, ToJson(settings));
}

}  // namespace game::tessel
