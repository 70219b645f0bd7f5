/*
 * Puts a log-out of the game's own in front of the platform's games service. LogOut only sets a
 * flag, which hides the service's user from IsAuthenticated until Authenticate clears it.
 */
#include "online/GooglePlayServices.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "services/GamesServices.h"
#include "ui/windows/UIPopup.h"

namespace game {

using services::GamesServices;

bool GooglePlayServices::IsAuthenticated() { return !*HasLoggedOut && GamesServices::Inst().IsAuthenticated(); }
Text GooglePlayServices::PlayGamesId() { return GamesServices::Inst().UserId(); }
Text GooglePlayServices::DisplayName() { return GamesServices::Inst().DisplayName(); }

void GooglePlayServices::Authenticate(const Callback<bool>& callback) {
  // The exchange clears the flag first, so IsAuthenticated now reports the service alone. If its
  // user is still there, no new sign-in is needed.
  if (std::exchange(*HasLoggedOut, false) && IsAuthenticated()) return callback(true);
  bool isStarted = Guard("the games services' sign-in", [&] {
    GamesServices::Inst().Authenticate([callback](GamesServices::Status status) {
      bool isGuest = status == GamesServices::Status::Canceled;  // by choice
      // A cancelled sign-in isn't logged, but the caller still hears false.
      if (status != GamesServices::Status::Success && !isGuest)
        Log::Info(Format("Unable to sign in GooglePlayServices: {0}", EnumText(status)));
      callback(status == GamesServices::Status::Success);
    });
  });
  // A sign-in that never started can't answer, so the caller is told here.
  if (!isStarted) callback(false);
}

void GooglePlayServices::TellOfNoAccount() {
  const LocalizedKey noGamesAccount = "#no_games_account";
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(noGamesAccount).SetCloseTimer(4).Open();
}

}  // namespace game
