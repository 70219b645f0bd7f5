/*
 * Leads into a match and out of it again. A local match or a server first picks and loads an arena
 * and starts the network only when that has loaded; Connect instead clones a network manager and
 * joins an endpoint, behind the loading window if there is one. All ways use
 * GameNetworkManager::Inst, of which there should be one at a time. Disconnect ends whichever role
 * is active and is also called whenever the main menu starts loading.
 */
#include "match/net/session/GameServerConnector.h"

#include "engine/base/Format.h"
#include "engine/input/Haptics.h"
#include "engine/world/App.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Tools.h"
#include "match/bots/directors/MatchEventsHistory.h"
#include "match/net/ServerInputManager.h"
#include "match/net/session/GameNetworkManager.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/SceneData.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "online/data/Title.h"
#include "online/records/SceneSettings.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(GameServerConnector);

namespace {

constexpr const char* kMenu = "MainMenu";

// Of the command line; 0, any free one, without it: two players at one device don't disturb each other.
uint16_t ChosenPort() { return uint16_t(std::atoi(WorldSettings::Current->ArgumentAfter("-port").c_str())); }

}  // namespace

void GameServerConnector::OnCreate() {
  MatchEventsHistory::Load();  // the choice of the first arena needs it
  UISceneLoader::OnSceneLoading->Add(this, &GameServerConnector::OnSceneLoading);
  net::NetworkManager::OnClientDisconnected->Add(this, &GameServerConnector::OnClientDisconnected);
}

void GameServerConnector::OnSceneLoading(const Text& sceneName) {
  // Covers every way to the menu, not just ExitToMenu.
  if (sceneName == kMenu) Disconnect();
}

// ---- A match on this device

void GameServerConnector::StartLocalMatch(const Text& modeId) {
  // Host runs later, once the arena is there; the buzz only tells that loading has begun.
  if (LoadArena(modeId, {this, [=, this] { Host(modeId); }})) Haptics::Play(HapticPreset::Success);
}

// Its data are those that the game brings along. One that nobody can reach ends.
void GameServerConnector::StartServer(const Text& modeId) {
  SharedCatalog::Update(ShippedData::Catalog());
  Title::Update(ShippedData::TitleData());
  // Runs after StartServer has returned, so it holds its own copy of modeId.
  auto start = [=, this] {
    Ref<GameNetworkManager> manager = PrepareHost(modeId);
    uint16_t port = ChosenPort();
    // Unlike Host, which passes a 0 on, a server without a chosen port takes the default one from
    // the settings.
    manager->StartServer(port ? port : manager->sett->defaultPort);
    if (!net::NetworkServer::IsActive()) return App::Quit();
    Log::Info(Format("Matches at port {0}", net::NetworkManager::ServerPort()));
  };
  if (!LoadArena(modeId, {this, start})) App::Quit();
}

bool GameServerConnector::LoadArena(const Text& modeId, const Callback<>& then) {
  Shared<SceneSettings> scene = PickScene(modeId);
  // The preferences count for one choice only, whether or not one of them was taken.
  localGamePreferedSceneIds.Clear();
  if (scene)
    UISceneLoader::LoadScene(scene->id, then);
  else
    Log::Error("There is no arena for the mode " + modeId);
  return bool(scene);
}

// Rather not one of the last two.
Shared<SceneSettings> GameServerConnector::PickScene(const Text& modeId) const {
  auto isFit = [&](const Shared<SceneSettings>& scene) {
    return scene && !scene->disabled && scene->supportedModes.Contains(modeId);
  };
  Shared<SceneSettings> preferred = gameplaySettings->GetScene(Tools::RandomElement(localGamePreferedSceneIds));
  // A preferred arena wins even if it was played just now, but it must be enabled and support the
  // mode.
  if (isFit(preferred)) return preferred;

  auto fit = List<Shared<SceneSettings>>::Empty(), fresh = fit;
  const auto& played = MatchEventsHistory::FinishedTeamMatches->Value;
  for (const Shared<SceneSettings>& scene : gameplaySettings->allScenes) {
    if (!isFit(scene)) continue;
    fit.Add(scene);
    auto isItsScene = [&](const auto& match) { return match.sceneId == scene->id; };
    // With fewer than two matches played, it looks at as many as there are; with none, every arena
    // is fresh.
    if (std::none_of(played.end() - std::min(played.Count(), 2), played.end(), isItsScene)) fresh.Add(scene);
  }
  // If A, B and C fit and the last two matches were in A and B, C is taken. If only A and B fit,
  // fresh is empty and either may come again.
  return Tools::RandomElement(fresh.IsEmpty() ? fit : fresh);
}

void GameServerConnector::Host(const Text& modeId) { PrepareHost(modeId)->StartHost(ChosenPort()); }

Ref<GameNetworkManager> GameServerConnector::PrepareHost(const Text& modeId) {
  SceneData::Inst()->selectedGameMode = modeId;
  // A manager that is there already is used again. A new one has to set Inst while it is being
  // cloned, since the next line returns that.
  if (!*GameNetworkManager::Inst) Clone(networkManagerPrefab);
  return *GameNetworkManager::Inst;
}

// ---- Somebody else's match

void GameServerConnector::Connect(const Text& endpoint) {
  if (endpoint.IsEmpty()) return Log::Error("Endpoint is null");
  if (*GameNetworkManager::Inst) {
    if (net::NetworkClient::IsActive()) return Log::Error("Already have a connection");
    Log::Warning("There was a Network Manager created already");
    // Removed at once, not at some later point, so that the manager cloned in Join doesn't meet
    // the old one.
    DestroyNow((*GameNetworkManager::Inst)->GetObject());
  }
  UISceneLoader::Inst();  // hides the window when the match's arena has loaded
  // Holds a copy of the endpoint, as the window may call it after Connect has returned.
  Callback<> join{this, [=, this] { Join(endpoint); }};
  Haptics::Play(HapticPreset::LightImpact);
  if (UILoadingWindow::HasInstanceCheck())
    UILoadingWindow::Inst()->Show(join);
  else
    join();
}

void GameServerConnector::Join(const Text& endpoint) {
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->SetProgress(0.5f, true);
  Ref<GameNetworkManager> manager = Clone(networkManagerPrefab);
  // Sets Inst before the client starts.
  manager->InitializeSingleton();
  manager->StartClient(endpoint);
}

// Also when no match server answered.
void GameServerConnector::OnClientDisconnected(net::Connection*) {
  // While a scene is loading the window is still needed, so it stays.
  if (UILoadingWindow::HasInstanceCheck() && !UISceneLoader::IsLoading()) UILoadingWindow::Inst()->Hide();
}

// ---- Leaving

void GameServerConnector::Disconnect() {
  Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
  // The server is asked first: on a host the client is active as well, and StopClient alone would
  // leave the server running.
  if (manager && net::NetworkServer::IsActive())
    manager->StopHost();
  else if (manager && net::NetworkClient::IsActive())
    manager->StopClient();
  // Its controllers go with it, so the next match begins without any.
  if (ServerInputManager::HasInstance()) Destroy(ServerInputManager::Inst()->GetObject());
  if (manager) Destroy(manager->GetObject());
}

void GameServerConnector::ExitToMenu() {
  // Loading the menu calls Disconnect once more through OnSceneLoading, so it has to bear being
  // called when nothing is active.
  Disconnect();
  UISceneLoader::LoadScene(kMenu);
}

}  // namespace game
