/*
 * Runs work as soon as the backend session is signed in: directly if that is so already and no
 * delay is asked for, otherwise through a coroutine on the session's manager.
 */
#include "online/Errands.h"

#include "backend/client/modules/Authentication.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"

namespace game {
namespace {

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
  // Without a session the work is dropped and never called.
  if (TesselManager::HasInstanceCheck()) TesselManager::Inst()->Start(AwaitSignIn(std::move(work), seconds));
}

}  // namespace game
