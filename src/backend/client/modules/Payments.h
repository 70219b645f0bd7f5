#pragma once

#include "backend/client/messaging/AnyMessage.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/client/modules/Price.h"

namespace game::tessel {

struct GetCombinedDataResponse;

// The requests that pay out or take a price, done and answered once whatever befalls the line: each bears a receipt,
// and the next log-in asks again. An answer is told together with the user data and the inventory that follow from it.
// Every CloudRequest of such a kind comes here by itself.
class Payments : public Module<TesselClient> {
 public:
  struct Listeners {
    AnyReplyCallback onReply;    // before user data and inventory change
    AnyReplyCallback onSettled;  // after
    Callback<ErrorResponse> onRefused;
  };

  explicit Payments(TesselClient& manager);
  ~Payments() override;

  void Know(QueryClasses classes);  // so that what is owed finds its class after a restart
  // The price is held until the answer. What views of advertisements pay for waits on the device, too, and either takes
  // them or gives them back.
  void Ask(QueryClasses classes, const Request& request, Listeners listeners, double timeOut, bool isOwed,
           const HeldPrice& price);
  bool AreUnderWay() const;  // of who is logged in
  void Update();

 private:
  struct Payment;
  using Handle = std::shared_ptr<Payment>;

  bool IsOwn(const Payment& payment) const;
  bool IsItsTurn(const Payment& payment) const;
  void Load();
  void Store();
  Handle Add(Payment payment);
  void Send(const Handle& payment);
  void OnLoggedIn();
  void OnReply(const Handle& payment, const Response& reply);
  void OnError(const Handle& payment, const ErrorResponse& error);
  void Refuse(const Handle& payment, const ErrorResponse& error);
  void FetchWhatFollows();
  void Settle(const GetCombinedDataResponse& following);

  static constexpr double kNever = std::numeric_limits<double>::max();

  std::vector<Handle> m_Payments;  // in their order
  std::vector<QueryClasses> m_Known;
  double m_FetchTime = kNever;
  bool m_IsLoaded = false;
  bool m_HasComplained = false;  // of refusals that pass; once, until something gets through
};

}  // namespace game::tessel
