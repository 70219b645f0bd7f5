/*
 * Answers the requests about accounts for the local backend: logging in, linking further ways to
 * log in, renaming, looking up sessions and keeping cloud saves. AnswerAccounts registers the
 * handlers. Log-ins are taken from a connection that has no user yet; they find or create a
 * LocalUser and tie the connection to him, and the handlers registered with On receive the user.
 * WhoIs reduces the different log-in and link requests to one pair, an identity field of the
 * account and its value, so that one template can serve them.
 */
#include "backend/protocol/Accounts.h"

#include "backend/client/BackendSettings.h"
#include "backend/local/Areas.h"
#include "backend/local/Belongings.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/Shop.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/PushMessages.h"
#include "engine/storage/Sha1.h"
#include "engine/world/Resources.h"
#include "foundation/math/RandomGenerator.h"

namespace game::tessel {
namespace {

constexpr int64_t kLogInAge = 10 * 60'000;  // ms; devices' clocks differ

using Identity = Text UserAccountInfo::*;
// Unlink counts over this list to see whether a way to log in remains. A kind that is missing here
// wouldn't be counted, and an account could lose its last one.
constexpr Identity kIdentities[] = {&UserAccountInfo::androidId,   &UserAccountInfo::iosId,
                                    &UserAccountInfo::facebookId,  &UserAccountInfo::customId,
                                    &UserAccountInfo::playGamesId, &UserAccountInfo::gameCenterId};

// Whatever isn't Ios counts as Android.
Identity OfDevice(DeviceType type) {
  return type == DeviceType::Ios ? &UserAccountInfo::iosId : &UserAccountInfo::androidId;
}

// What a log-in or link names, and of which kind it is.
std::pair<Identity, Text> WhoIs(const auto& request) {
  // Chosen at compile time by the members that the request type has; the first match wins, and a
  // type with none of them must have an accessToken. An empty token stays empty rather than being
  // hashed, because a hash is never empty and would pass the callers' IsEmpty() checks.
  if constexpr (requires { request.playGamesId; })
    return {&UserAccountInfo::playGamesId, request.playGamesId};
  else if constexpr (requires { request.gameCenterId; })
    return {&UserAccountInfo::gameCenterId, request.gameCenterId};
  else if constexpr (requires { request.customId; })
    return {&UserAccountInfo::customId, request.customId};
  else if constexpr (requires { request.type; })
    return {OfDevice(request.type), request.deviceId};
  // The network itself would tell whose token it is. It is as good as a password, so it isn't kept.
  else
    return {&UserAccountInfo::facebookId, request.accessToken.IsEmpty() ? Text() : Sha1(request.accessToken)};
}

// ---- Logging in

List<Shared<PlayerProfileModel>> Profiles(LocalBackend& backend, const List<Text>& userIds) {
  // Ids without a user are skipped, so the result can be shorter than userIds and has to be
  // matched by id, not by position.
  auto profiles = List<Shared<PlayerProfileModel>>::Empty();
  for (const Text& id : userIds)
    if (LocalUser* user = backend.users.Find(id))
      profiles.Add(Shared<PlayerProfileModel>::Make(PlayerProfileModel{.id = id,
                                                                       .displayName = user->data->displayName,
                                                                       .avatarUrl = user->data->avatarUrl,
                                                                       .stats = user->data->stats}));
  return profiles;
}

// The server's time is set in every case; the other parts keep their defaults unless they are
// asked for.
Shared<CombinedDataMessage> DataOf(LocalBackend& backend, const LocalUser& user, const CombinedDataParams& wanted) {
  auto data = Shared<CombinedDataMessage>::Make();
  data->serverUtc = Time::UtcNow();
  if (wanted.catalog) data->catalog = backend.rules.catalog;
  if (wanted.titleData) data->titleData = backend.rules.titleData;
  if (wanted.userAccount) data->userAccount = user.account;
  if (wanted.userData) data->userData = user.data;
  if (wanted.userInventory) data->userInventory = user.inventory;
  if (wanted.friendProfiles) data->friendProfiles = Profiles(backend, user.data->friends);
  if (wanted.remoteSettings) data->remoteSettings = Fresh;
  if (wanted.shopStorefront) data->shopStorefront = StorefrontOf(backend.rules, user);
  return data;
}

LocalUser& Welcome(LocalBackend& backend, Identity identity, const Text& value, const Text& displayName) {
  LocalUser& user = backend.users.Create();
  *user.account.*identity = value;
  user.account->createdUtc = Time::UtcNow();
  user.account->country = CountryCode::GB;  // all players of a small backend sit in one place
  user.data->displayName =
      displayName.IsEmpty() ? Format("Player {0}", RandomGenerator::Range(1'000, 10'000)) : displayName;
  user.data->playerInfo->keyTokens = backend.rules.progress.keyTokenMaxValue;
  user.data->playerInfo->lastKeyTokenRechargeUtc = Time::UtcNow();
  for (const Shared<TheoreticalItem>& item : backend.rules.progress.initialInventory)
    Belongings::Give(*user.inventory, *item);
  return user;
}

template <class TRequest>
void AnswerLogIn(LocalBackend& backend) {
  // Read once, at registration, and copied into the handler; backend is captured by reference and
  // has to outlive it.
  Text secret = Resources::Load<BackendSettings>("Backend")->logInKey.Reveal();
  backend.OnAnybody<TRequest>([=, &backend](int connection, const TRequest& request) -> Answer<TRequest> {
    // Comes first, so that a request with a wrong signature neither looks up nor creates an
    // account.
    if (!request.VerifyHash(secret, kLogInAge)) return ToResponse(ErrorCode::Unauthorized, "The signature is wrong.");
    auto [identity, value] = WhoIs(request);
    // Accounts hold an empty value for a kind that isn't linked, so an empty one can't name
    // anybody.
    if (value.IsEmpty()) return ToResponse(ErrorCode::BadRequest, "It doesn't say who logs in.");
    LocalUser* known = backend.users.FindBy(identity, value);
    // An absent createAccount counts as false, which makes an unknown identity an error.
    if (!known && !request.createAccount.value_or(false))
      return ToResponse(ErrorCode::Unauthorized, "No such account.");
    // Only some log-ins carry a name. It is used for a new account alone; a known one keeps its
    // own.
    Text name;
    if constexpr (requires { request.displayName; }) name = request.displayName;
    LocalUser& user = known ? *known : Welcome(backend, identity, value, name);
    Text id = user.Id();
    auto reply = backend.Change<TRequest>(user, [&]() -> Answer<TRequest> {
      // A copy, because the request is const and userAccount has to be forced on.
      CombinedDataParams wanted = request.dataRequest ? *request.dataRequest : CombinedDataParams();
      wanted.userAccount = true;  // or the game doesn't know who it is
      return LogInResponse{.newlyCreated = !known, .data = DataOf(backend, user, wanted)};
    });
    // The connection is tied to the user only once the reply is known not to be an error.
    if (!reply.IsError()) backend.LogIn(connection, id);
    return reply;
  });
}

Answer<GetCombinedDataRequest> GetCombinedData(LocalBackend& backend, LocalUser& user,
                                               const GetCombinedDataRequest& request) {
  if (!request.parameters) return ToResponse(ErrorCode::BadRequest, "No data is wanted.");
  return GetCombinedDataResponse{.result = DataOf(backend, user, *request.parameters)};
}

// ---- Further ways to log in

template <class TRequest>
Answer<TRequest> Link(LocalBackend& backend, LocalUser& user, const TRequest& request) {
  // An account has one value per kind, so linking a second Android device replaces the first,
  // which then no longer leads to this account.
  auto [identity, value] = WhoIs(request);
  if (value.IsEmpty()) return ToResponse(ErrorCode::BadRequest, "There is nothing to link.");
  LocalUser* owner = backend.users.FindBy(identity, value);
  // With forceLink the identity still stays with its owner; only the reported result differs.
  // Linking one's own value again passes and changes nothing.
  if (owner && owner != &user)
    return LinkAccountResponse{.result = request.forceLink.value_or(false)
                                             ? LinkAccountResult::UnableToForceLink
                                             : LinkAccountResult::AlreadyLinkedToDifferentUser,
                               .account = user.account};
  *user.account.*identity = value;
  return LinkAccountResponse{.account = user.account};
}

// Serves all kinds although it names one request: the callers return its Answer as theirs, so
// their Answer types have to accept it.
Answer<UnlinkCustomIdRequest> Unlink(LocalUser& user, Identity identity) {
  auto isLinked = [&](Identity kind) { return !(*user.account.*kind).IsEmpty(); };
  // Refuses just the last one. With only customId linked, unlinking customId is Forbidden, while
  // unlinking facebookId succeeds and changes nothing.
  if (std::ranges::count_if(kIdentities, isLinked) == 1 && isLinked(identity))
    return ToResponse(ErrorCode::Forbidden, "Nobody could log in any more.");
  *user.account.*identity = {};
  return OkResponse();
}

// The identity is a template argument so that each request gets a plain function that On can take.
template <class TRequest, Identity identity>
Answer<TRequest> Unlink(LocalBackend&, LocalUser& user, const TRequest&) {
  return Unlink(user, identity);
}
Answer<UnlinkDeviceIdRequest> UnlinkDevice(LocalBackend&, LocalUser& user, const UnlinkDeviceIdRequest& request) {
  return Unlink(user, OfDevice(request.type));
}

Answer<UpdateDisplayNameRequest> Rename(LocalBackend&, LocalUser& user, const UpdateDisplayNameRequest& request) {
  constexpr int kLongestName = 25;
  // Trim() serves the check for blank names only; outer spaces count towards the 25 and are
  // stored.
  if (request.displayName.Trim().IsEmpty() || request.displayName.Units() > kLongestName)
    return ToResponse(ErrorCode::BadRequest, "Names have 1 to 25 characters.");
  user.data->displayName = request.displayName;
  return OkResponse();
}

// ---- Other players

Answer<GetUserSessionsRequest> GetSessions(LocalBackend& backend, LocalUser&, const GetUserSessionsRequest& request) {
  // One state per requested id, in the same order, so that the two lists can be read side by side.
  GetUserSessionsResponse response{.userIds = request.userIds, .userSessions = Fresh};
  for (const Text& id : request.userIds)
    response.userSessions.Add(backend.IsLoggedIn(id) ? SessionState::LoggedIn : SessionState::LoggedOut);
  return response;
}

Answer<GetLastUserSessionsRequest> GetLastSessions(LocalBackend& backend, LocalUser&,
                                                   const GetLastUserSessionsRequest& request) {
  GetLastUserSessionsResponse response{.userIds = request.userIds, .lastActiveTimestamps = Fresh};
  for (const Text& id : request.userIds) {
    LocalUser* other = backend.users.Find(id);
    // An unknown user gets 0, which keeps the lists equally long.
    response.lastActiveTimestamps.Add(other ? other->lastActiveUtc : 0);
  }
  return response;
}

// ---- What the game keeps here

// Others may look, but only the player changes his own.
bool IsOwn(const LocalUser& user, const Text& id) { return id.IsEmpty() || id == user.Id(); }

Answer<CloudSaveRequest> Save(LocalBackend&, LocalUser& user, const CloudSaveRequest& request) {
  if (!IsOwn(user, request.userId)) return ToResponse(ErrorCode::WriteAccessForbidden);
  // Keys that the request doesn't name keep their data; a named one is overwritten.
  for (auto& [key, bytes] : request.data) user.saves.Set(key, bytes);
  return OkResponse();
}

Answer<LoadCloudSaveRequest> Load(LocalBackend&, LocalUser& user, const LoadCloudSaveRequest& request) {
  // Reading is limited to the player's own saves as well. An empty userId means his own.
  if (!IsOwn(user, request.userId)) return ToResponse(ErrorCode::ReadAccessForbidden);
  LoadCloudSaveResponse response{.userId = user.Id(), .data = Fresh};
  // Keys without a save are left out of the answer instead of failing it.
  for (const Text& key : request.keys)
    if (const Bytes* bytes = user.saves.Find(key)) response.data.Set(key, *bytes);
  return response;
}

Answer<RetrieveCloudSaveKeysRequest> ListSaves(LocalBackend&, LocalUser& user,
                                               const RetrieveCloudSaveKeysRequest& request) {
  if (!IsOwn(user, request.userId)) return ToResponse(ErrorCode::ReadAccessForbidden);
  RetrieveCloudSaveKeysResponse response{.userId = user.Id(), .keys = Fresh};
  for (auto& [key, bytes] : user.saves) response.keys.Add(key);
  return response;
}

Answer<DeleteCloudSaveKeysRequest> DeleteSaves(LocalBackend&, LocalUser& user,
                                               const DeleteCloudSaveKeysRequest& request) {
  // Checked before the first removal, so a refused request deletes nothing.
  if (!IsOwn(user, request.userId)) return ToResponse(ErrorCode::WriteAccessForbidden);
  for (const Text& key : request.keys) user.saves.Remove(key);
  return OkResponse();
}

}  // namespace

void AnswerAccounts(LocalBackend& backend) {
  AnswerLogIn<LogInWithDeviceIDRequest>(backend);
  AnswerLogIn<LogInWithCustomIDRequest>(backend);
  AnswerLogIn<LogInWithFacebookRequest>(backend);
  AnswerLogIn<LogInWithGooglePlayGamesServicesRequest>(backend);
  AnswerLogIn<LogInWithGameCenterRequest>(backend);
  backend.Listen<LogOutMessage>([&](int connection, const LogOutMessage&) { backend.LogOut(connection); });
  backend.On(&GetCombinedData);

  backend.On(&Link<LinkDeviceIdRequest>);
  backend.On(&Link<LinkCustomIdRequest>);
  backend.On(&Link<LinkFacebookAccountRequest>);
  backend.On(&Link<LinkGooglePlayGamesServicesRequest>);
  backend.On(&Link<LinkGameCenterRequest>);
  backend.On(&UnlinkDevice);
  // Request and identity are paired by hand here: a wrong field would compile and unlink another
  // kind.
  backend.On(&Unlink<UnlinkCustomIdRequest, &UserAccountInfo::customId>);
  backend.On(&Unlink<UnlinkFacebookAccountRequest, &UserAccountInfo::facebookId>);
  backend.On(&Unlink<UnlinkGooglePlayGamesServicesRequest, &UserAccountInfo::playGamesId>);
  backend.On(&Unlink<UnlinkGameCenterRequest, &UserAccountInfo::gameCenterId>);
  backend.On(&Rename);

  backend.On(&GetSessions);
  backend.On(&GetLastSessions);

  backend.On(&Save);
  backend.On(&Load);
  backend.On(&ListSaves);
  backend.On(&DeleteSaves);
}

}  // namespace game::tessel
