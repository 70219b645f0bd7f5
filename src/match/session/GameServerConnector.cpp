#include "match/session/GameServerConnector.h"

#include <numbers>

#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/base/Format.h"
#include "engine/input/Haptics.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Tools.h"
#include "match/players/ServerInputManager.h"
#include "match/presentation/hud/GameUI.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/SceneData.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "match/session/GameNetworkManager.h"
#include "models/RoomExtensions.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "models/TitleSettings.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/TesselAuth.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/data/MenuState.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(GameServerConnector);

namespace {

constexpr const char* kMenu = "MainMenu";
const LocalizedKey kMatchIsFull = "#matchIsFull", kRemovedFromMatch = "#removedFromMatch",
                   kMatchIsOver = "#matchIsOver", kOtherVersion = "#otherVersion";

// Of the command line; 0, any free one, without it: two players at one device don't disturb each other.
uint16_t ChosenPort() { return uint16_t(std::atoi(WorldSettings::Current->ArgumentAfter("-port").c_str())); }

tessel::Matchmaker& Matchmaker() { return *TesselManager::Inst()->Client->Matchmaker; }
MatchSearch& Search() { return *TesselManager::Inst()->Search; }

// A menu that is still to come would end the connection, or hide the loading window.
bool IsSceneSettled() {
  return !*MenuState::IsOpening && !UISceneLoader::IsLoading() && Scenes::ActiveName() != "Start";
}

bool IsAtResult() { return GameUI::HasInstanceCheck() && GameUI::Inst()->ShowsResult(); }

bool IsOnTheWay() {
  return net::NetworkClient::IsActive() ||
         (UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible());
}

bool IsConnectedTo(const Text& endpoint) {
  return TesselAuth::WayTo(endpoint) ==
         Format("{0}:{1}", net::NetworkManager::ServerAddress(), net::NetworkManager::ServerPort());
}

// Seconds. A new player hardly waits; the time grows with his matches, slowly at first.
float LocalMatchDelay(const OtherSettings& settings) {
  if (settings.localFTUEMatchCount < 1) return settings.startLocalMatchDelay;
  float progress = std::clamp(float(int(MatchEventsHistory::MatchesFinished)) / settings.localFTUEMatchCount, 0.f, 1.f);
  float eased = 1 - std::cos(progress * std::numbers::pi_v<float> / 2);
  return std::lerp(settings.startLocalMatchDelayFTUE, settings.startLocalMatchDelay, eased);
}

const LocalizedKey& TextOf(net::EndReason reason) {
  switch (reason) {
    case net::EndReason::Full:
      return kMatchIsFull;
    case net::EndReason::Expelled:
      return kRemovedFromMatch;
    case net::EndReason::Ended:
      return kMatchIsOver;
    case net::EndReason::OtherVersion:
      return kOtherVersion;
    default:
      return LoKeys::DisconnectedFromServer;
  }
}

// Whoever went by himself knows it, and "-join" tries until the host is there.
void Tell(net::EndReason reason) {
  constexpr float kSeconds = 5;
  if (reason == net::EndReason::Lost && WorldSettings::Current->HasArgument("-join")) return;
  Ref<UIPopup> toast = UIPopup::Toast();
  if (toast && reason != net::EndReason::Left) toast->Clear().SetTitle(TextOf(reason)).SetCloseTimer(kSeconds).Open();
}

}  // namespace

void GameServerConnector::OnCreate() {
  MatchEventsHistory::Load();  // the choice of the first arena needs it
  m_AwakeUtc = Clock::UtcMs();
  UISceneLoader::OnSceneLoading->Add(this, &GameServerConnector::OnSceneLoading);
  net::NetworkManager::OnClientConnected->Add(this,
                                              [this](net::Connection*) { m_IsBack = std::exchange(m_WasIn, true); });
  net::NetworkManager::OnClientDisconnected->Add(this, &GameServerConnector::OnClientDisconnected);
  GameUI::OnExit->Add(this, &GameServerConnector::ExitToMenu);
  GameUI::OnMatchOver->Add(this, &GameServerConnector::Disconnect);
  if (!TesselManager::HasInstanceCheck()) return;
  Matchmaker().OnMatchCreated.Add(this, &GameServerConnector::OnMatchCreated);
  Matchmaker().OnTicketAssigned.Add(this, &GameServerConnector::OnTicketAssigned);
  Matchmaker().OnTicketUnassigned.Add(this, &GameServerConnector::OnTicketUnassigned);
  TesselManager::Inst()->Rooms->Room.AddListener({this, &GameServerConnector::OnRoomUpdated}, true);
}

void GameServerConnector::OnSceneLoading(const Text& sceneName) {
  if (sceneName == kMenu) Disconnect();
}

// ---- From a ticket to a match

void GameServerConnector::OnMatchCreated(const Shared<tessel::Ticket>& ticket) {
  if (!ticket || !ticket->assignedMatch) return Log::Error("Endpoint is null");
  if (*LocalPlayerInfo::TicketID == ticket->id && IsOnTheWay()) return;  // heard twice
  *LocalPlayerInfo::TicketID = ticket->id;
  m_Endpoint = {};  // another match may have got the same
  m_IsReturning = false;
  if (IsSceneSettled() && !Attention::IsTaken(Attention::ToJoinOthers))
    return JoinOthers(ticket->assignedMatch->endpoint);
  Start(Reconnect(ticket));  // the others of a room don't wait until he is back in the menu
}

// A reward is seen to its end, but the others of the next match don't wait for ever.
Routine GameServerConnector::AwaitLeisure() {
  constexpr double kLongestReward = 15, kAfterAd = 4;  // s
  double end = Clock::Real() + kLongestReward;
  while (!IsSceneSettled() || (Attention::IsTaken(Attention::ToJoinOthers) && Clock::Real() < end)) {
    if (Attention::IsTaken(Attention::Ad)) end = std::max(end, Clock::Real() + kAfterAd);  // it may double his reward
    co_await NextFrame();
  }
}

void GameServerConnector::OnTicketAssigned(const Shared<tessel::Ticket>& ticket) {
  if (!ticket->assignedMatch) return ArmLocalMatch();
  if (std::exchange(*LocalPlayerInfo::TicketID, ticket->id) != ticket->id) m_HasLeft = false;  // that was another match
  Start(Reconnect(ticket));
}

Routine GameServerConnector::Reconnect(Shared<tessel::Ticket> ticket) {
  co_await AwaitLeisure();
  if (Matchmaker().Ticket() != ticket) co_return;  // the match has ended meanwhile
  const Text& endpoint = ticket->assignedMatch->endpoint;
  if (HasLeft(endpoint)) co_return GiveTicketBack();  // the backend hasn't heard of it
  // Perhaps only the line to the backend was lost, or his room has brought him here.
  bool isAway = net::NetworkClient::IsActive() && !net::NetworkServer::IsActive();
  bool isThere = isAway || (m_Endpoint == endpoint && IsOnTheWay());
  if (isThere || m_IsReturning) co_return;
  GameEvents::OnMatchReconnect->RaiseGuarded();
  JoinOthers(endpoint);
}

// For who doesn't find others in time.
void GameServerConnector::ArmLocalMatch() {
  const Shared<OtherSettings>& settings = Title::Settings->Other.Value;
  startLocalMatchTimestamp = Clock::Real() + LocalMatchDelay(settings ? *settings : OtherSettings());
}

bool GameServerConnector::tryingToStartALocalMatch() { return Search().State() == SearchState::CallingBots; }

void GameServerConnector::OnEachFrame() {
  NoticeSleep();
  LeaveDeadMatch();
  if (startLocalMatchTimestamp == 0 || Clock::Real() < startLocalMatchTimestamp) return;
  if (!IsSceneSettled() || Attention::IsTaken(Attention::ToCallBots)) return;
  startLocalMatchTimestamp = 0;
  if (Search().State() == SearchState::Searching && Matchmaker().Ticket()->users.Count() == 1) StartLocalMatch();
}

void GameServerConnector::StartLocalMatch() {
  const Shared<tessel::Group>& team = TesselManager::Inst()->Teams->Current;
  if (team && team->Members.Count() > 1) return Log::Error("Ticket team member count is bigger than 1");
  Text modeId = PickLocalMode();
  if (modeId.IsEmpty()) return Log::Error("Unable to find selected mode");
  const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
  if (!ticket) return StartLocalMatch(modeId);
  if (ticket->users.Count() > 1) return Log::Error("Ticket user count is bigger than 1");
  Search().CallBots({this, [=, this] { Start(CallBots(modeId)); }}, {this, &GameServerConnector::ArmLocalMatch});
}

Text GameServerConnector::PickLocalMode() const {
  List<Text> modeIds;
  auto add = [&](const auto& ids) {
    for (const Text& id : ids)
      if (Shared<GameModeSettings> mode = gameplaySettings->GetMode(id);
          mode && !mode->disableLocalGame && HasArena(id))
        modeIds.Add(id);
  };
  // What is searched for he sees, though he may have changed his choice meanwhile.
  const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
  if (ticket && ticket->searchFields) add(ticket->searchFields->tags);
  if (modeIds.IsEmpty()) add(*MenuState::SelectedModes);
  return Tools::RandomElement(modeIds);
}

Routine GameServerConnector::CallBots(Text modeId) {
  while (Attention::IsTaken(Attention::ToCallBots)) co_await NextFrame();
  if (!tryingToStartALocalMatch()) co_return;  // he has cancelled, or joined others
  StartLocalMatch(modeId);
  Search().Cancel();
}

// ---- From a room to a match

void GameServerConnector::OnRoomUpdated(const Shared<RoomModel>& room) {
  Text playerId = LocalPlayerInfo::PlayerID();
  Text& ticketId = *LocalPlayerInfo::TicketID;
  if (RoomSpot spot = room ? RoomExtensions::TryGetSpot(room->groups, playerId) : RoomSpot()) {
    // One for all of a side. While he has a match, his pass holds, though he may have changed sides since.
    const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
    const bool isPass = ticket && ticket->assignedMatch && ticket->id == ticketId;
    if (!isPass) ticketId = Format("room:{0}", spot.groupIdx);
  } else if (ticketId.StartsWith("room") && !IsMatchOn()) {
    ticketId = Text();
  }

  // Without an address he plays on another one of his devices.
  bool isInMatch =
      room && room->state == RoomState::InMatch && room->assignedMatch && !room->assignedMatch->endpoint.IsEmpty();
  bool wasInMatch = std::exchange(m_WasRoomInMatch, isInMatch);
  if (room && !isInMatch) m_HasLeft = false;  // the next one may get the same endpoint
  if (isInMatch && !wasInMatch && room->assignedMatch->userIds.Contains(playerId))
    Start(JoinRoomMatch(room->assignedMatch->endpoint));
}

Routine GameServerConnector::JoinRoomMatch(Text endpoint) {
  co_await AwaitLeisure();
  // Perhaps only the line to the backend was lost, or his ticket has brought him here.
  if (IsConnectedTo(endpoint) || HasLeft(endpoint) || (m_Endpoint == endpoint && IsOnTheWay())) co_return;
  if (m_WasRoomInMatch && TesselManager::Inst()->Rooms->Room.Value->assignedMatch->endpoint == endpoint)
    JoinOthers(endpoint);
}

// Whoever tries a hero meanwhile is taken along from the practice room, and who lingers from his last match's arena.
void GameServerConnector::JoinOthers(const Text& endpoint) {
  if (!net::NetworkServer::IsActive() && !IsAtResult()) return Connect(endpoint);
  if (GameUI::HasInstanceCheck()) DestroyNow(GameUI::Inst()->GetObject());  // it would lead to the menu
  Disconnect();
  ChangeTo(endpoint);
}

void GameServerConnector::ChangeTo(const Text& endpoint) {
  auto go = [=, this] {
    if (m_Endpoint != endpoint || !IsOnTheWay()) Connect(endpoint);  // ticket and room may both have sent him
  };
  UISceneLoader::LoadScene(kNowhere, {this, go});
}

// Of a match that has been made for him while he was at the last one's result.
Text GameServerConnector::NextEndpoint() const {
  if (!m_Endpoint.IsEmpty() || !TesselManager::HasInstanceCheck()) return {};
  const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
  return ticket && ticket->assignedMatch ? ticket->assignedMatch->endpoint : Text();
}

// ---- A match on this device

bool GameServerConnector::HasArena(const Text& modeId) const {
  return gameplaySettings->allScenes.Find([&](const Shared<SceneSettings>& scene) { return scene->Takes(modeId); });
}

void GameServerConnector::StartLocalMatch(const Text& modeId) {
  auto host = [=, this] {
    if (!net::NetworkServer::IsActive()) Host(modeId);  // the gym does it by itself
  };
  if (LoadArena(modeId, {this, host})) Haptics::Play(HapticPreset::Success);
}

// Its data are those that the game brings along. One that nobody can reach ends.
void GameServerConnector::StartServer(const Text& modeId) {
  SharedCatalog::Update(ShippedData::Catalog());
  Title::Update(ShippedData::TitleData());
  auto start = [=, this] {
    Ref<GameNetworkManager> manager = PrepareHost(modeId);
    uint16_t port = ChosenPort();
    manager->StartServer(port ? port : manager->sett->defaultPort);
    if (!net::NetworkServer::IsActive()) return App::Quit();
    Log::Info(Format("Matches at port {0}", net::NetworkManager::ServerPort()));
  };
  if (!LoadArena(modeId, {this, start})) App::Quit();
}

bool GameServerConnector::LoadArena(const Text& modeId, const Callback<>& then) {
  Shared<SceneSettings> scene = PickScene(modeId);
  localGamePreferedSceneIds.Clear();
  if (scene)
    UISceneLoader::LoadScene(scene->id, then);
  else
    Log::Error("There is no arena for the mode " + modeId);
  return bool(scene);
}

// Rather not one of the last two.
Shared<SceneSettings> GameServerConnector::PickScene(const Text& modeId) const {
  Shared<SceneSettings> preferred = gameplaySettings->GetScene(Tools::RandomElement(localGamePreferedSceneIds));
  if (preferred && preferred->Takes(modeId)) return preferred;

  auto fit = List<Shared<SceneSettings>>::Empty(), fresh = fit;
  const auto& played = MatchEventsHistory::FinishedTeamMatches->Value;
  for (const Shared<SceneSettings>& scene : gameplaySettings->allScenes) {
    if (!scene->Takes(modeId)) continue;
    fit.Add(scene);
    auto isItsScene = [&](const auto& match) { return match.sceneId == scene->id; };
    if (std::none_of(played.end() - std::min(played.Count(), 2), played.end(), isItsScene)) fresh.Add(scene);
  }
  return Tools::RandomElement(fresh.IsEmpty() ? fit : fresh);
}

void GameServerConnector::Host(const Text& modeId) { PrepareHost(modeId)->StartHost(ChosenPort()); }

Ref<GameNetworkManager> GameServerConnector::PrepareHost(const Text& modeId) {
  SceneData::Inst()->selectedGameMode = modeId;
  if (!*GameNetworkManager::Inst) Clone(networkManagerPrefab);
  return *GameNetworkManager::Inst;
}

// ---- Somebody else's match

void GameServerConnector::Connect(const Text& endpoint) {
  if (endpoint.IsEmpty()) return Log::Error("Endpoint is null");
  if (*GameNetworkManager::Inst) {
    if (net::NetworkClient::IsActive()) return Log::Error("Already have a connection");
    Log::Warning("There was a Network Manager created already");
    DestroyNow((*GameNetworkManager::Inst)->GetObject());
  }
  m_GoneSince = 0;
  m_HasLeft = false;
  if (m_Endpoint != endpoint) {
    m_Endpoint = endpoint;
    m_WasIn = false;
    m_Returns = 0;
  }
  UISceneLoader::Inst();  // hides the window when the match's arena has loaded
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
  manager->InitializeSingleton();
  m_CalledAt = Clock::Real();
  manager->StartClient(TesselAuth::WayTo(endpoint));
}

Callback<> GameServerConnector::NewsOf(net::EndReason why) const {
  if (IsOutOfReach(why)) return [] { TesselManager::Inst()->Error->TellUnreachable("#match_unreachable"); };
  return [why = TrueReason(why)] { Tell(why); };
}

// Also when no match server answered. In an arena the way out comes first.
void GameServerConnector::OnClientDisconnected(net::Connection* host) {
  NoticeSleep();
  const bool hasLeft = host->endReason == net::EndReason::Left;
  if (hasLeft) m_HasLeft = true;
  if (hasLeft || host->endReason == net::EndReason::Ended) m_WasIn = false;  // the same host may play another match
  if ((hasLeft && !App::IsQuitting()) || host->endReason == net::EndReason::OtherVersion) GiveTicketBack();
  if (UISceneLoader::IsLoading()) return;
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Hide();
  if (Scenes::ActiveName() == kMenu)
    TryReturn(host->endReason) ? void() : NewsOf(host->endReason)();
  else if ((m_IsReturning || (Scenes::ActiveName() == kNowhere && !m_HasLeft)) &&
           !GameUI::HasInstanceCheck())  // it leads out itself
    ExitToMenu(host->endReason);
}

// ---- Leaving

void GameServerConnector::Disconnect() {
  Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
  if (manager && net::NetworkServer::IsActive())
    manager->StopHost();
  else if (manager && net::NetworkClient::IsActive())
    manager->StopClient();
  if (ServerInputManager::HasInstance()) Destroy(ServerInputManager::Inst()->GetObject());
  if (manager) Destroy(manager->GetObject());
}

void GameServerConnector::ExitToMenu(net::EndReason why) {
  Disconnect();
  if (Text next = NextEndpoint(); !next.IsEmpty()) return ChangeTo(next);
  if (!TryReturn(why)) UISceneLoader::LoadScene(kMenu, NewsOf(why));
}

}  // namespace game
