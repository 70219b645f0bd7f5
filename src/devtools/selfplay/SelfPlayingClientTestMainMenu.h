#pragma once

#include "foundation/core/MonoSingleton.h"
#include "models/MinMax.h"

namespace game {

class PlayButton;
class UIButton;

// Walks through the menu as a player would, and after a while looks for a match.
class SelfPlayingClientTestMainMenu : public MonoSingleton<SelfPlayingClientTestMainMenu> {
  DESCRIBED(SelfPlayingClientTestMainMenu, MonoSingleton<SelfPlayingClientTestMainMenu>)

 public:
  // No template can name them: they are looked up in the menu.
  Ref<PlayButton> playButton;
  Ref<UIButton> shopButton, heroesButton;

  FIELD(debug, bool) = true;
  FIELD(disableAnalytics, bool) = true;
  FIELD(disableTutorials, bool) = true;
  FIELD(startMatchmakingDelay, MinMaxFloat) = {25, 30};  // seconds
  FIELD(modes, List<Text>);                              // to take turns; none: those that the menu has chosen

  Routine VisitShop();
  Routine VisitHeroes();
  Routine Matchmake();  // never ends

  void OnCreate() override;
  void OnFirstFrame() override { Start(Walk()); }
  void OnEachFrame() override;

 private:
  Routine Walk();
  Routine AnyScenario();
  void Say(const Text& line) const;
};

}  // namespace game
