#pragma once

#include "backend/protocol/InternalMessages.h"
#include "backend/protocol/OkResponse.h"
#include "backend/protocol/SessionState.h"

namespace game {

struct UserAccountInfo;

namespace tessel {

struct CombinedDataMessage;

enum class DeviceType { Android, Ios };
ENUM_NAMES(DeviceType, Android, Ios)

// Which members of a CombinedDataMessage are wanted.
struct CombinedDataParams {
  DESCRIBED(CombinedDataParams)
  KEY(0, catalog, bool);
  KEY(1, titleData, bool);
  KEY(2, userAccount, bool);
  KEY(3, userData, bool);
  KEY(4, userInventory, bool);
  KEY(5, friendProfiles, bool);
  KEY(6, remoteSettings, bool);
  KEY(7, shopStorefront, bool);

  explicit CombinedDataParams(bool everything = false)
      : catalog(everything),
        titleData(everything),
        userAccount(everything),
        userData(everything),
        userInventory(everything),
        friendProfiles(everything),
        remoteSettings(everything),
        shopStorefront(everything) {}
};

// ---- Logging in

// How a device proves that it is one of the account that it asks for: it signs the backend's challenge, and where it
// believes that this backend is. So no other backend can have it sign a challenge that it was given itself.
struct DeviceProof {
  DESCRIBED(DeviceProof)
  KEY(0, publicKey, Bytes);
  KEY(1, signature, Bytes);
  KEY(2, near, Text);  // both ends of its connection, as "192.168.1.20:7000"
  KEY(3, far, Text);
  KEY(4, dialled, Text);

  std::vector<uint8_t> Statement(const Text& challenge) const;  // which is signed
};

// What stands between the player and his account, in the data of the error.
struct LogInObstacle {
  DESCRIBED(LogInObstacle)
  KEY(0, challenge, Text);   // the device is to ask once more, with its proof
  KEY(1, endpoint, Text);    // the game is to be started with this one
  KEY(2, deviceCode, Text);  // the host can let this device in by it

  static LogInObstacle Of(const ErrorResponse& error);  // nothing is there when it is none
};

struct LogInRequestBase : Request {
  DESCRIBED(LogInRequestBase, Request)
  using Reply = struct LogInResponse;
  KEY(1, key, Text);                           // the time, and something random
  KEY(2, hash, Text);                          // signs the key
  KEY(3, createAccount, std::optional<bool>);  // if there is none yet
  KEY(4, dataRequest, Shared<CombinedDataParams>);
  KEY(5, playerVariables, Map<Text, Text>);  // "platform", "version", "language"
  KEY(11, tellsOfHand, bool) = false;        // it sends DeviceInHandMessage, if the backend knows that
  KEY(12, place, Text);                      // of the device's data folder: a copy has the same id
  // Each kind has a `proof`, too: only for a backend that has asked for it.

  // The secret's characters are those of the hash, too.
  void GenerateHash(const Text& secret);
  bool VerifyHash(const Text& secret, int64_t expireDurationMs) const;
};
struct LogInWithCustomIDRequest : LogInRequestBase {
  DESCRIBED(LogInWithCustomIDRequest, LogInRequestBase)
  KEY(6, customId, Text);
  KEY(7, proof, Shared<DeviceProof>);
};
struct LogInWithDeviceIDRequest : LogInRequestBase {
  DESCRIBED(LogInWithDeviceIDRequest, LogInRequestBase)
  KEY(6, type, DeviceType) = DeviceType::Android;
  KEY(7, deviceId, Text);
  KEY(8, proof, Shared<DeviceProof>);
};
struct LogInWithFacebookRequest : LogInRequestBase {
  DESCRIBED(LogInWithFacebookRequest, LogInRequestBase)
  KEY(6, accessToken, Text);
  KEY(7, deviceType, DeviceType) = DeviceType::Android;
  KEY(8, deviceId, Text);
  KEY(9, proof, Shared<DeviceProof>);
};
struct LogInWithGooglePlayGamesServicesRequest : LogInRequestBase {
  DESCRIBED(LogInWithGooglePlayGamesServicesRequest, LogInRequestBase)
  KEY(6, playGamesId, Text);
  KEY(7, displayName, Text);
  KEY(8, deviceType, DeviceType) = DeviceType::Android;
  KEY(9, deviceId, Text);
  KEY(10, proof, Shared<DeviceProof>);
};
struct LogInWithGameCenterRequest : LogInRequestBase {
  DESCRIBED(LogInWithGameCenterRequest, LogInRequestBase)
  KEY(6, gameCenterId, Text);
  KEY(7, displayName, Text);
  KEY(8, deviceType, DeviceType) = DeviceType::Android;
  KEY(9, deviceId, Text);
  KEY(10, proof, Shared<DeviceProof>);
};
struct LogInResponse : Response {
  DESCRIBED(LogInResponse, Response)
  KEY(1, newlyCreated, bool) = false;
  KEY(2, data, Shared<CombinedDataMessage>);
  KEY(3, keepsReceipts, bool) = false;  // what bears one may be asked again: see Receipt.h
  KEY(4, sellsMissions, bool) = false;  // it knows BuyMissionRequest
  KEY(5, hearsOfHand, bool) = false;    // and DeviceInHandMessage
  KEY(6, ownAddress, Text);             // of its machine, in the endpoints that it tells
};

struct GetCombinedDataRequest : Request {
  DESCRIBED(GetCombinedDataRequest, Request)
  using Reply = struct GetCombinedDataResponse;
  KEY(1, parameters, Shared<CombinedDataParams>);
};
struct GetCombinedDataResponse : Response {
  DESCRIBED(GetCombinedDataResponse, Response)
  KEY(1, result, Shared<CombinedDataMessage>);
};

// ---- Other accounts of the player

enum class LinkAccountResult { Ok = 0, AlreadyLinkedToDifferentUser = 12, UnableToForceLink = 13 };
ENUM_NAMES(LinkAccountResult, Ok, AlreadyLinkedToDifferentUser, UnableToForceLink)

struct LinkAccountResponse : Response {
  DESCRIBED(LinkAccountResponse, Response)
  KEY(1, result, LinkAccountResult) = LinkAccountResult::Ok;
  KEY(2, account, Shared<UserAccountInfo>);  // as it is now
};
struct LinkFacebookAccountRequest : Request {
  DESCRIBED(LinkFacebookAccountRequest, Request)
  using Reply = LinkAccountResponse;
  KEY(1, accessToken, Text);
  KEY(2, forceLink, std::optional<bool>);  // even if it belongs to another user
};
struct LinkGooglePlayGamesServicesRequest : Request {
  DESCRIBED(LinkGooglePlayGamesServicesRequest, Request)
  using Reply = LinkAccountResponse;
  KEY(1, playGamesId, Text);
  KEY(2, displayName, Text);
  KEY(3, forceLink, std::optional<bool>);
};
struct LinkGameCenterRequest : Request {
  DESCRIBED(LinkGameCenterRequest, Request)
  using Reply = LinkAccountResponse;
  KEY(1, gameCenterId, Text);
  KEY(2, displayName, Text);
  KEY(3, forceLink, std::optional<bool>);
};
struct LinkDeviceIdRequest : Request {
  DESCRIBED(LinkDeviceIdRequest, Request)
  using Reply = LinkAccountResponse;
  KEY(1, type, DeviceType) = DeviceType::Android;
  KEY(2, deviceId, Text);
  KEY(3, forceLink, std::optional<bool>);
};
struct LinkCustomIdRequest : Request {
  DESCRIBED(LinkCustomIdRequest, Request)
  using Reply = LinkAccountResponse;
  KEY(1, customId, Text);
  KEY(2, forceLink, std::optional<bool>);
};

struct UnlinkFacebookAccountRequest : Request {
  DESCRIBED(UnlinkFacebookAccountRequest, Request)
  using Reply = OkResponse;
};
struct UnlinkGooglePlayGamesServicesRequest : Request {
  DESCRIBED(UnlinkGooglePlayGamesServicesRequest, Request)
  using Reply = OkResponse;
};
struct UnlinkGameCenterRequest : Request {
  DESCRIBED(UnlinkGameCenterRequest, Request)
  using Reply = OkResponse;
};
struct UnlinkDeviceIdRequest : Request {
  DESCRIBED(UnlinkDeviceIdRequest, Request)
  using Reply = OkResponse;
  KEY(1, type, DeviceType) = DeviceType::Android;
};
struct UnlinkCustomIdRequest : Request {
  DESCRIBED(UnlinkCustomIdRequest, Request)
  using Reply = OkResponse;
};

struct UpdateDisplayNameRequest : Request {
  DESCRIBED(UpdateDisplayNameRequest, Request)
  using Reply = OkResponse;
  KEY(1, displayName, Text);
};

// ---- Other users. The lists of an answer belong together, place by place.

struct GetUserSessionsRequest : Request {
  DESCRIBED(GetUserSessionsRequest, Request)
  using Reply = struct GetUserSessionsResponse;
  KEY(1, userIds, List<Text>);
};
struct GetUserSessionsResponse : Response {
  DESCRIBED(GetUserSessionsResponse, Response)
  KEY(1, userIds, List<Text>);
  KEY(2, userSessions, List<SessionState>);
};

struct GetLastUserSessionsRequest : Request {
  DESCRIBED(GetLastUserSessionsRequest, Request)
  using Reply = struct GetLastUserSessionsResponse;
  KEY(1, userIds, List<Text>);
};
struct GetLastUserSessionsResponse : Response {
  DESCRIBED(GetLastUserSessionsResponse, Response)
  KEY(1, userIds, List<Text>);
  KEY(2, lastActiveTimestamps, List<int64_t>);  // UTC milliseconds; below 1: unknown
};

// ---- Short codes for long texts. Without a database the backend takes its own.

struct ShortenStringRequest : Request {
  DESCRIBED(ShortenStringRequest, Request)
  using Reply = struct ShortenStringResponse;
  KEY(1, longString, Text);
  KEY(2, targetLength, int) = 0;
  KEY(3, databaseName, Text);
};
struct ShortenStringResponse : Response {
  DESCRIBED(ShortenStringResponse, Response)
  KEY(1, shortString, Text);
};

struct UnshortenStringRequest : Request {
  DESCRIBED(UnshortenStringRequest, Request)
  using Reply = struct UnshortenStringResponse;
  KEY(1, shortString, Text);
  KEY(2, databaseName, Text);
};
struct UnshortenStringResponse : Response {
  DESCRIBED(UnshortenStringResponse, Response)
  KEY(1, longString, Text);
};

// ---- What the player did

// Of this one the backend's host hears at once: a match's server or the voice chat, as its parameter "of" says, can't
// be reached by UDP.
inline constexpr const char* kUnreachableEvent = "server_unreachable";

struct LogUserEventRequest : Request {
  DESCRIBED(LogUserEventRequest, Request)
  using Reply = OkResponse;
  KEY(1, name, Text);
  KEY(2, parameters, Map<Text, Value>);
};

}  // namespace tessel
}  // namespace game
