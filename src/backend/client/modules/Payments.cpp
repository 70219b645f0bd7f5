#include "backend/client/modules/Payments.h"

#include <random>

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/client/modules/AdViews.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserData.h"
#include "backend/protocol/Receipt.h"
#include "engine/base/Json.h"
#include "engine/base/MessagePack.h"
#include "foundation/prefs/PersistentObject.h"
#include "foundation/prefs/PlayerPrefsExtension.h"

namespace game::tessel {

struct Payments::Payment {
  QueryClasses classes;
  AnyMessage request;
  Text userId;
  bool isOwed;        // asked again after refusals that pass
  Text purpose = {};  // of the advertisements that pay for it
  int views = 0;

  Listeners listeners = {};
  HeldPrice price = {};
  double timeOut = 15, deadline = 0;  // the latter for a log-in that lets it be sent
  double retryTime = kNever;          // after a refusal
  int attempt = 0;
  bool wasSent = false;
  std::optional<AnyMessage> reply = {};

  bool IsKept() const { return isOwed || views > 0; }  // on the device
};

// As the device keeps it. At first only matches' rewards were kept, without a kind.
struct OwedRequest {
  DESCRIBED(OwedRequest)
  FIELD(playerId, Text);
  FIELD(kind, Text) = "Tessel.Shared.Queries.GrantMatchRewardRequest";
  FIELD(request, Value);
  FIELD(purpose, Text);  // of the advertisements that pay for it
  FIELD(views, int) = 0;
};
REGISTER(OwedRequest);

namespace {

constexpr double kPause = 5, kPauseOfFetch = 1;  // s
constexpr double kPatience = 4;                  // while the line holds, an answer is only late
constexpr int kMostAtOnce = 20;                  // whose answers a backend keeps

const PersistentObject<List<OwedRequest>> kOwed{"owed_rewards", List<OwedRequest>::Empty()};

// Whatever the world's seed: no two may be alike.
Text NewReceipt() {
  std::random_device source;
  return Format("{0}-{1}-{2}-{3}", source(), source(), source(), source());
}

AnyMessage CopyOf(const ClassInfo& type, const Message& message) {
  std::vector<uint8_t> body;
  Pack(body, type, &message);
  return {type, body};
}

Value TreeOf(const AnyMessage& message) {
  std::string json;
  for (const Member& member : message.Class().members) {
    json += json.empty() ? '{' : ',';
    WriteJsonText(member.name, json);
    json += ':';
    WriteJson(*member.type, member.In(&message.As<Message>()), json);
  }
  return ParseJson(json + '}');
}

}  // namespace

Payments::Payments(TesselClient& manager) : Module(manager) {
  manager.Auth->OnLoggedIn.Add(this, &Payments::OnLoggedIn);
  PlayerPrefsExtension::OnAfterDeletePrefs->Add(this, &Payments::Store);  // another account's, but not lost
}
Payments::~Payments() = default;

void Payments::Know(QueryClasses classes) { m_Known.push_back(classes); }

bool Payments::IsOwn(const Payment& payment) const { return payment.userId == Manager.Auth->UserId(); }

bool Payments::AreUnderWay() const {
  return std::ranges::any_of(m_Payments, [this](const Handle& payment) { return IsOwn(*payment); });
}

// Those that may have been done are settled first, or the backend would have forgotten some when they are asked again.
bool Payments::IsItsTurn(const Payment& payment) const {
  auto mayBeDone = [this](const Handle& other) { return other->wasSent && IsOwn(*other); };
  return payment.wasSent || std::ranges::count_if(m_Payments, mayBeDone) < kMostAtOnce;
}

// ---- What the device keeps

void Payments::Load() {
  if (std::exchange(m_IsLoaded, true)) return;
  std::vector<Handle> later = std::exchange(m_Payments, {});
  for (const OwedRequest& owed : kOwed.Value())
    for (const QueryClasses& classes : m_Known) {
      if (owed.kind != classes.request.name) continue;
      AnyMessage request(classes.request);
      Guard("what is owed", [&] {
        JsonReader().ReadMembers(classes.request, &request.As<Message>(), owed.request);
        Handle payment = Add({classes, request, owed.playerId, owed.views == 0, owed.purpose, owed.views});
        payment->deadline = kNever;
        payment->attempt = 1;  // it may have been done
      });
    }
  if (!m_Payments.empty()) Store();  // with the receipts that they may have lacked
  m_Payments.insert(m_Payments.end(), later.begin(), later.end());
}

// Without receipts one that was sent must not be sent again.
void Payments::Store() {
  if (!m_IsLoaded) return;
  auto owed = List<OwedRequest>::Empty();
  for (bool wasSent : {true, false})  // so that they are asked first the next time, too
    for (const Handle& payment : m_Payments)
      if (payment->wasSent == wasSent && payment->IsKept() && (!wasSent || Manager.Auth->KeepsReceipts()))
        owed.Add({payment->userId, payment->request.Class().name, TreeOf(payment->request), payment->purpose,
                  payment->views});
  kOwed.SetValue(owed);
  Preferences::Save();
}

// ---- Asking

Payments::Handle Payments::Add(Payment payment) {
  Text& receipt = *FindReceipt(payment.classes.request, payment.request.As<Request>());
  if (receipt.IsEmpty()) receipt = NewReceipt();
  return m_Payments.emplace_back(std::make_shared<Payment>(std::move(payment)));
}

void Payments::Ask(QueryClasses classes, const Request& request, Listeners listeners, double timeOut, bool isOwed,
                   const HeldPrice& price) {
  Payment asked{classes, CopyOf(classes.request, request), Manager.Auth->UserId(), isOwed};
  asked.listeners = std::move(listeners);
  asked.price = price;
  if (auto ads = dynamic_cast<const AdViews*>(asked.price.get()))
    asked.purpose = ads->Purpose, asked.views = ads->Count;
  asked.timeOut = timeOut;
  asked.deadline = Time::time() + timeOut;
  if (asked.IsKept()) Load();
  Handle payment = Add(std::move(asked));
  if (payment->IsKept()) Store();
  Send(payment);
  FetchWhatFollows();
}

// Whoever has been logged in is so again soon. The backend must not hear of it before the device has noted it.
void Payments::Send(const Handle& payment) {
  if (!Manager.Auth->IsLoggedIn() && !payment->userId.IsEmpty()) return;
  if (!IsItsTurn(*payment)) return void(payment->retryTime = Time::time());
  payment->wasSent = true;
  payment->retryTime = kNever;
  if (payment->IsKept() && !Manager.Auth->KeepsReceipts()) Store();
  auto ifLatest = [this, payment, attempt = ++payment->attempt](auto handler) {
    return [=, this](const auto& answer) {
      if (attempt == payment->attempt) (this->*handler)(payment, answer);
    };
  };
  double timeOut = payment->timeOut * (Manager.Auth->KeepsReceipts() ? kPatience : 1);
  Manager.Client->Queries->Ask(payment->classes, payment->request.As<Request>(),
                               ReplyCallback<Response>(this, ifLatest(&Payments::OnReply)),
                               {this, ifLatest(&Payments::OnError)}, timeOut);
}

void Payments::OnLoggedIn() {
  Load();
  for (const Handle& payment : m_Payments)  // each account has its own views
    if (payment->views > 0 && IsOwn(*payment) != bool(payment->price))
      payment->price = payment->price ? nullptr : std::make_shared<AdViews>(payment->purpose, payment->views);
  for (const Handle& payment : std::vector(m_Payments))
    if (!IsOwn(*payment) && !payment->IsKept())
      Refuse(payment, ToResponse(ErrorCode::RequestTimeout));
    else if (IsOwn(*payment) && !payment->reply && (!payment->wasSent || Manager.Auth->KeepsReceipts()))
      Send(payment);
  if (AreUnderWay()) FetchWhatFollows();
}

void Payments::Update() {
  if (m_Payments.empty()) return;
  double now = Time::time();
  for (const Handle& payment : std::vector(m_Payments))
    if (now >= payment->retryTime && IsOwn(*payment) && IsItsTurn(*payment))
      Send(payment), FetchWhatFollows();
    else if (!payment->wasSent && !payment->isOwed && now >= payment->deadline)
      Refuse(payment, ToResponse(ErrorCode::RequestTimeout));
  if (now >= m_FetchTime) FetchWhatFollows();
}

// ---- Answers

void Payments::OnReply(const Handle& payment, const Response& reply) {
  payment->reply = CopyOf(payment->classes.reply, reply);
  if (!Manager.Auth->IsLoggedIn()) Settle({});
}

void Payments::OnError(const Handle& payment, const ErrorResponse& error) {
  bool isLost = error.code == int(ErrorCode::RequestTimeout);
  if (isLost && Manager.Auth->KeepsReceipts()) return Send(payment), FetchWhatFollows();
  bool mayBeDone = payment->attempt > 1;  // then only its answer was lost
  if (!IsRefusedForNow(error) || !(payment->isOwed || mayBeDone)) {
    Refuse(payment, error);
    if (isLost) FetchWhatFollows();  // without receipts nobody knows
    return;
  }
  payment->retryTime = Time::time() + kPause;
  if (payment->isOwed) payment->wasSent = false, Store();
  if (!std::exchange(m_HasComplained, true)) CloudRequestEvents::OnErrorResponse->RaiseGuarded(error);
}

void Payments::Refuse(const Handle& payment, const ErrorResponse& error) {
  std::erase(m_Payments, payment);
  if (payment->IsKept()) Store();
  payment->price.reset();
  ++payment->attempt;  // whatever else is said of it comes too late
  Callback<ErrorResponse> onRefused = std::exchange(payment->listeners, {}).onRefused;
  if (!onRefused) Logger::ErrorFormat("{0} was refused: {1}", payment->classes.request.name, error);
  Guard("a refusal", [&] { onRefused(error); });
}

// On one line answers keep the order of the requests: this one knows of all that was answered before it.
void Payments::FetchWhatFollows() {
  m_FetchTime = kNever;
  if (!Manager.Auth->IsLoggedIn()) return;
  auto wanted = Shared<CombinedDataParams>::Make();
  wanted->userData = wanted->userInventory = true;
  auto onError = [this](const ErrorResponse&) { m_FetchTime = Time::time() + kPauseOfFetch; };
  Manager.Client->Queries->Request(GetCombinedDataRequest{.parameters = wanted}, {this, &Payments::Settle},
                                   {this, onError}, Manager.RequestTimeout * kPatience);
}

void Payments::Settle(const GetCombinedDataResponse& following) {
  std::vector<Handle> answered;
  std::erase_if(m_Payments, [&](const Handle& payment) {
    if (payment->reply) answered.push_back(payment);
    return payment->reply.has_value();
  });
  if (!answered.empty()) m_HasComplained = false;
  for (const Handle& payment : answered)
    if (payment->price) payment->price->Take();
  if (std::ranges::any_of(answered, &Payment::IsKept)) Store();
  auto tell = [&](AnyReplyCallback Listeners::*listener) {
    for (const Handle& payment : answered)
      Guard("an answer", [&] { (payment->listeners.*listener)(payment->reply->As<Response>()); });
  };
  tell(&Listeners::onReply);
  for (const Handle& payment : answered) payment->price.reset();
  Manager.Data->GetCombined.OnResponse.Raise(following);
  tell(&Listeners::onSettled);
  for (const Handle& payment : answered) payment->listeners = {};  // queries of broken lines still hold it
}

}  // namespace game::tessel
