/*
 * Holds the statuses a player publishes and remembers whether they differ from what was published
 * last. Setters go through Change, SetEntry, Clear or Updated, which raise IsUpdated only for a
 * real difference; OnPublished lowers it again. The classes pass themselves to the templates as
 * Self, so that a setter written in a template returns the concrete class and the chain can go on
 * with that class's own setters.
 */
#pragma once

#include <algorithm>

#include "backend/protocol/Message.h"
#include "models/Fresh.h"

// What a player publishes about himself: to his friends on his feed, to his room and team as a member's status.
namespace game::tessel {

// Knows whether anything has changed since it was published. Setters can be chained:
//   status.SetPlayerName(name).SetCharacterId(hero);
template <class Self>
struct StatusMessage : Message {
  // Updated only ever adds to it, so one real change in a chain is enough and an unchanged value
  // after it doesn't hide it. The fields are public, and writing to one directly leaves this as it
  // was.
  bool IsUpdated = false;

  // Belongs after the publishing: a change that wasn't in what went out loses its mark here.
  void OnPublished() { IsUpdated = false; }

 protected:
  // The cast holds only while Self is the very class that derives from this template.
  Self& Updated(bool hasChanged = true) {
    IsUpdated |= hasChanged;
    return static_cast<Self&>(*this);
  }
  // The type comes from the member alone; type_identity_t keeps the value out of the deduction, so
  // it converts to the member's type. A level of 5 set to 5 marks nothing; set to 6, it is stored
  // first and then marked.
  template <class T>
  Self& Change(T& member, std::type_identity_t<T> value) {
    return member == value ? Updated(false) : (member = std::move(value), Updated());
  }
};

enum class GameState { Unset, InMenu, Matchmaking, Brawling };
enum class GroupState { Idle, InTeam, InRoom };
ENUM_NAMES(GameState, Unset, InMenu, Matchmaking, Brawling)
ENUM_NAMES(GroupState, Idle, InTeam, InRoom)

struct PlayerStatusMessage : StatusMessage<PlayerStatusMessage> {
  // Names Message as the base and passes over the template between them, which has no description
  // of its own.
  DESCRIBED(PlayerStatusMessage, Message)
  KEY(0, doNotDisturb, bool) = false;  // no invitations
  KEY(1, gameState, GameState) = GameState::Unset;
  KEY(2, groupState, GroupState) = GroupState::Idle;
  KEY(3, groupMemberCount, uint8_t) = 0;
  KEY(4, maxGroupMemberCount, uint8_t) = 0;  // 0: the usual

  PlayerStatusMessage& SetDoNotDisturb(bool value) { return Change(doNotDisturb, value); }
  PlayerStatusMessage& SetGameState(GameState value) { return Change(gameState, value); }
  PlayerStatusMessage& SetGroupState(GroupState value) {
    // A count belongs to the team that was left. A team of 3 that goes to Idle has 0 afterwards,
    // and Change marks both at once, as the state differs. Entering a team keeps the count, so
    // there the two setters work in either order; on a change to InRoom the count has to be set
    // after the state.
    if (value != groupState && value != GroupState::InTeam) groupMemberCount = 0;
    return Change(groupState, value);
  }
  PlayerStatusMessage& SetGroupMemberCount(uint8_t value) { return Change(groupMemberCount, value); }
  PlayerStatusMessage& SetMaxGroupMemberCount(uint8_t value) { return Change(maxGroupMemberCount, value); }
};

template <class Self>
struct MemberStatusMessage : StatusMessage<Self> {
  // Self has to declare these four fields, as Me() reaches into it for them. The this-> is needed
  // because the base depends on Self, and the compiler wouldn't look there for a bare name.
  Self& SetPlayerName(Text value) { return this->Change(Me().playerName, std::move(value)); }
  Self& SetCharacterLevel(int value) { return this->Change(Me().characterLevel, value); }
  Self& SetCharacterTrophies(int value) { return this->Change(Me().characterTrophies, value); }
  Self& SetCharacterId(Text value) { return this->Change(Me().characterId, std::move(value)); }

 protected:
  Self& SetEntry(Map<Text, int>& entries, const Text& key, int value) {
    // A key that isn't there yet counts as a change even with the value 0.
    const int* old = entries.Find(key);
    if (old && *old == value) return Me();
    entries.Set(key, value);
    return this->Updated();
  }
  Self& Clear(auto& entries) {
    // Has to be asked before the clearing, or it would be false each time and the change would go
    // unpublished.
    bool hadAny = !entries.IsEmpty();
    entries.Clear();
    return this->Updated(hadAny);
  }
  Self& Me() { return static_cast<Self&>(*this); }
};

struct RoomMemberStatusMessage : MemberStatusMessage<RoomMemberStatusMessage> {
  DESCRIBED(RoomMemberStatusMessage, Message)
  KEY(0, playerName, Text);
  KEY(1, characterLevel, int) = 0;
  KEY(2, characterTrophies, int) = 0;
  KEY(3, characterId, Text);
  KEY(5, pingValues, Map<Text, int>) = Fresh;  // in milliseconds, by region with "-ping" behind it

  RoomMemberStatusMessage& SetPingValue(const Text& key, int value) { return SetEntry(pingValues, key, value); }
  RoomMemberStatusMessage& RemovePingValue(const Text& key) { return Updated(pingValues.Remove(key)); }
  // Here it empties the ping values; in the team's status the same name empties matchmakerIntArgs.
  RoomMemberStatusMessage& ClearMatchmakerIntArgs() { return Clear(pingValues); }
};

struct TeamMemberStatusMessage : MemberStatusMessage<TeamMemberStatusMessage> {
  DESCRIBED(TeamMemberStatusMessage, Message)
  KEY(0, playerName, Text);
  KEY(1, characterLevel, int) = 0;
  KEY(2, characterTrophies, int) = 0;
  KEY(3, characterId, Text);
  KEY(4, ImReady, bool) = false;
  KEY(5, matchmakerIntArgs, Map<Text, int>) = Fresh;  // for the team's ticket
  KEY(6, skinIds, List<Text>) = Fresh;
  KEY(7, selectedModeIds, Set<Text>) = Fresh;

  TeamMemberStatusMessage& SetReady(bool value) { return Change(ImReady, value); }
  TeamMemberStatusMessage& SetMatchmakerArg(const Text& key, int value) {
    return SetEntry(matchmakerIntArgs, key, value);
  }
  TeamMemberStatusMessage& RemoveMatchmakerArg(const Text& key) { return Updated(matchmakerIntArgs.Remove(key)); }
  TeamMemberStatusMessage& ClearMatchmakerIntArgs() { return Clear(matchmakerIntArgs); }
  TeamMemberStatusMessage& SetSkinIds(const List<Text>& value) {
    // The order counts: the same skins in another order are a change.
    if (std::ranges::equal(skinIds, value)) return *this;
    skinIds = value;
    return Updated();
  }
  TeamMemberStatusMessage& SetSelectedModeIds(const Set<Text>& value) {  // in any order
    // Sets hold nothing twice, so equal counts and every mode found mean the same set. {a, b}
    // against {a, c} has equal counts but fails at c.
    bool isSame = value.Count() == selectedModeIds.Count();
    for (const Text& mode : value) isSame = isSame && selectedModeIds.Contains(mode);
    if (isSame) return *this;
    // The message's own set, passed in as the value, has already returned above, so emptying it
    // here can't lose the modes.
    selectedModeIds = Set<Text>::Empty();
    for (const Text& mode : value) selectedModeIds.Add(mode);
    return Updated();
  }
};

}  // namespace game::tessel
