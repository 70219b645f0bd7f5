#include "backend/client/modules/CloudRequest.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"

namespace game::tessel {

Callback<ErrorResponse> CloudRequestEvents::After(Callback<ErrorResponse> errorCallback) {
  if (!OnErrorResponse->HasListeners()) return errorCallback;
  return [errorCallback](const ErrorResponse& error) {
    errorCallback(error);
    OnErrorResponse->RaiseGuarded(error);
  };
}

CloudRequestBase::CloudRequestBase(TesselClient& client, double requestTimeout, Snapshot listeners)
    : CloudRequestBase(*client.Client->Queries, requestTimeout, listeners) {}

CloudRequestBase::CloudRequestBase(NetworkQueries& queries, double requestTimeout, Snapshot listeners)
    : m_Queries(queries), m_Timeout(requestTimeout), m_Listeners(listeners) {}

void CloudRequestBase::Ask(QueryClasses classes, Request& request, const AnyReplyCallback& callback,
                           const Callback<ErrorResponse>& errorCallback) {
  ReplyCallback<Response> onReply = [callback, listeners = m_Listeners(*this)](const Response& reply) {
    callback(reply);
    listeners(reply);
  };
  m_Queries.Ask(classes, request, onReply, CloudRequestEvents::After(errorCallback), m_Timeout);
}

}  // namespace game::tessel
