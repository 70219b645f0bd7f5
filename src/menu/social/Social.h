#pragma once

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "online/Session.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Component;
}

namespace game {

namespace tessel {
struct ErrorResponse;
}

// What the screens of friends, teams and rooms all do.
namespace Social {

using Session::Friends, Session::Teams, Session::Rooms, Session::Groups;

Callback<tessel::ErrorResponse> ErrorPopup();
Callback<tessel::ErrorResponse> ErrorPopupForEmotes();  // not for too many of them

bool IsEnding();       // the scene or the session, which tells of groups that it leaves: no time to show anything
bool IsLeavingMenu();  // that, or another scene is on its way
Text CodeOf(const Text& groupId);
Text NameOf(const Text& userId);  // of a friend or a mate, maybe empty; absent for a stranger

void Toast(const Text& text);
void Confirm(const LocalizedKey& question, const Callback<>& onYes, const LocalizedKey& no = "Cancel");
void ConfirmIfInRoom(const Callback<>& joinTeam);  // asks only who leaves others behind
void ConfirmIfInTeam(const Callback<>& joinRoom);  // nor a leader, who takes his team along

// An invitation, or the wish to join; {0} is the sender. Whoever doesn't want to be disturbed isn't asked and never
// answers. Nobody is asked by a stranger. It is moot once both are together, and when `isMoot` says so.
void AskToAccept(const LocalizedKey& question, const Text& senderId, const Callback<bool>& answer,
                 const std::function<bool()>& isMoot);
void TellRejected(const Text& senderId);  // nor does a stranger, who was never invited

struct CodeQuestion {
  LocalizedKey title, text, button, placeholder;

  void Ask(const Text& typed, const Callback<Text>& onConfirmed, const Callback<Text>& onDismissed) const;
};
bool IsStillAt(const Component& asker);  // on its screen, and at no other question: else an answer has come too late
void CopyCode(const Text& code);

// Links with one parameter. Those that are followed come from the store first, then as they arrive.
void ShareLink(const Text& param, const Text& value, const Callback<>& onShared);
void FollowLinks(const Text& param, const Callback<Text, Map<Text, Text>>& onLinkReceived);

}  // namespace Social
}  // namespace game
