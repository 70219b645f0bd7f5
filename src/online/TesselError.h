#pragma once

#include "engine/base/Event.h"
#include "foundation/core/ModuleBase.h"
#include "ui/localization/LoKeys.h"

namespace game {

class TesselManager;
class UIPopup;

namespace tessel {
struct ErrorMessage;
struct ErrorResponse;
}  // namespace tessel

// Tells the player of failures, one at a time: what he can do, in his language.
class TesselError : public ModuleBase<TesselManager> {
 public:
  static Text AdviceFor(int code);

  void ErrorPopup(const tessel::ErrorResponse& error, const LocalizedKey& buttonTextKey = LoKeys::Ok,
                  const Callback<>& onClick = {});
  void ErrorPopup(const tessel::ErrorMessage& error, const LocalizedKey& buttonTextKey = LoKeys::Ok,
                  const Callback<>& onClick = {});
  void Toast(const tessel::ErrorResponse& error);
  // The line to the backend stands, but a match or the voices there don't answer. Only the host can mend that, so he
  // hears of it, too. The text has a place for what he must let through.
  void TellUnreachable(const Text& textKey);
  Callback<tessel::ErrorResponse> Unasked();  // for requests that no tap has caused: they fail silently
  void Hush();                                // for an error callback that has told him itself: no pop-up follows

 protected:
  void OnInitialize() override;

 private:
  void OnLogInError(const tessel::ErrorResponse& error);
  void OnLoggedIn();

  Ref<UIPopup> m_LogInPopup;  // that tells why he isn't signed in, while it has this filling
  int m_Filling = 0;
};

}  // namespace game
