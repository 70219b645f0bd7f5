#pragma once

#include "match/presentation/hud/UIModule.h"

namespace game {

class GameUI;
class PlayerVisualizerUI;
class UIElement;
struct GameModeSettings;

// Both teams face each other. The HUD takes its place.
class TeamIntroUI : public UIModule<GameUI> {
  DESCRIBED(TeamIntroUI, UIModule<GameUI>)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(bluePlayers, List<Ref<PlayerVisualizerUI>>);  // places of team 1, inactive while free
  FIELD(redPlayers, List<Ref<PlayerVisualizerUI>>);   // of all others

  void StartTeamIntro(const GameModeSettings& settings, const Callback<>& onComplete);

 protected:
  void OnInitialize() override;

 private:
  Routine Intro(float duration, Callback<> onComplete);
  void OnHide();

  RoutineHandle intro;
};

}  // namespace game
