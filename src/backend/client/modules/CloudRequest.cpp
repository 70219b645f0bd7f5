/*
 * Sends a backend operation through Payments if it was made with a client and its request class
 * has a receipt member, and straight to the queries otherwise. The caller's callback hears a reply
 * before the listeners do, and the error callback is first wrapped by CloudRequestEvents::After.
 */
#include "backend/client/modules/CloudRequest.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/modules/Payments.h"

namespace game::tessel {

Callback<ErrorResponse> CloudRequestEvents::After(Callback<ErrorResponse> errorCallback) {
  if (!OnErrorResponse->HasListeners()) return errorCallback;
  // The callback may set IsHushed to keep the error from the whole game. It is cleared before and
  // after, so that one hush doesn't silence the next error.
  return [errorCallback](const ErrorResponse& error) {
    *IsHushed = false;
    errorCallback(error);
    if (!std::exchange(*IsHushed, false)) OnErrorResponse->RaiseGuarded(error);
  };
}

CloudRequestBase::CloudRequestBase(TesselClient& client, double requestTimeout, Snapshot listeners,
                                   QueryClasses classes)
    : m_Queries(*client.Client->Queries), m_Timeout(requestTimeout), m_Listeners(listeners) {
  if (!classes.request.FindMember("receipt")) return;
  m_Payments = client.Payments.get();
  // Payments::Load restores kept requests only of classes that were made known here.
  m_Payments->Know(classes);
}

CloudRequestBase::CloudRequestBase(NetworkQueries& queries, double requestTimeout, Snapshot listeners)
    : m_Queries(queries), m_Timeout(requestTimeout), m_Listeners(listeners) {}

void CloudRequestBase::Ask(QueryClasses classes, Request& request, const AnyReplyCallback& callback,
                           const Callback<ErrorResponse>& errorCallback, const HeldPrice& price, bool isOwed) {
  Callback<ErrorResponse> onError = CloudRequestEvents::After(errorCallback);
  if (m_Payments)
    return m_Payments->Ask(classes, request, {callback, m_Listeners(*this), onError}, m_Timeout, isOwed, price);
  // The listeners are taken now, so one added while the request is under way doesn't hear its
  // reply.
  ReplyCallback<Response> onReply = [callback, listeners = m_Listeners(*this)](const Response& reply) {
    callback(reply);
    listeners(reply);
  };
  m_Queries.Ask(classes, request, onReply, onError, m_Timeout);
}

}  // namespace game::tessel
