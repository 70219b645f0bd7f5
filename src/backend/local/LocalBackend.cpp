/*
 * Runs the game's backend inside this program, driven by Update once a frame. A request passes
 * from Listen through Run and Serve to Respond, which calls the registered handler within
 * Transact, so that a refusal or a failure undoes what the handler did. OnUser builds on OnSession
 * and that on OnAnybody, each adding its own checks before the handler. What is pushed to players
 * meanwhile is held by the sessions until Run releases it, and a failed transaction takes its own
 * pushes back.
 */
#include "backend/local/LocalBackend.h"

#include <chrono>

#include "backend/local/boards/Rankings.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/local/social/VoiceGuests.h"
#include "engine/web/LocalNetwork.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Frame.h"

namespace game::tessel {
namespace {

using Real = std::chrono::steady_clock;
constexpr std::chrono::milliseconds kLongestReading{8};  // of a frame's 20
constexpr size_t kMuchUnsent = 64 * 1'024;

// The id is written last, so handlers needn't care for it, and a reply taken from the receipts
// gets the id of the request being answered now.
Bytes EntryOf(const AnyAnswer& answer, const AnyMessage& request) {
  answer.As<Response>().QueryId = request.As<Request>().QueryId;
  return MessageSerializer::SerializeWithIdPrefix(answer.Class(), answer.As<Message>());
}

Bytes EntryOf(ErrorResponse error, const AnyMessage& request) { return EntryOf(AnyAnswer(std::move(error)), request); }

}  // namespace

LocalBackend::LocalBackend(LocalBackendSettings wanted)
    : settings(wanted),
      sessions([this](int connection, const Bytes& entry) {
        // As often as the trouble setting says: 0 loses the push, 1 is the plain case, 2 doubles
        // it.
        for (int i = 0; i < trouble.pushes; ++i) Send(connection, entry);
      }),
      rankings(std::make_unique<Rankings>(store, !settings.isShared)),
      groups(std::make_unique<LocalGroups>(*this)),
      tickets(std::make_unique<LocalTickets>(*this)),
      matches(std::make_unique<LocalMatches>(*this)),
      voices(std::make_unique<VoiceGuests>(*this)) {
  // Connections for which the doorman names no stranger stay with the server's ordinary updates.
  // The others are set aside and wait for their turn.
  server.OnConnected.Add(this, [this](NetworkConnection* begun) {
    const Text stranger = doorman.StrangerAt(begun->ConnectionId);
    if (stranger.IsEmpty()) return;
    server.SetAside(begun->ConnectionId);
    m_Turns.Enter(stranger, begun->ConnectionId);
  });
  sessions.OnLines.Add(this, [this](const Text& userId) {
    for (int connection : sessions.ConnectionsOf(userId)) server.KeepPlace(connection);
  });
  server.OnDisconnected.Add(this, [this](NetworkConnection* ended) { Leave(ended->ConnectionId); });
  // All areas register before Open starts the server, so no request arrives ahead of its handler.
  for (auto answer : {AnswerAccounts,       AnswerCloudSaves, AnswerUserEvents,  AnswerFriends,
                      AnswerDirectMessages, AnswerFeeds,      AnswerInvitations, AnswerGroups,
                      AnswerRooms,          AnswerRoomSeats,  AnswerTickets,     AnswerMatchServers,
                      AnswerMatchRewards,   AnswerHeroes,     AnswerShop,        AnswerChests,
                      AnswerWheel,          AnswerPass,       AnswerProgress,    AnswerBoards,
                      AnswerTheRest,        KeepBans})
    answer(*this);
  Open();
}

LocalBackend::~LocalBackend() = default;

void LocalBackend::Open() {
  // Pings and voices come to the same port by UDP, where another program may have one that is free for TCP.
  constexpr int kMostTries = 10;
  // Port 0 lets the system choose, so starting again may bring another port whose UDP side is
  // free. A fixed port would be the same each time, so one try is enough. After ten tries the last
  // port is kept.
  for (int tries = 0; tries < kMostTries; ++tries) {
    server.Stop();
    server.Start(settings.port, settings.isShared ? net::Reach::Network : net::Reach::Loopback);
    if (settings.port != 0 || !Active() || LocalNetwork::IsUdpPortFree(server.Port())) break;
  }
  // Without a listening server nothing else begins, not even Update.
  if (!Active()) return;
  voices->Open();
  rules.AddPingsTo(Endpoint());
  // What games fetch that don't know where their backend is.
  Files::WriteText("backend/tessel.json", R"({"endpoints":[)" + ToJson(Endpoint()).Str() + "]}");
  Frame::OnReceive->Add(this, &LocalBackend::Update);
}

void LocalBackend::Update() {
  Guard("the backend's round", [&] { OnUpdate.Raise(); });
  sessions.Update();
  server.Update();
  // One stranger can send more in a frame than one update takes, and the others would wait behind it.
  for (auto end = Real::now() + kLongestReading; server.UpdateFurther() && Real::now() < end;) {}
  m_Turns.Update();
  voices->Update();
  // Only the front is looked at, so later work waits behind it even when its own time has come,
  // and the order of arrival holds.
  for (; !m_Delayed.empty() && m_Delayed.front().due <= Time::time(); m_Delayed.pop_front()) Run(m_Delayed.front());
  sessions.Release();
}

// ---- From a message to its answer

void LocalBackend::Listen(const ClassInfo& type, std::function<void(int, const AnyMessage&)> listener) {
  // The work holds its own listener and message, as it may run long after this call. Even without
  // a delay it queues while others wait there, or it would overtake them.
  server.Messages.AddListener(type, this, [=, this](int connection, const AnyMessage& message) {
    Work work{Time::time() + trouble.delay, connection, [=] { listener(connection, message); }};
    if (trouble.delay <= 0 && m_Delayed.empty()) return Run(work);
    m_Delayed.push_back(std::move(work));
  });
}

bool LocalBackend::DoNext(int stranger) {
  // Above 64 KiB of unsent answers nothing more is read from him in this turn, so what waits for
  // him stops growing.
  if (server.Unsent(stranger) <= kMuchUnsent) return server.ReceiveNext(stranger);
  // The next answer would only wait behind these. He takes them, or his line would have ended.
  double& lastSign = server.GetConnection(stranger).LastInboundTimestamp;  // later than now while he pauses
  // While nothing is read from him he would seem silent, so the sign is moved up to now; max keeps
  // one that lies later still.
  lastSign = std::max(lastSign, Time::time());
  return false;
}

void LocalBackend::Leave(int connection) {
  // The doorman has to be asked before he forgets the connection below, or its place in the turns
  // would remain.
  if (const Text stranger = doorman.StrangerAt(connection); !stranger.IsEmpty()) m_Turns.Leave(stranger, connection);
  sessions.End(connection);
  doorman.Forget(connection);
}

void LocalBackend::Run(const Work& work) {
  // Checked here and not on arrival, since the message may have waited in m_Delayed while its
  // connection ended.
  if (!doorman.IsHeard(work.connection)) return;
  sessions.Release();  // what happened before comes before the answer
  Guard("a message to the backend", work.run);
  sessions.Release();
}

void LocalBackend::OnAnybody(const ClassInfo& type, std::function<AnyAnswer(int, const AnyMessage&)> answer) {
  // Must come before the handler is stored. Registering a type again then replaces its handler
  // without a second listener, which would serve each request twice.
  if (!IsAnswered(type))
    Listen(type, [this](int connection, const AnyMessage& request) { Serve(connection, request); });
  m_Answers[&type] = std::move(answer);
}

void LocalBackend::OnSession(const ClassInfo& type, std::function<AnyAnswer(LocalSession&, const AnyMessage&)> answer) {
  OnAnybody(type, [=, this](int connection, const AnyMessage& request) {
    LocalSession* session = sessions.Find(connection);
    if (!session) return AnyAnswer(ToResponse(ErrorCode::Unauthorized, "Nobody is logged in."));
    if (bans.Refuses(session->userId, request.Class()))
      return AnyAnswer(ToResponse(ErrorCode::Locked, "The player is banned."));  // what he has won waits for him
    return answer(*session, request);
  });
}

void LocalBackend::OnUser(const ClassInfo& type, std::function<AnyAnswer(LocalUser&, const AnyMessage&)> answer) {
  OnSession(type, [=, this](LocalSession& session, const AnyMessage& request) {
    // A request that has its receipt gets the same answer without running the handler, so a
    // purchase sent again after a lost answer isn't paid twice.
    if (std::optional<AnyAnswer> given = receipts.Find(session.userId, request)) return *given;
    LocalUser& user = *users.Find(session.userId);
    LetTimePass(rules, user);
    AnyAnswer reply = answer(user, request);
    // After the handler, since it may have added to the inventory, and before the receipt and the
    // reply.
    Belongings::Number(*user.inventory, user.lastInstanceId);
    receipts.Keep(session, request, reply);
    return reply;
  });
}

void LocalBackend::Serve(int connection, const AnyMessage& request) {
  ++m_Requests;
  Bytes entry = !doorman.Admit(connection) ? EntryOf(TooFast(), request)
                : IsHit(trouble.refused)   ? EntryOf(ToResponse(ErrorCode::Locked, "Refused, as it was told."), request)
                                           : Respond(connection, request);
  // Comes after Respond: the work is done and stored, but the game never hears of it, which is the
  // case the receipts are for.
  if (IsHit(trouble.lost)) return doorman.End(connection);
  if (TypeIdProvider::HasCallback(request.As<Request>())) Send(connection, entry);
  // Charged even if the game awaits no answer and none was sent.
  doorman.ChargeBytes(connection, size_t(entry.Count()));
}

Bytes LocalBackend::Respond(int connection, const AnyMessage& request) {
  Bytes entry;
  bool isRefused = false;
  bool isDone = Transact(request.Class().name, [&] {
    AnyAnswer answer = m_Answers.at(&request.Class())(connection, request);
    entry = EntryOf(answer, request);
    // An answer above the frame's limit counts as a refusal, so its changes are undone too. This
    // is settled before the entry is replaced by the short error.
    isRefused = answer.IsError() || entry.Count() > limits::kAnswerFrame;
    if (entry.Count() > limits::kAnswerFrame) entry = EntryOf(TooLarge(), request);
    return !isRefused;
  });
  // Neither flag is set when the handler threw or the commit failed. In the second case a good
  // entry is there already, but it must not go out, as its changes were rolled back.
  if (isDone || isRefused) return entry;
  return EntryOf(ToResponse(ErrorCode::Unknown, "The backend failed."), request);
}

void LocalBackend::Send(int connection, const Bytes& entry) {
  server.TransportSend(connection, {entry.begin(), entry.end()});
}

// For steps that must not happen if the changes don't last: within a transaction they wait for the
// commit and are dropped without it.
void LocalBackend::AfterCommit(std::function<void()> work) {
  if (!m_IsInTransaction) return work();
  m_AfterCommit.push_back(std::move(work));
}

// A fault of the device comes with each request until the host has mended it.
void LocalBackend::TellHost(const DeviceFault& fault) {
  constexpr Allowance::Rate kLines{1, 1};
  if (!m_Lines.Take(kLines)) return;
  const std::string folder = Files::DataFolder().string();
  if (fault.trouble == DeviceTrouble::NoRoom)
    Log::Error("The disk of " + folder + " is full, and nothing is stored any more. Make room: then all goes on.");
  else
    Log::Error(Format("The store in {0} fails: {1}.", folder, fault.what()));
}

bool LocalBackend::Transact(std::string_view what, FunctionRef<bool()> work) {
  // Marks where this work's pushes begin. With 3 held before and 2 added, a failure goes back to
  // 3.
  size_t held = sessions.Held();
  bool isCommitted = false;
  m_IsInTransaction = true;
  Guard(what, [&] {
    try {
      store.Begin();
      if (!work()) return;
      users.SaveChanged();
      groups->SaveChanged();
      store.Commit();
      isCommitted = true;
    } catch (const DeviceFault& fault) {
      // A backend that isn't shared ends with the fault, as does one that has lost its folder. A
      // shared one tells its host and goes on, with only this work undone. A fault of the kind
      // None is passed on to Guard in both cases.
      bool endsAll = !settings.isShared || fault.trouble == DeviceTrouble::NoFolder;
      if (endsAll && fault.trouble != DeviceTrouble::None) Breakdown::End(fault);
      if (endsAll || fault.trouble == DeviceTrouble::None) throw;
      TellHost(fault);
    }
  });
  // Cleared before the steps below run, so that an AfterCommit called by one of them works at once
  // instead of waiting for the next transaction.
  m_IsInTransaction = false;
  users.Settle(isCommitted);
  rankings->Settle(isCommitted);
  groups->Settle(isCommitted);
  voices->TellGroups();
  auto afterwards = std::exchange(m_AfterCommit, {});
  if (isCommitted) {
    // Guarded one by one, so that a failing step doesn't keep the others from running; the commit
    // stands in any case.
    for (const auto& step : afterwards) Guard(what, step);
  } else {
    store.RollBack();
    sessions.TakeBackTo(held);
  }
  return isCommitted;
}

}  // namespace game::tessel
