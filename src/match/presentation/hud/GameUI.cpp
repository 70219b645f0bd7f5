/*
 * Leads a match's screens from the intros through play to the exit. A change to Active starts the
 * mode intro, whose callback starts the team intro, whose callback starts play; a result on screen
 * stops that chain. A lost connection leads to ExitRoom, unless a result is showing, the app is
 * quitting or this object is ending.
 */
#include "match/presentation/hud/GameUI.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"
#include "engine/world/Object.h"
#include "match/players/ModeEventsBase.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/controls/UIInputController.h"
#include "match/presentation/hud/intro/ModeIntroUI.h"
#include "match/presentation/hud/intro/TeamIntroUI.h"
#include "match/presentation/hud/race/PlayerProgressUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "net/Connection.h"
#include "net/NetworkManager.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(GameUI);

void GameUI::OnCreate() {
  // A headless server has no screen, so the whole object goes before anything subscribes or is set
  // up.
  if (net::NetworkServer::IsHeadless()) return DestroyNow(GetObject());
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameUI::OnMatchStatusChange);
  net::NetworkManager::OnClientDisconnected->Add(this, &GameUI::OnClientDisconnected);
  Attention::Enter(this, Attention::Result, [this] { return ShowsResult(); });
  modeIntroUI->SetUp(this);
  teamIntroUI->SetUp(this);
  gameplayUI->SetUp(this);
  finalResultUI->SetUp(this);
  playerProgressUI->SetUp(this);
  inputController->SetUp(this);
}

// Whoever comes into a running match sees no intros.
void GameUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  if (status == MatchStatus::Active) OnGameplayStart(old != MatchStatus::None);
}

void GameUI::OnGameplayStart(bool showIntros) {
  if (!showIntros) return gameplayUI->OnGameplayStart();
  Shared<GameModeSettings> settings = ModeManagerBase::Inst()->Settings();
  // A device that stood still may hear of the end during the intros: what follows them would take the result's place.
  auto begin = [this] {
    if (!ShowsResult()) gameplayUI->OnGameplayStart();
  };
  // The settings are captured by value: the shared pointer keeps them alive until the mode intro
  // is over, when this method has long returned.
  auto lineUp = [=, this] {
    if (!ShowsResult()) teamIntroUI->StartTeamIntro(*settings, {this, begin});
  };
  modeIntroUI->StartModeIntro(*settings, {this, lineUp});
}

void GameUI::OnClientDisconnected(net::Connection* host) {
  if (App::IsQuitting() || IsEnding()) return;
  // While a result is showing, the loss of the host doesn't take it away from the player.
  if (!ShowsResult()) ExitRoom(host->endReason);
}

bool GameUI::ShowsResult() const { return finalResultUI->uiElement->IsVisible() || rewardResultUI->IsVisible(); }

void GameUI::ExitRoom(net::EndReason why) {
  net::NetworkManager::OnClientDisconnected->Remove(this, &GameUI::OnClientDisconnected);  // or it would leave twice
  if (OnExit->HasListeners())
    OnExit->RaiseGuarded(why);
  else
    Log::Error("Nobody leads to the menu");
}

}  // namespace game
