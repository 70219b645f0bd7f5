#include "menu/shell/NextMatch.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Economy.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"
#include "match/net/session/GameServerConnector.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "net/NetworkClient.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"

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

bool NextMatch::IsOrdered() {
  return WorldSettings::Current->HasArgument("-join") || WorldSettings::Current->HasArgument("-mode");
}

void NextMatch::OnFirstFrame() { MenuManager::IsReady->AddListener({this, &NextMatch::OnMenuReady}, true); }

void NextMatch::OnMenuReady(bool isReady) {
  if (!isReady) return;
  if (givesFirstHero || IsOrdered()) Start(GetHero());
  if (IsOrdered()) Begin();
}

void NextMatch::Begin() {
  if (!std::exchange(m_HasBegun, true)) Start(Play());
}

Routine NextMatch::GetHero() {
  while (!FirstUnlockedHero()) {
    PickHero();
    double end = Clock::Now() + kLongestWait;
    co_await Until([=] { return FirstUnlockedHero() || Clock::Now() >= end; });
  }
  Shared<InventoryHero> chosen =
      TesselManager::Inst()->Inventory->Heroes.Find(LocalPlayerInfo::GetSelectedCharacter(""));
  if (!chosen || !chosen->IsUnlocked()) LocalPlayerInfo::SetSelectedCharacter(FirstUnlockedHero());
  m_HasHero = true;
}

Routine NextMatch::Play() {
  co_await Until([this] { return m_HasHero; });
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
