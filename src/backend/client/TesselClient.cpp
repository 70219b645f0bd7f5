/*
 * Builds a player's session around one network client and drives it frame by frame. The
 * constructor makes every part with a reference back to this object, and typed requests pass from
 * the header's template through `Ask` to the connection's queries. A failed request whose error
 * callback came from `AgainIfInVain` waits in `m_Retries` until `Update` runs it again, or until
 * the log-out empties the list.
 */
#include "backend/client/TesselClient.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudSave.h"
#include "backend/client/modules/Leaderboards.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/Payments.h"
#include "backend/client/modules/ShortenString.h"
#include "backend/client/modules/UserAccounts.h"
#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserEvents.h"
#include "backend/client/modules/UserFeeds.h"
#include "backend/client/modules/UserFriends.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/client/modules/UserRooms.h"
#include "backend/client/modules/UserSessions.h"
#include "foundation/time/Logger.h"
#include "foundation/time/Time.h"

namespace game::tessel {

// Members are initialised in the order in which the header declares them, so `Client` is there
// before any part, and each part finds the earlier ones made.
TesselClient::TesselClient(std::unique_ptr<NetworkClient> client)
    : Client(std::move(client)),
      Auth(std::make_unique<Authentication>(*this)),
      Payments(std::make_unique<tessel::Payments>(*this)),
      Sessions(std::make_unique<UserSessions>(*this)),
      Accounts(std::make_unique<UserAccounts>(*this)),
      Data(std::make_unique<UserData>(*this)),
      Inventory(std::make_unique<UserInventory>(*this)),
      Events(std::make_unique<UserEvents>(*this)),
      Friends(std::make_unique<UserFriends>(*this)),
      Feed(std::make_unique<UserFeeds>(*this)),
      CloudSave(std::make_unique<tessel::CloudSave>(*this)),
      DirectMessages(std::make_unique<UserDirectMessages>(*this)),
      Groups(std::make_unique<UserGroups>(*this)),
      Rooms(std::make_unique<UserRooms>(*this)),
      Matchmaker(std::make_unique<tessel::Matchmaker>(*this)),
      ShortenString(std::make_unique<tessel::ShortenString>(*this)),
      Leaderboards(std::make_unique<tessel::Leaderboards>(*this)) {
  // Without this, a request that failed shortly before the log-out would still go out after it.
  Auth->OnLoggedOut.Add(this, [this] { m_Retries.clear(); });
}

// Defined here because the header only declares the parts' classes, and destroying them needs the
// full ones.
TesselClient::~TesselClient() = default;

void TesselClient::Start(const Text& endpoint) { Client->Connect(endpoint); }

void TesselClient::Start(const Text& ip, uint16_t port) { Client->Connect(ip, port); }

void TesselClient::Update() {
  Client->Update();
  Payments->Update();
  // Moves what is still waiting to the front, so `due` is the tail. At time 10, entries for 12, 9
  // and 15 leave only the 9 in it. The order among the entries isn't kept.
  const auto due = std::ranges::partition(m_Retries, [](const Retry& retry) { return Time::time() < retry.time; });
  // Copied out and erased before any of them runs: a request may fail at once and add to
  // `m_Retries`, or a log-out may clear it, either of which would break a loop over the list
  // itself.
  const std::vector<Retry> now(due.begin(), due.end());
  m_Retries.erase(due.begin(), due.end());
  for (const Retry& retry : now) retry.request();
}

// Each entry runs once, so `request` must itself ask with a callback from here if it is to go on
// trying. Any error that isn't a lost or put-off answer is logged and ends the attempts.
Callback<ErrorResponse> TesselClient::AgainIfInVain(const Callback<>& request) {
  constexpr double kPause = 5;  // s
  return {this, [=, this](const ErrorResponse& error) {
            if (!IsLostOrRefusedForNow(error)) return Logger::Error(error.ToText());
            // A failure at 100 s is due again at 105 s, in the first `Update` from then on. After
            // a log-out it is dropped.
            if (Auth->IsLoggedIn()) m_Retries.push_back({Time::time() + kPause, request});
          }};
}

bool TesselClient::Ask(QueryClasses classes, tessel::Request& request, const AnyReplyCallback& callback,
                       const Callback<ErrorResponse>& errorCallback) {
  return Client->Queries->Ask(classes, request, callback, errorCallback, RequestTimeout);
}

}  // namespace game::tessel
