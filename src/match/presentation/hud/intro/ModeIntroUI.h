/*
 * Declares the intro panel, whose two ways to start share one routine and one handle, so that one
 * intro runs at a time.
 */
#pragma once

#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"

namespace game {

class GameUI;
class LocalizedText;
class UIElement;
struct GameModeSettings;

// Tells what is played and what it is about.
class ModeIntroUI : public UIModule<GameUI> {
  DESCRIBED(ModeIntroUI, UIModule<GameUI>)

 public:
  struct ModeElementPair {
    DESCRIBED(ModeElementPair)
    FIELD(element, Ref<UIElement>);
    FIELD(mode, GameplayMode) = GameplayMode::Brawl;
  };

  FIELD(titleText, Ref<LocalizedText>);
  FIELD(tagline, Ref<LocalizedText>);
  FIELD(uiElement, Ref<UIElement>);
  // A mode without an entry gets only the texts, and an error in the log.
  FIELD(modeElements, List<ModeElementPair>);  // the artwork

  void StartModeIntro(const GameModeSettings& settings, const Callback<>& onComplete);
  void StartIntro(const Text& titleTextValue, const Text& taglineTextValue, float duration,
                  const Callback<>& onComplete);  // texts as they are

 private:
  Routine Intro(float duration, Callback<> onComplete);

  // Kept so that a new intro can stop the one still waiting, whose callback then isn't called.
  RoutineHandle intro;
};

}  // namespace game
