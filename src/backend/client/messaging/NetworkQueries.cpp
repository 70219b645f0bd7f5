/*
 * Matches replies to requests by the QueryId that Ask gives to each request. Ask stores a Query
 * with its callbacks and deadline, then sends; later PublishResponse, OnErrorResponse or
 * TimeoutCheck takes the entry out before it calls back. TimeoutCheck has to be called regularly,
 * or unanswered queries stay. The class of a request is kept in m_Requests beyond a time-out, so
 * that a late reply can still be named in the log.
 */
#include "backend/client/messaging/NetworkQueries.h"

namespace game::tessel {

NetworkQueries::NetworkQueries(NetworkBase& manager) : Module(manager) {
  manager.Messages.AddListener<ErrorResponse>(this, &NetworkQueries::OnErrorResponse);
}

bool NetworkQueries::Ask(QueryClasses classes, tessel::Request& request, const AnyReplyCallback& callback,
                         const Callback<ErrorResponse>& errorCallback, double timeOut) {
  auto onError = [this, errorCallback](int, const ErrorResponse& error) {
    errorCallback ? errorCallback(error) : LogError(error);
  };
  auto onReply = [callback](int, const Response& reply) { callback(reply); };
  return Ask(0, classes, request, onReply, onError, timeOut);
}

bool NetworkQueries::Ask(int conn, QueryClasses classes, tessel::Request& request, Callback<int, Response> callback,
                         Callback<int, ErrorResponse> errorCallback, double timeOut) {
  if (!errorCallback) errorCallback = [this](int conn, const ErrorResponse& error) { LogError(conn, error); };
  ListenTo(classes.reply);
  request.QueryId = TypeIdProvider::GetNextQueryId();
  m_Requests[request.QueryId] = &classes.request;
  Query query{conn, &classes.reply, Time::time() + timeOut, std::move(callback), std::move(errorCallback)};
  if (!m_Queries.emplace(request.QueryId, std::move(query)).second)
    Logger::Error("Can't add query, QueryId already exists");
  // The query is stored by now, so it stays when Send returns false, and TimeoutCheck ends it with
  // RequestTimeout.
  return Manager.Send(conn, classes.request, request);
}

void NetworkQueries::ListenTo(const ClassInfo& reply) {
  // One listener for a reply class serves all queries that expect it. A second one would publish
  // the same reply again, find its query gone and log an error.
  if (!m_Replies.insert(&reply).second) return;
  Manager.Messages.AddListener(reply, this, [this](int conn, const AnyMessage& message) {
    PublishResponse(conn, message.Class(), message.As<Response>());
  });
}

bool NetworkQueries::Respond(int conn, QueryClasses classes, Response& response, const tessel::Request& request) {
  // The asker finds its query by this id, so it replaces whatever the response held.
  response.QueryId = request.QueryId;
  if (TypeIdProvider::HasCallback(request)) return Manager.Send(conn, classes.reply, response);
  Logger::DebugFormat("Request has no callback Request Type : {0}", TypeIdProvider::GetId(classes.request));
  return false;
}

std::optional<NetworkQueries::Query> NetworkQueries::Take(int conn, uint16_t queryId) {
  auto found = m_Queries.find(queryId);
  // A known id from the wrong connection leaves the query waiting for the one that was asked.
  if (found == m_Queries.end() || found->second.connection != conn) return {};
  // It leaves the map before a callback runs, so a second answer finds nothing and the callback
  // may ask anew.
  return std::move(m_Queries.extract(found).mapped());
}

void NetworkQueries::PublishResponse(int conn, const ClassInfo& type, const Response& response) {
  // Has to come before the erase, which removes the entry that RequestName looks up. The view
  // points to the name in the class, not into the map.
  std::string_view request = RequestName(response.QueryId);
  m_Requests.erase(response.QueryId);
  std::optional<Query> query = Take(conn, response.QueryId);
  // onReply casts to the expected class without a check of its own, so the class is compared here.
  // A reply of another class still uses up the query, but is only logged.
  if (query && query->reply == &type) return query->onReply(conn, response);
  if (query) return Logger::ErrorFormat("{0} was answered with {1}", request, type.name);
  uint16_t typeId = TypeIdProvider::GetId(type);
  Logger::ErrorFormat("Query response has no listener messageId : {0} queryId : {1}, request : {2}", typeId,
                      response.QueryId, request);
  if (Logger::PushDebug) TypeIdProvider::LogTypeInfo(typeId);
}

void NetworkQueries::OnErrorResponse(int conn, const ErrorResponse& response) {
  if (response.QueryId == 0) {
    Manager.Messages.Complain(conn, "QueryId is not defined");
    return LogError(conn, response);
  }
  if (std::optional<Query> query = Take(conn, response.QueryId)) {
    query->onError(conn, response);
    // Erased after onError, because the LogError it may lead to looks up the name of the request.
    m_Requests.erase(response.QueryId);
  }
}

// Goes through the queries only when more than a second has passed since the last time. One asked
// at 100 s with a time-out of 15 s therefore ends at the first check after 115 s, not exactly
// then.
void NetworkQueries::TimeoutCheck() {
  if (Time::ElapsedSince(m_LastTimeoutCheck) <= 1) return;
  m_LastTimeoutCheck = Time::time();
  std::vector<Query> late;
  for (auto query = m_Queries.begin(); query != m_Queries.end();) {
    if (m_LastTimeoutCheck <= query->second.deadline) {
      ++query;
      continue;
    }
    late.push_back(std::move(query->second));
    query = m_Queries.erase(query);
  }
  // Called after the loop, as a callback may ask again and so change m_Queries.
  for (const Query& query : late)
    Guard("a query without answer", [&] { query.onError(0, ToResponse(InternalErrorCode::RequestTimeout)); });
}

std::string_view NetworkQueries::RequestName(uint16_t queryId) const {
  auto found = m_Requests.find(queryId);
  if (found == m_Requests.end()) return "";
  std::string_view name = found->second->name;
  // "a.b.PlayRequest" gives "PlayRequest". Without a dot, npos + 1 wraps to 0 and the whole name
  // stays.
  return name.substr(name.rfind('.') + 1);
}

void NetworkQueries::LogError(const ErrorResponse& response) const {
  constexpr int kBackend = 0;
  Manager.Messages.Complain(
      kBackend, Format("{0} QueryError QueryId ({1}) {2}", RequestName(response.QueryId), response.QueryId, response));
}

void NetworkQueries::LogError(int conn, const ErrorResponse& response) const {
  Manager.Messages.Complain(
      conn, Format("QueryError for connection ({0}) QueryId ({1}) {2}", conn, response.QueryId, response));
  if (m_Requests.contains(response.QueryId)) Logger::Error("Request: " + Text(RequestName(response.QueryId)));
}

}  // namespace game::tessel
