#pragma once

#include <unordered_set>

#include "backend/client/Module.h"
#include "backend/client/messaging/NetworkBase.h"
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
  bool Request(TRequest request, Callback<typename TRequest::Reply> callback, Callback<ErrorResponse> errorCallback,
               double timeOut) {
    return Ask<TRequest>(
        0, request, [callback](int, const auto& reply) { callback(reply); },
        [this, errorCallback](int, const ErrorResponse& error) {
          errorCallback ? errorCallback(error) : LogError(error);
        },
        timeOut);
  }
  template <class TRequest>
  bool Request(int conn, TRequest request, Callback<int, typename TRequest::Reply> callback,
               Callback<int, ErrorResponse> errorCallback, double timeOut) {
    return Ask<TRequest>(
        conn, request, callback,
        [this, errorCallback](int conn, const ErrorResponse& error) {
          errorCallback ? errorCallback(conn, error) : LogError(conn, error);
        },
        timeOut);
  }

  // For whoever listens to requests: the answer may be an ErrorResponse.
  template <std::derived_from<Response> TResponse, std::derived_from<tessel::Request> TRequest>
  bool Respond(int conn, TResponse response, const TRequest& request) {
    response.QueryId = request.QueryId;
    if (TypeIdProvider::HasCallback(request)) return Manager.Send(conn, response);
    Logger::DebugFormat("Request has no callback Request Type : {0}", TypeIdProvider::GetId<TRequest>());
    return false;
  }

  void TimeoutCheck();

 private:
  struct Query {
    int connection;
    const ClassInfo* reply;
    double deadline;
    std::function<void(int conn, const Response& response)> onReply;
    std::function<void(int conn, const ErrorResponse& error)> onError;
  };

  template <class TRequest, class OnReply>
  bool Ask(int conn, TRequest& request, OnReply onReply, std::function<void(int, const ErrorResponse&)> onError,
           double timeOut) {
    using Reply = typename TRequest::Reply;
    if (m_Replies.insert(&ClassOf<Reply>()).second)
      Manager.Messages.AddListener<Reply>(
          this, [this](int conn, const Reply& reply) { PublishResponse(conn, ClassOf<Reply>(), reply); });
    request.QueryId = TypeIdProvider::GetNextQueryId();
    Add(request.QueryId, ClassOf<TRequest>(),
        {conn, &ClassOf<Reply>(), Time::time() + timeOut,
         [onReply](int conn, const Response& reply) { onReply(conn, static_cast<const Reply&>(reply)); },
         std::move(onError)});
    return Manager.Send(conn, request);
  }

  void Add(uint16_t queryId, const ClassInfo& request, Query query);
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
