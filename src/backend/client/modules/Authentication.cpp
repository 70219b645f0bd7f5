#include "backend/client/modules/Authentication.h"

#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Resources.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER(BackendSettings);

Authentication::Authentication(TesselClient& manager) : Module(manager) {
  manager.Client->OnDisconnected.Add(this, &Authentication::LogOut);
}

void Authentication::Prepare(LogInRequestBase& req) {
  if (m_IsRequesting) Logger::Warning("Warning: There is an already ongoing login request");
  SetIsLoggedIn(false);
  req.GenerateHash(Resources::Load<BackendSettings>("Backend")->logInKey.Reveal());
  m_IsRequesting = true;
}

void Authentication::HandleLogInResponse(const LogInResponse& response, const Callback<LogInResponse>& callback) {
  m_IsRequesting = false;
  if (!response.data || !response.data->userAccount) return Logger::Error("The log-in brought no account.");
  m_UserId = response.data->userAccount->id;
  m_KeepsReceipts = response.keepsReceipts;
  SetIsLoggedIn(true);
  callback(response);
  OnLogInResponse.Raise(response);
}

void Authentication::HandleLogInError(const ErrorResponse& error, const Callback<ErrorResponse>& errorCallback) {
  // It was lost with its connection, and a later one has got through.
  if (IsLoggedIn() && error.code == int(ErrorCode::RequestTimeout)) return errorCallback(error);
  SetIsLoggedIn(false);
  m_IsRequesting = false;
  Logger::ErrorFormat("Authentication error : {0}", error);
  errorCallback(error);
  OnLogInError.Raise(error);
}

void Authentication::LogOut() {
  if (Manager.Client->Connected()) Manager.Client->Send(LogOutMessage());
  SetIsLoggedIn(false);
}

}  // namespace game::tessel
