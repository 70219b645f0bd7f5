#pragma once

#include "backend/client/TesselClient.h"

namespace game::tessel {

// What the whole game hears of failed requests.
struct CloudRequestEvents {
  static inline PerWorld<Event<ErrorResponse>> OnErrorResponse;

  static Callback<ErrorResponse> After(Callback<ErrorResponse> errorCallback) {
    if (!OnErrorResponse->HasListeners()) return errorCallback;
    return [errorCallback](const ErrorResponse& error) {
      errorCallback(error);
      OnErrorResponse->RaiseGuarded(error);
    };
  }
};

// One operation of the backend.
//   client.Accounts->UpdateDisplayName.Execute({.displayName = name}, {this, &NamePanel::OnNamed});
template <class TRequest>
class CloudRequest {
 public:
  using TResponse = typename TRequest::Reply;

  explicit CloudRequest(TesselClient& client) : CloudRequest(*client.Client->Queries, client.RequestTimeout) {}
  CloudRequest(NetworkQueries& queries, double requestTimeout) : m_Queries(queries), m_Timeout(requestTimeout) {}

  Event<TResponse> OnResponse;  // after the caller's own callback

  void Execute(Callback<TResponse> callback = {}) { Execute({}, std::move(callback)); }
  void Execute(TRequest request, Callback<TResponse> callback = {}, Callback<ErrorResponse> errorCallback = {}) {
    auto reply = [callback, listeners = OnResponse.Snapshot()](const TResponse& response) {
      callback(response);
      listeners(response);
    };
    m_Queries.Request(std::move(request), Callback<TResponse>(reply),
                      CloudRequestEvents::After(std::move(errorCallback)), m_Timeout);
  }

 private:
  NetworkQueries& m_Queries;
  const double m_Timeout;
};

}  // namespace game::tessel
