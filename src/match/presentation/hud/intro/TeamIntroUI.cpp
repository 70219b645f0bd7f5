/*
 * Fills both teams' places with the players, shows them and calls back after a time. It doesn't
 * hide itself when the time is up: the places are freed on the element's hide event, whoever
 * causes it.
 */
#include "match/presentation/hud/intro/TeamIntroUI.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "foundation/core/Tools.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/PlayerVisualizerUI.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(TeamIntroUI);

void TeamIntroUI::OnInitialize() { uiElement->onHideKadraEvents.Add(this, &TeamIntroUI::OnHide); }

void TeamIntroUI::StartTeamIntro(const GameModeSettings& settings, const Callback<>& onComplete) {
  Stop(intro);
  if (settings.teamIntroDuration < 0.01f) return Tools::SafeInvoke(onComplete);
  for (PlayerData& record : *PlayerData::Created) {
    bool isBlue = record.TeamID() == Team::BLUE;
    // Each player takes a free place on his side; with more players than places the rest are
    // logged and left out.
    if (auto place = PlayerVisualizerUI::GetEmptyOne(isBlue ? bluePlayers : redPlayers))
      place->Visualize(record);
    else
      Log::Error(Format("Empty element is not found {0}", record.TeamID()));
  }
  uiElement->Show();
  intro = Start(Intro(settings.teamIntroDuration, onComplete));
}

// The callback is a copy, since the wait outlasts the call that started it.
Routine TeamIntroUI::Intro(float duration, Callback<> onComplete) {
  co_await Seconds(duration);
  Tools::SafeInvoke(onComplete);
}

void TeamIntroUI::OnHide() {
  PlayerVisualizerUI::Free(bluePlayers);
  PlayerVisualizerUI::Free(redPlayers);
}

}  // namespace game
