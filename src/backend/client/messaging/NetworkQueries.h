#pragma once

#include <unordered_set>

#include "backend/client/Module.h"
#include "backend/client/messaging/NetworkBase.h"
#include "backend/client/messaging/ReplyCallback.h"
#include "backend/protocol/InternalMessages.h"

namespace game::tessel {

// Brings answers back to who asked, or an error when there is none in time.
//   client.Queries->Request(CancelTicketRequest{.ticketId = id}, {this, &Play::OnCanceled}, {this, &Play::OnError},
//   15);
class NetworkQueries : public Module<NetworkBase> {
 public:
  explicit NetworkQueries(NetworkBase& manager);

  // At most one of the callbacks runs, once, while its owner lives. An error that nobody takes is logged. False when
  // nothing was sent: that, too, ends as a time-out.
  template <class TRequest>
  bool Request(TRequest request, ReplyCallback<typename TRequest::Reply> callback,
               Callback<ErrorResponse> errorCallback, double timeOut) {
    return Ask(QueryClasses::Of<TRequest>(), request, callback, errorCallback, timeOut);
  }
  template <class TRequest>
  bool Request(int conn, TRequest request, Callback<int, typename TRequest::Reply> callback,
               Callback<int, ErrorResponse> errorCallback, double timeOut) {
    auto onReply = [callback](int conn, const Response& reply) {
      callback(conn, static_cast<const typename TRequest::Reply&>(reply));
    };
    return Ask(conn, QueryClasses::Of<TRequest>(), request, onReply, std::move(errorCallback), timeOut);
  }
  // The same for classes that only the run knows.
  bool Ask(QueryClasses classes, tessel::Request& request, const AnyReplyCallback& callback,
           const Callback<ErrorResponse>& errorCallback, double timeOut);

  // For whoever listens to requests: the answer may be an ErrorResponse.
  template <std::derived_from<Response> TResponse, std::derived_from<tessel::Request> TRequest>
  bool Respond(int conn, TResponse response, const TRequest& request) {
    return Respond(conn, {ClassOf<TRequest>(), ClassOf<TResponse>()}, response, request);
  }
  bool Respond(int conn, QueryClasses classes, Response& response, const tessel::Request& request);

  void TimeoutCheck();

 private:
  struct Query {
    int connection;
    const ClassInfo* reply;
    double deadline;
    Callback<int, Response> onReply;
    Callback<int, ErrorResponse> onError;
  };

  bool Ask(int conn, QueryClasses classes, tessel::Request& request, Callback<int, Response> callback,
           Callback<int, ErrorResponse> errorCallback, double timeOut);
  void ListenTo(const ClassInfo& reply);
  std::optional<Query> Take(int conn, uint16_t queryId);  // nobody answers for another connection
  void PublishResponse(int conn, const ClassInfo& type, const Response& response);
  void OnErrorResponse(int conn, const ErrorResponse& response);
  void LogError(const ErrorResponse& response) const;
  void LogError(int conn, const ErrorResponse& response) const;
  std::string_view RequestName(uint16_t queryId) const;

  std::map<uint16_t, Query> m_Queries;                        // that wait, by their id
  std::unordered_map<uint16_t, const ClassInfo*> m_Requests;  // also those that were answered too late
  std::unordered_set<const ClassInfo*> m_Replies;             // that are listened to
  double m_LastTimeoutCheck = 0;
};

}  // namespace game::tessel
