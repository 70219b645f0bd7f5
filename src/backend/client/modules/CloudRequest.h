#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/modules/Price.h"

namespace game::tessel {

class NetworkQueries;
class Payments;

// What the whole game hears of failed requests, unless the error callback of one hushes it: then he has told the player
// himself.
struct CloudRequestEvents {
  static inline PerWorld<Event<ErrorResponse>> OnErrorResponse;
  static inline PerWorld<bool> IsHushed;

  static Callback<ErrorResponse> After(Callback<ErrorResponse> errorCallback);
};

// The part of a CloudRequest that is the same for all.
class CloudRequestBase {
 protected:
  using Snapshot = AnyReplyCallback (*)(const CloudRequestBase& self);  // of those who listen to its replies

  CloudRequestBase(TesselClient& client, double requestTimeout, Snapshot listeners, QueryClasses classes);
  CloudRequestBase(NetworkQueries& queries, double requestTimeout, Snapshot listeners);

  void Ask(QueryClasses classes, Request& request, const AnyReplyCallback& callback,
           const Callback<ErrorResponse>& errorCallback, const HeldPrice& price, bool isOwed = false);

 private:
  NetworkQueries& m_Queries;
  Payments* m_Payments = nullptr;  // for what pays out or takes a price
  const double m_Timeout;
  const Snapshot m_Listeners;  // a pointer, so that only the file that makes the modules compiles it
};

// One operation of the backend.
//   client.Accounts->UpdateDisplayName.Execute({.displayName = name}, {this, &NamePanel::OnNamed});
template <class TRequest>
class CloudRequest : CloudRequestBase {
 public:
  using TResponse = typename TRequest::Reply;

  explicit CloudRequest(TesselClient& client) : CloudRequest(client, client.RequestTimeout) {}
  CloudRequest(TesselClient& client, double requestTimeout)
      : CloudRequestBase(client, requestTimeout, &Listeners, QueryClasses::Of<TRequest>()) {}
  CloudRequest(NetworkQueries& queries, double requestTimeout)
      : CloudRequestBase(queries, requestTimeout, &Listeners) {}

  Event<TResponse> OnResponse;  // after the caller's own callback

  // The price, if it has one, stays out of the player's sight until the answer.
  void Execute(const ReplyCallback<TResponse>& callback = {}) { Execute({}, callback); }
  void Execute(TRequest request, const ReplyCallback<TResponse>& callback = {},
               const Callback<ErrorResponse>& errorCallback = {}, const HeldPrice& price = {}) {
    Ask(QueryClasses::Of<TRequest>(), request, callback, errorCallback, price);
  }
  // For what the player has earned: it also gets through refusals that pass, and waits on the device for his account.
  // After a restart nobody hears the answer, but it is paid.
  void Insist(TRequest request, const ReplyCallback<TResponse>& callback = {},
              const Callback<ErrorResponse>& errorCallback = {}, const HeldPrice& price = {}) {
    Ask(QueryClasses::Of<TRequest>(), request, callback, errorCallback, price, true);
  }

 private:
  static AnyReplyCallback Listeners(const CloudRequestBase& self) {
    return ReplyCallback<TResponse>(static_cast<const CloudRequest&>(self).OnResponse.Snapshot());
  }
};

}  // namespace game::tessel
