#pragma once

#include "backend/protocol/Payloads.h"
#include "engine/base/Event.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

// Asks somebody to be a friend, within the limits of the title data, and tells the player how it went.
class FriendRequests {
 public:
  static inline const LocalizedKey invalidPlayerId = "Invalid Player ID", inviteSent = "Invite Sent",
                                   XisYourFriendAlready = "{0} is your friend already!",
                                   maxFriendsLimitReached = "#max_Friends_Reached",
                                   maxRequestLimitReached = "#max_Requests_Reached",
                                   youHaveANewFriend = "You have a new friend!";

  // The callback hears whether the backend has taken it.
  static void Send(const Text& userId, const Callback<bool>& callback,
                   tessel::InviteType inviteType = tessel::InviteType::Default, bool silentNotification = false);
  static void Answer(const Text& userId, bool accepted);

 private:
  static Text Refusal(const Text& userId);  // absent when he may be asked
  static Text RefusalByLog(const Text& userId);
};

}  // namespace game
