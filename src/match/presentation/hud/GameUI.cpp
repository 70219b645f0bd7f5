#include "match/presentation/hud/GameUI.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"
#include "engine/world/Object.h"
#include "match/net/session/GameServerConnector.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/controls/UIInputController.h"
#include "match/presentation/hud/intro/ModeIntroUI.h"
#include "match/presentation/hud/intro/TeamIntroUI.h"
#include "match/presentation/hud/race/PlayerProgressUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/ModeManagerBase.h"
#include "net/NetworkManager.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(GameUI);

void GameUI::OnCreate() {
  if (net::NetworkServer::IsHeadless()) return DestroyNow(GetObject());
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameUI::OnMatchStatusChange);
  net::NetworkManager::OnClientDisconnected->Add(this, &GameUI::OnClientDisconnected);
  modeIntroUI->SetUp(this);
  teamIntroUI->SetUp(this);
  gameplayUI->SetUp(this);
  finalResultUI->SetUp(this);
  playerProgressUI->SetUp(this);
  inputController->SetUp(this);
}

// Who comes into a running match sees no intros.
void GameUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  if (status == MatchStatus::Active) OnGameplayStart(old != MatchStatus::None);
}

void GameUI::OnGameplayStart(bool showIntros) {
  Callback<> begin{gameplayUI.Get(), &GameplayUI::OnGameplayStart};
  if (!showIntros) return begin();
  Shared<GameModeSettings> settings = ModeManagerBase::Inst()->Settings();
  modeIntroUI->StartModeIntro(*settings, {this, [=, this] { teamIntroUI->StartTeamIntro(*settings, begin); }});
}

void GameUI::OnClientDisconnected(net::Connection*) {
  if (App::IsQuitting() || IsEnding()) return;
  if (!finalResultUI->uiElement->IsVisible() && !rewardResultUI->IsVisible()) ExitRoom();
}

void GameUI::ExitRoom() {
  net::NetworkManager::OnClientDisconnected->Remove(this, &GameUI::OnClientDisconnected);  // or it would leave twice
  if (GameServerConnector::HasInstanceCheck())
    GameServerConnector::Inst()->ExitToMenu();
  else
    Log::Error("GameServerConnector is null");
}

}  // namespace game
