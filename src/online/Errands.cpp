#include "online/Errands.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserData.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"

namespace game {
namespace {

using tessel::ErrorCode;
using tessel::ErrorResponse;

Routine AwaitSignIn(Callback<> work, double seconds) {
  co_await RealSeconds(seconds);
  co_await Until(&Errands::IsSignedIn);
  work();
}

}  // namespace

bool Errands::IsSignedIn() {
  if (!TesselManager::HasInstanceCheck()) return false;
  TesselManager& session = *TesselManager::Inst();
  return session.Client->Auth->IsLoggedIn() && session.Auth->State.Value == TesselAuth::AuthState::Authenticated;
}

void Errands::WhenSignedIn(Callback<> work, double seconds) {
  if (seconds <= 0 && IsSignedIn()) return work();
  if (TesselManager::HasInstanceCheck()) TesselManager::Inst()->Start(AwaitSignIn(std::move(work), seconds));
}

bool Errands::MayHaveArrived(const ErrorResponse& error) { return error.code == int(ErrorCode::RequestTimeout); }

bool Errands::IsRefusedForNow(const ErrorResponse& error) {
  using enum ErrorCode;
  auto code = ErrorCode(error.code);
  return code == Unknown || code == Unauthorized || code == Locked || code == TooManyRequests;
}

void Errands::Refetch(Callback<> then) {
  if (!IsSignedIn()) return WhenSignedIn(then);
  tessel::TesselClient& client = *TesselManager::Inst()->Client;
  auto wanted = Shared<tessel::CombinedDataParams>::Make();
  wanted->userData = wanted->userInventory = true;
  auto take = [&client, then](const tessel::GetCombinedDataResponse& response) {
    client.Data->GetCombined.OnResponse.Raise(response);
    then();
  };
  auto tryAgain = [then](const ErrorResponse&) { WhenSignedIn([then] { Refetch(then); }, kPause); };
  client.Request(tessel::GetCombinedDataRequest{.parameters = wanted}, {&client, take}, {&client, tryAgain});
}

}  // namespace game
