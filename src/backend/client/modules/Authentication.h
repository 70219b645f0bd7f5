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

  template <std::derived_from<LogInRequestBase> T>
  void LogIn(T req, Callback<LogInResponse> callback = {}, Callback<ErrorResponse> errorCallback = {}) {
    Prepare(req);
    Manager.Request(std::move(req),
                    {this, [=, this](const LogInResponse& response) { HandleLogInResponse(response, callback); }},
                    {this, [=, this](const ErrorResponse& error) { HandleLogInError(error, errorCallback); }});
  }
  void LogOut();

 private:
  void Prepare(LogInRequestBase& req);
  void HandleLogInResponse(const LogInResponse& response, const Callback<LogInResponse>& callback);
  void HandleLogInError(const ErrorResponse& error, const Callback<ErrorResponse>& errorCallback);

  bool m_IsRequesting = false;
  Text m_UserId;
  bool m_KeepsReceipts = false;
};

}  // namespace game::tessel
