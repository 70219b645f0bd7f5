/*
 * Carries a log-in from the signed request to the account it brings. Prepare marks the state as
 * logged out and numbers the attempt; the handlers compare that number with the latest one, as
 * answers to older attempts may still come in. A challenge among the errors can be met with the
 * proof that Prove makes. The flags from the response tell what this backend supports.
 */
#include "backend/client/modules/Authentication.h"

#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/protocol/PushMessages.h"
#include "engine/world/Device.h"
#include "engine/world/DeviceIdentity.h"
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
  req.tellsOfHand = true;
  req.place = Device::Facts->place;
  m_IsRequesting = true;
  // Makes this attempt the latest: from now on, answers with a smaller number no longer clear
  // m_IsRequesting.
  ++m_Number;
}

// An older backend refuses what it takes for a wrong signature by the same code, but asks for nothing.
bool Authentication::IsChallenge(const ErrorResponse& error) {
  return error.code == int(ErrorCode::Unauthorized) && !LogInObstacle::Of(error).challenge.IsEmpty();
}

Shared<DeviceProof> Authentication::Prove(const ErrorResponse& challenge) const {
  const net::TcpLine line = Manager.Client->Line();
  auto proof = Shared<DeviceProof>::Make(DeviceProof{
      .publicKey = DeviceIdentity::PublicKey(), .near = line.near, .far = line.far, .dialled = line.dialled});
  // Signed last, because the statement is taken from the proof itself, after its key and the ends
  // of the line are filled in.
  proof->signature = DeviceIdentity::Sign(proof->Statement(LogInObstacle::Of(challenge).challenge));
  return proof;
}

void Authentication::HandleLogInResponse(int number, const LogInResponse& response,
                                         const Callback<LogInResponse>& callback) {
  if (number == m_Number) m_IsRequesting = false;
  if (!response.data || !response.data->userAccount) return Logger::Error("The log-in brought no account.");
  // The account and the flags are stored before the callback and OnLogInResponse run, so both can
  // rely on them.
  m_UserId = response.data->userAccount->id;
  m_KeepsReceipts = response.keepsReceipts;
  m_SellsMissions = response.sellsMissions;
  m_HearsOfHand = response.hearsOfHand;
  SetIsLoggedIn(true);
  callback(response);
  OnLogInResponse.Raise(response);
}

void Authentication::HandleLogInError(int number, const ErrorResponse& error,
                                      const Callback<ErrorResponse>& errorCallback) {
  // If attempt 2 has logged in and attempt 1 then fails, only the callback of attempt 1 hears of
  // it; going on would log the player out.
  if (IsLoggedIn() && number != m_Number) return errorCallback(error);  // a later one has got through
  SetIsLoggedIn(false);
  if (number == m_Number) m_IsRequesting = false;
  Logger::ErrorFormat("Authentication error : {0}", error);
  errorCallback(error);
  OnLogInError.Raise(error);
}

void Authentication::LogOut() {
  // Also runs on OnDisconnected, when the client has already cleared its connection. Then nothing
  // is sent and only the state changes.
  if (Manager.Client->Connected()) Manager.Client->Send(LogOutMessage());
  SetIsLoggedIn(false);
}

}  // namespace game::tessel
