#include "menu/shell/NextMatch.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Economy.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"
#include "match/net/session/GameServerConnector.h"
#include "models/TitleSettings.h"
#include "net/NetworkClient.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(NextMatch);

namespace {

constexpr double kLongestWait = 15;  // s, for the backend's answer

Shared<InventoryHero> FirstUnlockedHero() {
  for (const Shared<InventoryHero>& hero : TesselManager::Inst()->Inventory->Heroes)
    if (hero->IsUnlocked()) return hero;
  return {};
}

}  // namespace

void NextMatch::OnFirstFrame() {
  if (!TesselManager::HasInstanceCheck()) return;
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Show();
  Start(Begin());
}

Routine NextMatch::Begin() {
  co_await Until([] { return TesselManager::Inst()->IsReady.Value; });
  while (!FirstUnlockedHero()) {
    PickHero();
    double end = Clock::Now() + kLongestWait;
    co_await Until([=] { return FirstUnlockedHero() || Clock::Now() >= end; });
  }
  if (LocalPlayerInfo::GetSelectedCharacter("").IsEmpty()) LocalPlayerInfo::SetSelectedCharacter(FirstUnlockedHero());

  GameServerConnector& connector = *GameServerConnector::Inst();
  const WorldSettings& settings = *WorldSettings::Current;
  if (!settings.HasArgument("-join")) {
    std::string mode = settings.ArgumentAfter("-mode");
    connector.StartLocalMatch(mode.empty() ? modeId : mode);
    co_return;
  }
  while (true) {  // until the server is there, whose arena ends this scene
    connector.Connect(settings.ArgumentAfter("-join"));
    co_await Seconds(2);
    co_await Until([] { return !net::NetworkClient::IsActive(); });
    connector.Disconnect();
  }
}

// A new player's first one.
void NextMatch::PickHero() {
  TesselManager& session = *TesselManager::Inst();
  session.Client->Inventory->ChooseInitialHero.Execute(
      {.heroId = Title::Settings->Progress.Value->chooseInitialHero.First()},
      {&session, [&session](const tessel::ChooseInitialHeroResponse& response) {
         session.Inventory->Update(*response.inventory);
       }});
}

}  // namespace game
