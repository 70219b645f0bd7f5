#include "backend/local/LocalBackend.h"

#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Frame.h"

namespace game::tessel {

LocalBackend::LocalBackend(uint16_t port) {
  server.KeepAlive->MaxMessageCountPerPeriod = 2'000;  // a menu tells a lot when it starts
  server.OnDisconnected.Add(this, [this](NetworkConnection* connection) { LogOut(connection->ConnectionId); });
  AnswerAccounts(*this);
  AnswerMatches(*this);
  AnswerHeroes(*this);
  AnswerShop(*this);
  AnswerProgress(*this);
  AnswerBoards(*this);
  AnswerTheRest(*this);
  server.Start(port);
  if (!Active()) return;
  m_Echo.Start(server.Port());
  rules.titleData.Set(GD::TitleDataKey::PING_SETTINGS,
                      ToJson(List<PingSetting>{{.region = "local", .endpoints = {Endpoint()}}}));
  // What games fetch that don't know where their backend is.
  Files::WriteText("backend/tessel.json", R"({"endpoints":[")" + Endpoint().Str() + R"("]})");
  Frame::OnReceive->Add(this, &LocalBackend::Update);
}

void LocalBackend::Update() {
  server.Update();
  m_Echo.Update();
  while (!m_Work.empty() && m_Work.front().due <= Time::time()) {
    Work work = std::move(m_Work.front());
    m_Work.pop_front();
    if (server.Connections.contains(work.connection)) Guard("a message to the backend", work.run);
  }
}

void LocalBackend::Later(int connection, std::function<void()> work) {
  m_Work.push_back({Time::time() + trouble.delay, connection, std::move(work)});
}

void LocalBackend::Listen(const ClassInfo& type, std::function<void(int, const AnyMessage&)> listener) {
  server.Messages.AddListener(type, this, [=, this](int connection, const AnyMessage& message) {
    Later(connection, [=] { listener(connection, message); });
  });
}

void LocalBackend::OnAnybody(const ClassInfo& type, std::function<AnyAnswer(int, const AnyMessage&)> answer) {
  m_Answered.insert(&type);
  Listen(type, [=, this](int connection, const AnyMessage& request) {
    ++m_Requests;
    AnyAnswer reply = IsHit(trouble.refused) ? AnyAnswer(ToResponse(ErrorCode::Locked, "Refused, as it was told."))
                                             : answer(connection, request);
    if (IsHit(trouble.lost)) return void(server.TransportDisconnect(connection));
    server.Queries->Respond(connection, {request.Class(), reply.Class()}, reply.As<Response>(), request.As<Request>());
  });
}

void LocalBackend::OnUser(const ClassInfo& type, std::function<AnyAnswer(LocalUser&, const AnyMessage&)> answer) {
  OnAnybody(type, [=, this](int connection, const AnyMessage& request) {
    LocalUser* user = UserOf(connection);
    if (!user) return AnyAnswer(ToResponse(ErrorCode::Unauthorized, "Nobody is logged in."));
    return Change(request.Class(), *user, [&] { return answer(*user, request); });
  });
}

AnyAnswer LocalBackend::Change(const ClassInfo& request, LocalUser& user, FunctionRef<AnyAnswer()> change) {
  AnyAnswer reply;
  bool isDone = Guard(request.name, [&] {
    LetTimePass(rules, user);
    reply = change();
    if (!reply.IsError()) users.Save(user);
  });
  if (isDone && !reply.IsError()) return reply;
  users.TakeBack(user);
  return isDone ? reply : AnyAnswer(ToResponse(ErrorCode::Unknown, "The backend failed."));
}

void LocalBackend::PushAny(const Text& userId, const AnyMessage& message) {
  for (auto& [connection, id] : m_Sessions)
    for (int i = 0; id == userId && i < trouble.pushes; ++i)
      Later(connection, [=, this, to = connection] { server.Send(to, message.Class(), message.As<Message>()); });
}

void LocalBackend::LogIn(int connection, const Text& userId) {
  LogOut(connection);
  Push(userId, MultipleSessionsDetectedMessage());
  m_Sessions.emplace(connection, userId);
}

void LocalBackend::LogOut(int connection) {
  if (LocalUser* user = UserOf(connection))
    Guard("a log-out", [&] {
      user->lastActiveUtc = Time::UtcNow();
      users.Save(*user);
    });
  m_Sessions.erase(connection);
}

LocalUser* LocalBackend::UserOf(int connection) {
  auto session = m_Sessions.find(connection);
  return session == m_Sessions.end() ? nullptr : users.Find(session->second);
}

bool LocalBackend::IsLoggedIn(const Text& userId) const {
  return std::ranges::any_of(m_Sessions, [&](const auto& session) { return session.second == userId; });
}

}  // namespace game::tessel
