#pragma once

#include "backend/client/LogInState.h"
#include "backend/client/TesselClient.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

// Who is logged in. It ends with the connection: each new one needs a new log-in.
class Authentication : public Module<TesselClient>, public LogInState {
 public:
  explicit Authentication(TesselClient& manager);

  Event<LogInResponse> OnLogInResponse;
  Event<ErrorResponse> OnLogInError;

  const Text& UserId() const { return m_UserId; }         // stays after a log-out
  bool KeepsReceipts() const { return m_KeepsReceipts; }  // the backend does, as it said at the last log-in
  bool SellsMissions() const { return m_SellsMissions; }  // the same
  bool HearsOfHand() const { return m_HearsOfHand; }
  bool IsRequesting() const { return m_IsRequesting; }  // the last log-in is still to be answered

  template <std::derived_from<LogInRequestBase> T>
  void LogIn(T req, Callback<LogInResponse> callback = {}, Callback<ErrorResponse> errorCallback = {}) {
    Prepare(req);
    Send(std::move(req), callback, errorCallback);
  }
  void LogOut();

 private:
  template <class T>
  void Send(T req, const Callback<LogInResponse>& callback, const Callback<ErrorResponse>& errorCallback) {
    auto onError = [=, this, number = m_Number](const ErrorResponse& error) {
      if (!req.proof && IsChallenge(error)) {
        if (number != m_Number) return errorCallback(error);  // by now he wants another account
        T signedOne = req;
        signedOne.proof = Prove(error);
        return Send(std::move(signedOne), callback, errorCallback);
      }
      HandleLogInError(number, error, errorCallback);
    };
    auto onResponse = [=, this, number = m_Number](const LogInResponse& response) {
      HandleLogInResponse(number, response, callback);
    };
    Manager.Request(std::move(req), {this, onResponse}, {this, onError});
  }
  void Prepare(LogInRequestBase& req);
  static bool IsChallenge(const ErrorResponse& error);
  Shared<DeviceProof> Prove(const ErrorResponse& challenge) const;
  void HandleLogInResponse(int number, const LogInResponse& response, const Callback<LogInResponse>& callback);
  void HandleLogInError(int number, const ErrorResponse& error, const Callback<ErrorResponse>& errorCallback);

  int m_Number = 0;  // of the last log-in
  bool m_IsRequesting = false;
  Text m_UserId;
  bool m_KeepsReceipts = false, m_SellsMissions = false, m_HearsOfHand = false;
};

}  // namespace game::tessel
