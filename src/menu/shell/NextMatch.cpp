/*
 * Starts a match without the player's choice when the command line has "-join" or "-mode". It
 * waits for the menu to be ready, then for an unlocked hero, and either starts a match on the own
 * host or keeps trying to connect to the named server. With both arguments "-join" wins.
 */
#include "menu/shell/NextMatch.h"

#include "engine/world/WorldSettings.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/start/LoadingTips.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(NextMatch);

bool NextMatch::IsOrdered() {
  return WorldSettings::Current->HasArgument("-join") || WorldSettings::Current->HasArgument("-mode");
}

void NextMatch::OnFirstFrame() { MenuManager::IsReady->AddListener({this, &NextMatch::OnMenuReady}, true); }

void NextMatch::OnMenuReady(bool isReady) {
  if (isReady && IsOrdered()) Start(Play());
}

Routine NextMatch::Play() {
  // Menu readiness alone is not enough here: the inventory must hold at least one unlocked hero
  // before a match is begun.
  co_await Until(
      [] { return std::ranges::any_of(TesselManager::Inst()->Inventory->Heroes, &InventoryHero::IsUnlocked); });
  const WorldSettings& settings = *WorldSettings::Current;
  if (!settings.HasArgument("-join")) {
    std::string mode = settings.ArgumentAfter("-mode");
    MatchHost::Inst()->preferredArenas = {settings.ArgumentAfter("-scene")};
    MatchHost::Inst()->StartMatch(mode.empty() ? modeId : mode);
    co_return;
  }
  GameServerConnector& connector = *GameServerConnector::Inst();
  const Text host = settings.ArgumentAfter("-join");
  // Added before the first attempt, so that the end of that one is already seen. Each ending
  // overwrites the flag.
  net::NetworkManager::OnClientDisconnected->Add(
      this, [this](net::Connection* ended) { m_IsOfOtherVersion = ended->endReason == net::EndReason::OtherVersion; });
  constexpr int kPatience = 2;
  for (int tries = 0;; ++tries) {  // until the server is there, whose arena ends this scene
    connector.Connect(host);
    // Counted from 0, so this is logged once, at the third attempt.
    if (tries == kPatience) Log::Warning("Nobody answers at " + host);
    if (UILoadingWindow::HasInstanceCheck()) {
      UILoadingWindow::Inst()->ShowTip(LoadingTips::ConnectingToServerKey);
      // Must follow ShowTip, which runs in each round and would otherwise leave the usual tip in
      // place.
      if (tries >= kPatience) UILoadingWindow::Inst()->tipsText->SetTextValue(Localization::Translate("#host_is_off"));
    }
    co_await Seconds(2);
    // As long as the client is active the attempt, or the match it led to, is left alone.
    co_await Until([] { return !net::NetworkClient::IsActive(); });
    connector.Disconnect();
    if (m_IsOfOtherVersion) co_return Log::Warning(Localization::Translate("#otherVersion"));
    co_await NextFrame();  // by which its network manager is gone
  }
}

}  // namespace game
