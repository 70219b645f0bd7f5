/*
 * Answers what a player asks about his account: logging in, linking and unlinking further
 * identities, his combined data and his name. A log-in passes the checks that need no account,
 * finds or creates the user, has his device recognized, and then gathers the data for the answer,
 * while its session begins only after the commit. Link later uses the device key that the log-in
 * has left in that session. AnswerAccounts binds the handlers to the backend and hooks into the
 * coming and going of sessions.
 */
#include "backend/protocol/Accounts.h"

#include "backend/client/BackendSettings.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/RemoteFiles.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Pass.h"
#include "backend/local/economy/Shop.h"
#include "backend/local/social/Friends.h"
#include "backend/local/social/VoiceGuests.h"
#include "backend/protocol/PushMessages.h"
#include "engine/base/Console.h"
#include "engine/storage/Sha1.h"
#include "engine/world/Resources.h"

namespace game::tessel {
namespace {

// Check hands this to VerifyHash, so that the age of a log-in's hash refuses nobody.
constexpr int64_t kAnyAge = std::numeric_limits<int64_t>::max();  // a device's clock may be anywhere
// A longer name is cut at log-in but refused by Rename. A longer identity is refused by Check and
// Link, while the session's device and place are cut to the same length.
constexpr int kLongestName = 25, kLongestIdentity = 256;

using Identity = LocalUsers::Identity;

// Gives the account's field as a pointer to a member, so that the log-in, Link and Unlink can work
// on whichever identity is meant. Each type but Ios counts as Android.
Identity OfDevice(DeviceType type) {
  return type == DeviceType::Ios ? &UserAccountInfo::iosId : &UserAccountInfo::androidId;
}

// What a log-in or link names, and of which kind it is.
std::pair<Identity, Text> WhoIs(const auto& request) {
  // The first member that the request type has decides, at compile time. So a type with two of
  // them is taken for the earlier kind, and one with none must have an accessToken or it doesn't
  // compile. An empty token stays empty instead of being hashed, as its hash would be a value like
  // others and would pass IsIdentity.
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

Shared<CombinedDataMessage> DataOf(LocalBackend& backend, LocalUser& user, const CombinedDataParams& wanted) {
  // Comes before anything is gathered, so that whatever it changes in the user is already in the
  // parts below.
  if (wanted.shopStorefront) RestockPacks(backend.rules, user);
  auto data = Shared<CombinedDataMessage>::Make();
  data->serverUtc = Time::UtcNow();
  if (wanted.catalog) data->catalog = backend.rules.catalog;
  if (wanted.titleData) {
    data->titleData = backend.rules.titleData;
    backend.voices->AddSettings(data->titleData, user.Id());
  }
  if (wanted.userAccount) data->userAccount = user.account;
  // With the inventory, so that the game can keep it out of sight until it is shown.
  if (wanted.userData) data->userData = wanted.userInventory ? ReportSeason(user) : user.data;
  if (wanted.userInventory) data->userInventory = Belongings::Report(*user.inventory);
  if (wanted.friendProfiles) data->friendProfiles = FriendsOf(backend.users, user);
  if (wanted.remoteSettings) data->remoteSettings = ReadRemoteSettings(user.Id());
  if (wanted.shopStorefront) data->shopStorefront = StorefrontOf(backend.rules, user);
  return data;
}

// Without a name the game asks him for one.
LocalUser& Welcome(LocalBackend& backend, Identity identity, const Text& value, const Text& displayName) {
  // The caller has made sure that nobody has this identity yet. Setting it here is what lets
  // FindBy find him at his next log-in.
  LocalUser& user = backend.users.Create();
  backend.users.SetIdentity(user, identity, value);
  user.account->createdUtc = Time::UtcNow();
  user.account->country = backend.settings.country;
  // A name of blanks alone counts as none. A name of 30 characters is cut to 25 here, as a log-in
  // shouldn't fail because of it.
  if (!displayName.Trim().IsEmpty()) user.data->displayName = displayName.Cut(kLongestName);
  // He starts with full key tokens, and the time for the next recharge counts from now.
  user.data->playerInfo->keyTokens = backend.rules.progress.keyTokenMaxValue;
  user.data->playerInfo->lastKeyTokenRechargeUtc = Time::UtcNow();
  Belongings::Give(*user.inventory, backend.rules.progress.initialInventory);
  // Comes after Give, as it works on the items that Give has put in.
  Belongings::Number(*user.inventory, user.lastInstanceId);
  return user;
}

// Whoever runs the backend looks it up in a terminal when its device is lost.
bool IsIdentity(const Text& value) { return !value.IsEmpty() && Console::Readable(value) == value; }

// Returns nothing if the log-in may go on. The sizes are tested first, so that no hash is reckoned
// for an oversized key or identity.
std::optional<ErrorResponse> Check(const LogInRequestBase& request, const Text& value) {
  if (request.key.Size() > limits::kName || value.Size() > kLongestIdentity) return TooLarge();
  if (!request.VerifyHash(Resources::Load<BackendSettings>("Backend")->logInKey.Reveal(), kAnyAge))
    return ToResponse(ErrorCode::Unauthorized, "#otherVersion");
  // Here a log-in with an empty token ends too, since WhoIs leaves its value empty.
  if (!IsIdentity(value)) return ToResponse(ErrorCode::BadRequest, "It doesn't say who logs in.");
  return {};
}

// Does what each successful log-in needs, for new and known users alike. It changes the user, so
// it runs only once nothing can refuse him any more.
LogInResponse Begin(LocalBackend& backend, int connection, const LogInRequestBase& request, LocalUser& user,
                    const Text& device, const Bytes& deviceKey) {
  // Comes before lastActiveUtc is overwritten and before DataOf, so that the answer shows him as
  // he is now.
  LetTimePass(backend.rules, user);
  user.lastActiveUtc = Time::UtcNow();
  // A log-in that isn't stored thus leaves no session behind. The function runs after this call
  // has returned, so it holds copies of the id, the device, the place and the key, and only the
  // backend by reference.
  backend.AfterCommit(
      [=, &backend, id = user.Id(), place = request.place.Cut(kLongestIdentity), tellsOfHand = request.tellsOfHand] {
        backend.sessions.Begin(connection, id, device, place, tellsOfHand);
        // Find has a session to give only because Begin has just made it. Link takes the key from
        // there.
        backend.sessions.Find(connection)->deviceKey = deviceKey;
      });
  // Without a dataRequest all parts start unwanted, and the answer holds little more than the
  // account.
  CombinedDataParams wanted = request.dataRequest ? *request.dataRequest : CombinedDataParams();
  wanted.userAccount = true;  // or the game doesn't know who it is
  return {.data = DataOf(backend, user, wanted),
          .keepsReceipts = true,
          .sellsMissions = true,
          .hearsOfHand = true,
          .ownAddress = backend.settings.address};
}

// One template serves each kind of log-in, and WhoIs tells them apart. The order matters: the
// charge comes first, then the checks of the request and of the device's proof, and only then is a
// user looked up or made. An unknown identity gets an account only if the request wants one, there
// is room, and the doorman allows it.
template <class TRequest>
Answer<TRequest> LogIn(LocalBackend& backend, int connection, const TRequest& request) {
  // Charged before any check, so that refused attempts cost as much as good ones.
  backend.doorman.Charge(connection, limits::kLogInCost);
  if (backend.settings.isShared)
    backend.versions.Compare(request.playerVariables.Get("version"), backend.server.GetClientAddress(connection));
  auto [identity, value] = WhoIs(request);
  if (auto refusal = Check(request, value)) return *refusal;
  if (auto refusal = backend.devices.Verify(connection, request.proof)) return *refusal;

  LocalUser* known = backend.users.FindBy(identity, value);
  // A request that doesn't say whether to create an account is taken as one that doesn't want it.
  if (!known && !request.createAccount.value_or(false)) return ToResponse(ErrorCode::Unauthorized, "No such account.");
  if (!known && !backend.HasRoomFor(connection)) return NoRoom();
  if (!known && !backend.doorman.MayCreateAccount(connection)) return TooFast();
  // Both stay empty for requests without such members. The tests at compile time let the template
  // take those types too.
  Text displayName, device;
  if constexpr (requires { request.displayName; }) displayName = request.displayName;
  if constexpr (requires { request.deviceId; }) device = request.deviceId.Cut(kLongestIdentity);
  LocalUser& user = known ? *known : Welcome(backend, identity, value, displayName);
  // Needs a user, so it can't come before Welcome. At a shared backend somebody without any key
  // yet gets this device's key as his first.
  if (auto refusal = backend.devices.Recognize(user, identity, request.proof)) return *refusal;
  // A proof may be absent only where the backend isn't shared, as Verify refuses that elsewhere.
  // The session then has an empty key.
  LogInResponse response =
      Begin(backend, connection, request, user, device, request.proof ? request.proof->publicKey : Bytes());
  response.newlyCreated = !known;
  return response;
}

// Opens its own transaction, as it is called when a session ends and not from a request. The id
// must be that of an existing user, since the result of Find is used at once.
void NoteDeparture(LocalBackend& backend, const Text& userId) {
  backend.Transact("a log-out", [&] {
    backend.users.Find(userId)->lastActiveUtc = Time::UtcNow();
    return true;
  });
}

// Unlike a log-in, this gives the account only if it is asked for, and lets no time pass for the
// user.
Answer<GetCombinedDataRequest> GetCombinedData(LocalBackend& backend, LocalUser& user,
                                               const GetCombinedDataRequest& request) {
  if (!request.parameters) return ToResponse(ErrorCode::BadRequest, "No data is wanted.");
  return GetCombinedDataResponse{.result = DataOf(backend, user, *request.parameters)};
}

// ---- Further ways to log in

// At a shared backend only this device can use it then. So nobody waits with another's id for him to come.
template <class TRequest>
Answer<TRequest> Link(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  LocalUser& user = *backend.users.Find(session.userId);
  auto [identity, value] = WhoIs(request);
  if (!IsIdentity(value)) return ToResponse(ErrorCode::BadRequest, "There is nothing to link.");
  if (value.Size() > kLongestIdentity) return TooLarge();
  LocalUser* owner = backend.users.FindBy(identity, value);
  // Linking what is already his own goes through again. What belongs to another is never moved:
  // forceLink only changes which result the game gets, and his account comes back as it was.
  if (owner && owner != &user)
    return LinkAccountResponse{.result = request.forceLink.value_or(false)
                                             ? LinkAccountResult::UnableToForceLink
                                             : LinkAccountResult::AlreadyLinkedToDifferentUser,
                               .account = user.account};
  // An account has one field for each kind, so a new value takes the place of his former one of
  // that kind.
  backend.users.SetIdentity(user, identity, value);
  if (backend.settings.isShared) backend.devices.Trust(user, identity, session.deviceKey);
  return LinkAccountResponse{.account = user.account};
}

// Keeps the rule that an account has at least one way in. With a custom id and a Facebook id the
// count is 2, so the custom id may go; then the count is 1 and the Facebook id is refused.
// Unlinking a kind that isn't linked passes, even if only one other is left.
Answer<UnlinkCustomIdRequest> Unlink(LocalBackend& backend, LocalUser& user, Identity identity) {
  auto isLinked = [&](Identity kind) { return !(*user.account.*kind).IsEmpty(); };
  if (std::ranges::count_if(LocalUsers::kIdentities, isLinked) == 1 && isLinked(identity))
    return ToResponse(ErrorCode::Forbidden, "#error_only_way_in");
  backend.users.SetIdentity(user, identity, {});
  return OkResponse();
}

// Makes a handler out of the plain Unlink for requests whose type alone says which identity is
// meant. The type can't tell the function at run time, so the identity is a template argument.
template <class TRequest, Identity identity>
Answer<TRequest> Unlink(LocalBackend& backend, LocalUser& user, const TRequest&) {
  return Unlink(backend, user, identity);
}
// Here the request itself says which of the two device ids is meant, so the field is chosen at run
// time.
Answer<UnlinkDeviceIdRequest> UnlinkDevice(LocalBackend& backend, LocalUser& user,
                                           const UnlinkDeviceIdRequest& request) {
  return Unlink(backend, user, OfDevice(request.type));
}

Answer<UpdateDisplayNameRequest> Rename(LocalBackend& backend, LocalUser& user,
                                        const UpdateDisplayNameRequest& request) {
  // Trimming serves only this test: the name is stored with its blanks. The length is counted in
  // units and not in bytes.
  if (request.displayName.Trim().IsEmpty() || request.displayName.Units() > kLongestName)
    return ToResponse(ErrorCode::BadRequest, "Names have 1 to 25 characters.");
  // The exchange stores the new name and gives back the former one. From none to "Rook" is a first
  // name and is told to the host, from "Rook" to "Pawn" isn't.
  bool isFirst = std::exchange(user.data->displayName, request.displayName).IsEmpty();
  if (isFirst && backend.settings.isShared)
    backend.AfterCommit([&backend, id = user.Id()] { Log::Info("The new one is " + backend.users.NameOf(id) + "."); });
  return OkResponse();
}

// For whoever runs the backend. One address fills his console with so many visits, and silences no other.
void TellOfVisitors(LocalBackend& backend) {
  // Both functions below hold a copy of this pointer, so they share one set, which lives as long
  // as they do. It has those whose coming was told, so that nobody is said to have gone who was
  // never said to have come.
  auto announced = std::make_shared<std::set<Text>>();
  backend.sessions.OnArrived.Add(&backend, [=, &backend](const Text& userId) {
    const int connection = backend.sessions.ConnectionOf(userId).value();
    // Returns before the insert, so that his going stays untold too.
    if (!backend.doorman.MayBeAnnounced(connection)) return;
    announced->insert(userId);
    const Text stranger = backend.doorman.StrangerAt(connection);  // by which his host can shut him out
    Log::Info(backend.users.NameOf(userId) + " has come" + (stranger.IsEmpty() ? "." : " from " + stranger + "."));
  });
  backend.sessions.OnGone.Add(&backend, [=, &backend](const Text& userId) {
    // A result of 0 means that his coming wasn't announced.
    if (announced->erase(userId) > 0) Log::Info(backend.users.NameOf(userId) + " has gone.");
  });
}

}  // namespace

// Log-ins are bound with OnAnybody, since whoever sends one has no session yet. The handlers bound
// with On work for a player who is logged in. The functions here keep a reference to the backend,
// which must outlive its hooks.
void AnswerAccounts(LocalBackend& backend) {
  backend.OnAnybody(&LogIn<LogInWithDeviceIDRequest>);
  backend.OnAnybody(&LogIn<LogInWithCustomIDRequest>);
  backend.OnAnybody(&LogIn<LogInWithFacebookRequest>);
  backend.OnAnybody(&LogIn<LogInWithGooglePlayGamesServicesRequest>);
  backend.OnAnybody(&LogIn<LogInWithGameCenterRequest>);
  backend.Listen(ClassOf<LogOutMessage>(),
                 [&](int connection, const AnyMessage&) { backend.sessions.End(connection); });
  // A connection that isn't logged in has no session, and its message is passed over.
  backend.Listen(ClassOf<DeviceInHandMessage>(), [&](int connection, const AnyMessage&) {
    if (const LocalSession* session = backend.sessions.Find(connection)) backend.sessions.TakeInHand(*session);
  });
  // The time of departure is noted here and not at the log-out message, so that it hangs on the
  // session's end.
  backend.sessions.OnGone.Add(&backend, [&](const Text& userId) { NoteDeparture(backend, userId); });
  if (backend.settings.isShared) TellOfVisitors(backend);
  backend.On(&GetCombinedData);

  backend.On(&Link<LinkDeviceIdRequest>);
  backend.On(&Link<LinkCustomIdRequest>);
  backend.On(&Link<LinkFacebookAccountRequest>);
  backend.On(&Link<LinkGooglePlayGamesServicesRequest>);
  backend.On(&Link<LinkGameCenterRequest>);
  backend.On(&UnlinkDevice);
  backend.On(&Unlink<UnlinkCustomIdRequest, &UserAccountInfo::customId>);
  backend.On(&Unlink<UnlinkFacebookAccountRequest, &UserAccountInfo::facebookId>);
  backend.On(&Unlink<UnlinkGooglePlayGamesServicesRequest, &UserAccountInfo::playGamesId>);
  backend.On(&Unlink<UnlinkGameCenterRequest, &UserAccountInfo::gameCenterId>);
  backend.On(&Rename);
}

}  // namespace game::tessel
