#pragma once

#include "engine/base/Event.h"
#include "foundation/core/MonoSingleton.h"
#include "net/EndReason.h"
#include "online/records/MatchTypes.h"

namespace net {
class Connection;
}

namespace game {

class FinalResultUI;
class GameplayUI;
class ModeIntroUI;
class PlayerProgressUI;
class TeamIntroUI;
class UIElement;
class UIInputController;

// All that a match shows over its picture. Where nobody watches there is none.
class GameUI : public MonoSingleton<GameUI> {
  DESCRIBED(GameUI, MonoSingleton<GameUI>)

 public:
  // For whoever led into the match: back to the menu; or only out of the match, whose result is here.
  static inline PerWorld<Event<net::EndReason>> OnExit;
  static inline PerWorld<Event<>> OnMatchOver;

  FIELD(modeIntroUI, Ref<ModeIntroUI>);
  FIELD(teamIntroUI, Ref<TeamIntroUI>);
  FIELD(gameplayUI, Ref<GameplayUI>);
  FIELD(finalResultUI, Ref<FinalResultUI>);
  FIELD(rewardResultUI, Ref<UIElement>);  // the screen after it; its class lives with the menu's widgets
  FIELD(playerProgressUI, Ref<PlayerProgressUI>);
  FIELD(inputController, Ref<UIInputController>);

  void OnGameplayStart(bool showIntros);
  bool ShowsResult() const;                                  // or what the match has earned
  void ExitRoom(net::EndReason why = net::EndReason::Left);  // to the main menu

  void OnCreate() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnClientDisconnected(net::Connection* host);
};

}  // namespace game
