/*
 * Sends friend requests and answers, after checking on the device whether a request may go out.
 * Send asks Refusal first, which ends in RefusalByLog and so also notes the attempt in a stored
 * log. Only then does it call the backend, whose reply or error decides on the toast, the callback
 * and the events. The log keeps a player from asking the same person in quick succession, or too
 * many people in a day.
 */
#include "online/social/FriendRequests.h"

#include "backend/client/modules/UserData.h"
#include "backend/protocol/Friends.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/Session.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"
#include "services/SocialLogin.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

constexpr const char* kLogKey = "friend_request_timestamps";
constexpr int kShortestId = 9;
// How long an entry of the log counts, and the least time between two requests to the same person.
constexpr int64_t kDay = 86'400'000, kPause = 10'000;  // ms

using Session::Friends;
// Read from the title's settings at each call, so new limits count at once. A limit of 0 or less
// means none.
const OtherSettings& Limits() { return *Title::Settings->Other.Value; }

// When each was asked who, within a day, hasn't become a friend.
Map<Text, int64_t> ReadLog() {
  // If the stored text can't be read, stored stays empty and the log starts afresh. Entries left
  // out here vanish from storage when RefusalByLog next writes.
  Map<Text, int64_t> stored, kept;
  Guard(kLogKey, [&] { stored = FromJson<Map<Text, int64_t>>(SecurePlayerPrefs::GetString(kLogKey, "{}")); });
  for (const auto& [userId, utc] : stored)
    if (!Friends().Profiles.Contains(userId) && !TesselTime::IsOver(utc + kDay, kDay)) kept.Add(userId, utc);
  return kept;
}

}  // namespace

// An absent text means that the request may go. RefusalByLog must stay last because it writes: a
// request that fails an earlier check uses up nothing of the day. For the same reason, don't call
// this merely to ask, as a pass is noted like a request.
Text FriendRequests::Refusal(const Text& userId) {
  if (userId.Units() < kShortestId || userId == LocalPlayerInfo::PlayerID()) return invalidPlayerId.Value();
  if (int most = Limits().maxFriends; most > 0 && Friends().Profiles.Count() > most)
    return maxFriendsLimitReached.Value();
  if (Friends().Profiles.Contains(userId))
    return Format(XisYourFriendAlready.Value(), PlayerName::Coloured(Friends().GetDisplayName(userId), "#B0D4FF"));
  return RefusalByLog(userId);
}

// One too many for the day is noted, too.
Text FriendRequests::RefusalByLog(const Text& userId) {
  Map<Text, int64_t> log = ReadLog();
  // Turned down before anything is noted, so impatient tries don't prolong the pause: after a
  // request at 0 s, one at 6 s is refused and one at 11 s passes this check.
  if (const int64_t* last = log.Find(userId); last && !TesselTime::IsOver(*last + kPause, kPause))
    return LoKeys::LimitReached.Value();
  log.Set(userId, TesselTime::ServerUtc());
  SecurePlayerPrefs::SetString(kLogKey, ToJson(log));
  int most = Limits().maxFriendRequestsPerDay;
  // Counts people, not requests, with the new one included. With a limit of 20 the twenty-first
  // person is refused, while one of the first 20 can be asked again, as Set only renews his time.
  return most > 0 && log.Count() > most ? maxRequestLimitReached.Value() : Text();
}

void FriendRequests::Send(const Text& userId, const Callback<bool>& callback, tessel::InviteType inviteType,
                          bool silentNotification) {
  bool isByLink = inviteType == tessel::InviteType::DeepLink;
  // The lambdas copy what they use, because the reply comes after Send has returned. Without a
  // toast window the text is dropped and the rest goes on.
  auto tell = [=](const Text& text) {
    if (Ref<UIPopup> toast = UIPopup::Toast())
      toast->Clear().SetCloseTimer(isByLink ? 4.5f : 2.5f).SetTitleValue(text).Open();
  };
  // The one way out for failures, on the device or from the backend, so the caller hears false
  // once.
  auto refuse = [=](const Text& why) {
    tell(why);
    callback(false);
  };
  if (Text why = Refusal(userId); !why.IsAbsent()) return refuse(why);

  // Shown before the backend has replied; a later refusal or a new friendship replaces the text.
  tell(inviteSent.Value());
  TesselManager* session = TesselManager::Inst().Get();
  // Sent apart from the friend request, whose outcome doesn't wait for it.
  if (isByLink) session->Client->Data->SetReferrer.Execute({.referrerUserId = userId}, {}, session->Error->Unasked());
  auto onReply = [=](const tessel::AddFriendResponse& reply) {
    // True means that the backend took the request, not that the two are friends yet.
    callback(true);
    if (!reply.requiresConfirmation) {  // he has asked, too
      // Accepts his request in turn, so that he hears of the friendship as well.
      Answer(userId, true);
      tell(youHaveANewFriend.Value());
      GameEvents::OnFriendAdded->RaiseGuarded(userId);
    }
    // With a link both branches can run: the friendship is announced here, and the message still
    // goes to the other player.
    if (reply.requiresConfirmation || isByLink) {  // a link pays him
      Log::Info("Sending friend request to " + userId);
      const UserDataModel& me = *session->User->Data.Value;
      Friends().SendFriendRequestMessage(userId, {.displayName = me.displayName,
                                                  .avatarUrl = me.avatarUrl,
                                                  .inviteType = inviteType,
                                                  .silentNotification = silentNotification});
    }
    GameEvents::OnFriendIdRequestSent->RaiseGuarded(userId);
  };
  auto onError = [=](const tessel::ErrorResponse& error) {
    // Hushed since refuse shows its own text. BadRequest is taken to mean that no such player
    // exists; other codes get the general advice.
    session->Error->Hush();
    bool isUnknown = error.code == int(tessel::ErrorCode::BadRequest);
    refuse(isUnknown ? invalidPlayerId.Value() : TesselError::AdviceFor(error.code));
  };
  Friends().AddFriend(userId, {session, onReply}, {session, onError});
}

// Tells the other player yes or no, with the data he needs to show this one. The player's own data
// must have arrived, as name and picture are read from it.
void FriendRequests::Answer(const Text& userId, bool accepted) {
  const TesselUserData& me = *TesselManager::Inst()->User;
  Friends().SendFriendResponseMessage(userId, {.facebookId = services::SocialLogin::Inst().UserId(),
                                               .displayName = me.Data.Value->displayName,
                                               .avatarUrl = me.Data.Value->avatarUrl,
                                               .accepted = accepted,
                                               .totalTrophies = me.TotalTrophies()});
}

}  // namespace game
