/*
 * Describes the messages with which a tool reads and changes title data, segments, the catalogue,
 * accounts and what belongs to users. The tool logs in with a signed time and then sends requests,
 * whose Reply alias names the type of the answer. Much of it comes in pairs: one request fetches
 * records by key, id or filter, and another sends changed ones back and gets counts as its answer.
 * An update of offline users' segments also has a progress message with a status, which its answer
 * carries too.
 */
#pragma once

#include "backend/protocol/Message.h"
#include "models/CountryCode.h"
#include "models/Fresh.h"

// For the tool that looks after the backend's data. Nothing in the game sends these.
namespace game {

// Declared in game and not in tessel, where the same lines would make new types that nobody
// defines. Declarations are enough here because the messages hold these types only through Shared.
struct CatalogItem;
struct UserDataModel;
struct UserEvent;
struct UserInventoryModel;

namespace tessel {

// ---- Records

struct UserAccountExport {
  DESCRIBED(UserAccountExport)
  KEY(1, id, Text);
  KEY(2, ip, Text);
  KEY(3, country, CountryCode) = CountryCode::Unknown;
  // Signed, as places west of Greenwich have a negative offset.
  KEY(4, gmtOffset, int16_t) = 0;
  KEY(5, createdUtc, int64_t) = 0;
  KEY(6, lastLogInUtc, int64_t) = 0;
  KEY(7, sessionCount, int) = 0;
  KEY(8, email, Text);
  KEY(9, customId, Text);
  KEY(10, androidId, Text);
  KEY(11, iosId, Text);
  KEY(12, facebookId, Text);
  KEY(13, facebookToken, Text);
  KEY(14, gameCenterId, Text);
  KEY(15, playGamesId, Text);
  // The one collection in this header with an initialiser. Its number leaves 16 to 19 free after
  // the ids.
  KEY(20, segments, Set<Text>) = Fresh;
};
// All that is exported of one user. The account has a record of its own above, while the other
// parts are the game's models, so a change to those models changes the export as well.
struct UserExport {
  DESCRIBED(UserExport)
  KEY(1, account, Shared<UserAccountExport>);
  KEY(2, data, Shared<UserDataModel>);
  KEY(3, inventory, Shared<UserInventoryModel>);
  KEY(4, events, List<Shared<UserEvent>>);
};
struct AdminEvent {
  DESCRIBED(AdminEvent)
  KEY(1, id, Text);
  KEY(2, name, Text);
  // A UtcTime, unlike the times of UserAccountExport, which are plain int64_t numbers. Number 3 is
  // left out in this record.
  KEY(4, createdAt, UtcTime);
  KEY(5, parameters, Map<Text, Value>);
};

// ---- Sessions

struct AdminLogInRequest : Request {
  // The alias also declares the answer's type. It lands in the namespace tessel and not inside
  // this struct, so the definition that follows completes the same type. The other requests here
  // rely on this too.
  DESCRIBED(AdminLogInRequest, Request)
  using Reply = struct AdminLogInResponse;
  KEY(1, utc, int64_t) = 0;
  KEY(2, hash, Text);  // signs the time

  // Only the time and the hash go into the request. The secret and the alphabet stay out of it, so
  // the side that calls Verify must have the same two.
  static AdminLogInRequest Create(const Text& secret, const Text& alphabet);
  static bool Verify(const AdminLogInRequest& request, const Text& secret, const Text& alphabet);
};
struct AdminLogInResponse : Response {
  DESCRIBED(AdminLogInResponse, Response)
};
struct AdminLogOutMessage : Message {
  DESCRIBED(AdminLogOutMessage, Message)
};
// Unlike the other requests here it names no Reply of its own. It has no field to say which
// process is meant, so the receiver has to know that by itself.
struct AdminCancelProcessRequest : Request {
  DESCRIBED(AdminCancelProcessRequest, Request)
};

// ---- Title data, segments and the catalogue

struct AdminGetTitleDataRequest : Request {
  DESCRIBED(AdminGetTitleDataRequest, Request)
  using Reply = struct AdminGetTitleDataResponse;
  KEY(1, keys, List<Text>);
  // False unless set, so the cache is used only when the sender asks for it.
  KEY(2, useCache, bool) = false;
};
struct AdminGetTitleDataResponse : Response {
  DESCRIBED(AdminGetTitleDataResponse, Response)
  KEY(1, data, Map<Text, Text>);
};

struct AdminSetTitleDataRequest : Request {
  DESCRIBED(AdminSetTitleDataRequest, Request)
  using Reply = struct AdminSetTitleDataResponse;
  KEY(1, data, Map<Text, Text>);
};
struct AdminSetTitleDataResponse : Response {
  // Three separate counts, so that the tool can tell new entries from changed and removed ones.
  // They start at 0, which is also what a request that changes nothing should report.
  DESCRIBED(AdminSetTitleDataResponse, Response)
  KEY(1, created, int) = 0;
  KEY(2, modified, int) = 0;
  KEY(3, deleted, int) = 0;
};

struct AdminGetUserSegmentsRequest : Request {
  DESCRIBED(AdminGetUserSegmentsRequest, Request)
  using Reply = struct AdminGetUserSegmentsResponse;
  KEY(1, keys, List<Text>);
  KEY(2, useCache, bool) = false;
};
struct AdminGetUserSegmentsResponse : Response {
  DESCRIBED(AdminGetUserSegmentsResponse, Response)
  KEY(1, data, Map<Text, Text>);
};

// Has the same form as the answer to AdminGetUserSegmentsRequest, so a map that was fetched can be
// edited and sent back without conversion.
struct AdminSetUserSegmentsRequest : Request {
  DESCRIBED(AdminSetUserSegmentsRequest, Request)
  using Reply = struct AdminSetUserSegmentsResponse;
  KEY(1, data, Map<Text, Text>);
};
struct AdminSetUserSegmentsResponse : Response {
  DESCRIBED(AdminSetUserSegmentsResponse, Response)
  KEY(1, created, int) = 0;
  KEY(2, modified, int) = 0;
  KEY(3, deleted, int) = 0;
};

// The names are listed again in ENUM_NAMES below: a status added here has to be added there too.
enum class ProcessStatus { Started, Canceled, Failed, Finished };
ENUM_NAMES(ProcessStatus, Started, Canceled, Failed, Finished)

struct AdminUpdateOfflineUserSegmentsProgressMessage : Message {
  DESCRIBED(AdminUpdateOfflineUserSegmentsProgressMessage, Message)
  KEY(1, scannedCount, int) = 0;
  KEY(2, totalCount, int) = 0;
  KEY(3, updatedCount, int) = 0;
  KEY(4, skippedCount, int) = 0;
  // A new message thus reads as a process that has just started, with all counts at 0. Whoever
  // reports the end must set the status.
  KEY(5, status, ProcessStatus) = ProcessStatus::Started;
};
struct AdminUpdateOfflineUserSegmentsRequest : Request {
  DESCRIBED(AdminUpdateOfflineUserSegmentsRequest, Request)
  using Reply = struct AdminUpdateOfflineUserSegmentsResponse;
  KEY(1, filter, Text);
  KEY(2, increment, int) = 0;
  KEY(3, wait, bool) = false;
  KEY(4, logUserEvents, bool) = false;
};
struct AdminUpdateOfflineUserSegmentsResponse : Response {
  // Carries the same type as the progress message, so one piece of code can show both.
  DESCRIBED(AdminUpdateOfflineUserSegmentsResponse, Response)
  KEY(1, progress, Shared<AdminUpdateOfflineUserSegmentsProgressMessage>);
};

struct AdminGetCatalogRequest : Request {
  DESCRIBED(AdminGetCatalogRequest, Request)
  using Reply = struct AdminGetCatalogResponse;
  KEY(1, ids, List<Text>);
  KEY(2, useCache, bool) = false;
};
struct AdminGetCatalogResponse : Response {
  DESCRIBED(AdminGetCatalogResponse, Response)
  KEY(1, catalog, List<Shared<CatalogItem>>);
};

struct AdminSetCatalogRequest : Request {
  DESCRIBED(AdminSetCatalogRequest, Request)
  using Reply = struct AdminSetCatalogResponse;
  // A map, whereas AdminGetCatalogResponse gives a list: items that were fetched need a key each
  // before they can be sent back.
  KEY(1, catalog, Map<Text, Shared<CatalogItem>>);
};
struct AdminSetCatalogResponse : Response {
  DESCRIBED(AdminSetCatalogResponse, Response)
  KEY(1, created, int) = 0;
  KEY(2, modified, int) = 0;
  KEY(3, deleted, int) = 0;
};

// ---- Accounts

struct AdminGetAccountsRequest : Request {
  DESCRIBED(AdminGetAccountsRequest, Request)
  using Reply = struct AdminGetAccountsResponse;
  // The collection and filter come back in AdminExportUsersRequest and AdminCountUsersRequest, so
  // one choice of accounts can be counted, listed and exported.
  KEY(1, collection, Text);
  KEY(2, filter, Text);
  KEY(3, sort, Text);
  // For pages of 50 the third has skip 100 and limit 50. Keep the sort the same from page to page,
  // or accounts may turn up twice or not at all.
  KEY(4, skip, int) = 0;
  KEY(5, limit, int) = 0;
};
struct AdminGetAccountsResponse : Response {
  DESCRIBED(AdminGetAccountsResponse, Response)
  KEY(1, userAccounts, List<Shared<UserAccountExport>>);
};

struct AdminSetAccountsRequest : Request {
  DESCRIBED(AdminSetAccountsRequest, Request)
  using Reply = struct AdminSetAccountsResponse;
  KEY(1, accounts, Map<Text, Shared<UserAccountExport>>);
};
struct AdminSetAccountsResponse : Response {
  DESCRIBED(AdminSetAccountsResponse, Response)
  KEY(1, created, int) = 0;
  KEY(2, modified, int) = 0;
  KEY(3, deleted, int) = 0;
};

struct AdminExportUsersRequest : Request {
  DESCRIBED(AdminExportUsersRequest, Request)
  using Reply = struct AdminExportUsersResponse;
  KEY(1, collection, Text);
  KEY(2, filter, Text);
  KEY(3, sort, Text);
  KEY(4, skip, int) = 0;
  KEY(5, limit, int) = 0;
  // Concerns the events of UserExport, and is off unless asked for. The numbers 6 and 7 are not
  // used here.
  KEY(8, exportEvents, bool) = false;
};
struct AdminExportUsersResponse : Response {
  DESCRIBED(AdminExportUsersResponse, Response)
  KEY(1, users, List<Shared<UserExport>>);
};

struct AdminCountUsersRequest : Request {
  DESCRIBED(AdminCountUsersRequest, Request)
  using Reply = struct AdminCountUsersResponse;
  KEY(1, collection, Text);
  KEY(2, filter, Text);
};
struct AdminCountUsersResponse : Response {
  DESCRIBED(AdminCountUsersResponse, Response)
  KEY(1, count, int64_t) = 0;
};

// ---- Data, inventories and events of users

struct AdminGetUserDataRequest : Request {
  DESCRIBED(AdminGetUserDataRequest, Request)
  using Reply = struct AdminGetUserDataResponse;
  KEY(1, userIds, List<Text>);
};
struct AdminGetUserDataResponse : Response {
  DESCRIBED(AdminGetUserDataResponse, Response)
  KEY(1, data, List<Shared<UserDataModel>>);
};

struct AdminSaveUserDataRequest : Request {
  DESCRIBED(AdminSaveUserDataRequest, Request)
  using Reply = struct AdminSaveUserDataResponse;
  // A plain list without user ids beside it, so what tells the users apart has to be in the models
  // themselves.
  KEY(1, data, List<Shared<UserDataModel>>);
};
struct AdminSaveUserDataResponse : Response {
  DESCRIBED(AdminSaveUserDataResponse, Response)
  KEY(1, saved, int) = 0;
};

struct AdminGetUserInventoryRequest : Request {
  DESCRIBED(AdminGetUserInventoryRequest, Request)
  using Reply = struct AdminGetUserInventoryResponse;
  KEY(1, userIds, List<Text>);
};
struct AdminGetUserInventoryResponse : Response {
  DESCRIBED(AdminGetUserInventoryResponse, Response)
  KEY(1, inventories, List<Shared<UserInventoryModel>>);
};

struct AdminSaveUserInventoryRequest : Request {
  DESCRIBED(AdminSaveUserInventoryRequest, Request)
  using Reply = struct AdminSaveUserInventoryResponse;
  KEY(1, inventories, List<Shared<UserInventoryModel>>);
};
struct AdminSaveUserInventoryResponse : Response {
  DESCRIBED(AdminSaveUserInventoryResponse, Response)
  KEY(1, saved, int) = 0;
};

struct AdminGetUserEventsRequest : Request {
  DESCRIBED(AdminGetUserEventsRequest, Request)
  using Reply = struct AdminGetUserEventsResponse;
  // There is no collection to choose, unlike in the requests for accounts.
  KEY(1, filter, Text);
  KEY(2, sort, Text);
  KEY(3, skip, int) = 0;
  KEY(4, limit, int) = 0;
};
struct AdminGetUserEventsResponse : Response {
  DESCRIBED(AdminGetUserEventsResponse, Response)
  KEY(1, userEvents, List<Shared<UserEvent>>);
};

struct AdminDeleteUserEventsRequest : Request {
  DESCRIBED(AdminDeleteUserEventsRequest, Request)
  using Reply = struct AdminDeleteUserEventsResponse;
  // Has no skip or limit, so the filter alone bounds what is deleted. AdminCountUserEventsRequest
  // takes the same kind of filter and can tell beforehand how many events it matches.
  KEY(1, filter, Text);
};
struct AdminDeleteUserEventsResponse : Response {
  DESCRIBED(AdminDeleteUserEventsResponse, Response)
  KEY(1, deletedCount, int64_t) = 0;
};

struct AdminCountUserEventsRequest : Request {
  DESCRIBED(AdminCountUserEventsRequest, Request)
  using Reply = struct AdminCountUserEventsResponse;
  KEY(1, filter, Text);
};
struct AdminCountUserEventsResponse : Response {
  DESCRIBED(AdminCountUserEventsResponse, Response)
  KEY(1, count, int64_t) = 0;
};

}  // namespace tessel
}  // namespace game
