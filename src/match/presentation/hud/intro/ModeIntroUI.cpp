/*
 * Shows an intro for a set time, then hides it and reports through a callback. StartModeIntro
 * takes text keys and artwork by the mode's settings, StartIntro takes finished texts; both stop a
 * running intro first and share the Intro routine.
 */
#include "match/presentation/hud/intro/ModeIntroUI.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Names.h"
#include "foundation/core/Tools.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(ModeIntroUI);
REGISTER(ModeIntroUI::ModeElementPair);

void ModeIntroUI::StartModeIntro(const GameModeSettings& settings, const Callback<>& onComplete) {
  Stop(intro);
  // Under 0.01 means no intro: the callback runs at once, so whoever waits for it still goes on.
  if (settings.modeIntroDuration < 0.01f) return Tools::SafeInvoke(onComplete);
  uiElement->Show();
  if (auto* pair = modeElements.Find([&](const ModeElementPair& entry) { return entry.mode == settings.mode; }))
    pair->element->Show();
  else
    Log::Error(Format("Elemenmt is not found for game mode {0}", EnumText(settings.mode)));
  titleText->SetKey(settings.modeName);
  tagline->SetKey(settings.tagline);
  intro = Start(Intro(settings.modeIntroDuration, onComplete));
}

void ModeIntroUI::StartIntro(const Text& titleTextValue, const Text& taglineTextValue, float duration,
                             const Callback<>& onComplete) {
  Stop(intro);
  uiElement->Show();
  titleText->SetTextValue(titleTextValue);
  tagline->SetTextValue(taglineTextValue);
  intro = Start(Intro(duration, onComplete));
}

// The callback is taken by value, because the caller's reference may be gone when the wait ends.
Routine ModeIntroUI::Intro(float duration, Callback<> onComplete) {
  co_await Seconds(duration);
  uiElement->Hide();
  // Hides all artwork, as the one shown isn't remembered.
  for (const ModeElementPair& pair : modeElements) pair.element->Hide();
  Tools::SafeInvoke(onComplete);
}

}  // namespace game
