#include "match/session/GameServerConnector.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkKeepAlive.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/input/Haptics.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/ServerInputManager.h"
#include "match/presentation/hud/GameUI.h"
#include "match/session/GameNetworkManager.h"
#include "match/session/MatchHost.h"
#include "models/RoomExtensions.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/Session.h"
#include "online/TesselAuth.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/data/MenuState.h"
#include "online/social/TesselRooms.h"
#include "services/Fleet.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(GameServerConnector);

namespace {

constexpr const char *kMenu = "MainMenu", *kNowhere = "Empty";  // between two scenes, so that an arena is built anew
const LocalizedKey kMatchIsFull = "#matchIsFull", kRemovedFromMatch = "#removedFromMatch",
                   kMatchIsOver = "#matchIsOver", kOtherVersion = "#otherVersion", kReturning = "#returning_to_match",
                   kIsBack = "#back_in_match";

using Session::Matchmaker;
using Session::Search;

// A menu that is still to come would end the connection, or hide the loading window.
bool IsSceneSettled() {
  return !*MenuState::IsOpening && !UISceneLoader::IsLoading() && Scenes::ActiveName() != "Start";
}

constexpr double kNap = 5;  // s; hardly a frame takes as long by itself

// Else what ends has only lost its line to the backend, or its session ends.
bool IsLoggedIn() { return TesselManager::HasInstanceCheck() && TesselManager::Inst()->Client->Auth->IsLoggedIn(); }

bool IsAtResult() { return GameUI::HasInstanceCheck() && GameUI::Inst()->ShowsResult(); }
bool IsAway() { return net::NetworkClient::IsActive() && !net::NetworkServer::IsActive(); }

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

void TellOfReturn() {
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->ShowTip(kReturning);
}

}  // namespace

void GameServerConnector::OnCreate() {
  UISceneLoader::OnSceneLoading->Add(this, &GameServerConnector::OnSceneLoading);
  net::NetworkManager::OnClientConnected->Add(this, [this](net::Connection*) { m_Match.OnIn(); });
  net::NetworkManager::OnClientDisconnected->Add(this, &GameServerConnector::OnClientDisconnected);
  GameUI::OnExit->Add(this, &GameServerConnector::ExitToMenu);
  GameUI::OnMatchOver->Add(this, &GameServerConnector::Disconnect);
  if (!TesselManager::HasInstanceCheck()) return;
  if (net::NetworkClient::IsActive()) Disconnect();  // he has signed out in a match
  Matchmaker().OnMatchCreated.Add(this, &GameServerConnector::OnMatchCreated);
  Matchmaker().OnTicketAssigned.Add(this, &GameServerConnector::OnTicketAssigned);
  Matchmaker().OnTicketUnassigned.Add(this, &GameServerConnector::OnTicketUnassigned);
  TesselManager::Inst()->Rooms->Room.AddListener({this, &GameServerConnector::OnRoomUpdated}, true);
}

void GameServerConnector::OnSceneLoading(const Text& sceneName) {
  if (sceneName == kMenu) Disconnect();
}

void GameServerConnector::OnEachFrame() {
  m_Match.NoticeSleep();
  if (Clock::RealDelta() > kNap) OnWoken();
  // The backend sees the end of a server at once. Without its word the picture would stand still for long.
  if (IsAway() && m_Match.IsDead(net::NetworkClient::Connection()->lastMessageTime))
    net::NetworkClient::Connection()->Disconnect(net::EndReason::Lost);

  if (startLocalMatchTimestamp == 0 || Clock::Real() < startLocalMatchTimestamp) return;
  if (!IsSceneSettled() || Attention::IsTaken(Attention::ToCallBots)) return;
  startLocalMatchTimestamp = 0;
  if (Search().State() == SearchState::Searching && Matchmaker().Ticket()->users.Count() == 1) StartLocalMatch();
}

// ---- Against bots

void GameServerConnector::AwaitOthers() { startLocalMatchTimestamp = Clock::Real() + MatchHost::SecondsUntilBots(); }
void GameServerConnector::StartLocalMatch() { MatchHost::Inst()->CallBots({this, &GameServerConnector::AwaitOthers}); }
bool GameServerConnector::tryingToStartALocalMatch() { return Search().State() == SearchState::CallingBots; }

const Ref<GameplaySettings>& GameServerConnector::gameplaySettings() { return MatchHost::Inst()->gameplaySettings; }
const Ref<GameNetworkManager>& GameServerConnector::networkManagerPrefab() {
  return MatchHost::Inst()->networkManagerPrefab;
}
List<Text>& GameServerConnector::localGamePreferedSceneIds() { return MatchHost::Inst()->preferredArenas; }
void GameServerConnector::StartLocalMatch(const Text& modeId) { MatchHost::Inst()->StartMatch(modeId); }

// ---- From a ticket to a match

void GameServerConnector::OnMatchCreated(const Shared<tessel::Ticket>& ticket) {
  if (!ticket || !ticket->assignedMatch) return Log::Error("Endpoint is null");
  if (*LocalPlayerInfo::TicketID == ticket->id && m_Match.IsUnderWay()) return;  // heard twice
  *LocalPlayerInfo::TicketID = ticket->id;
  m_Match.OnMade();
  if (IsSceneSettled() && !Attention::IsTaken(Attention::ToJoinOthers) && !HasJustWoken())
    return JoinOthers(ticket->assignedMatch->endpoint);
  Start(JoinTicketsMatch(ticket));  // the others of a room don't wait until he is back in the menu
}

void GameServerConnector::OnTicketAssigned(const Shared<tessel::Ticket>& ticket) {
  if (!ticket->assignedMatch) return AwaitOthers();
  if (std::exchange(*LocalPlayerInfo::TicketID, ticket->id) != ticket->id) m_Match.OnOtherExpected();
  Start(JoinTicketsMatch(ticket));
}

void GameServerConnector::OnTicketUnassigned(const Shared<tessel::Ticket>& ticket) {
  if (!IsLoggedIn()) return;
  if (ticket->assignedMatch && ticket->assignedMatch->endpoint == m_Match.Endpoint()) m_Match.OnGone();
  Text& own = *LocalPlayerInfo::TicketID;
  if (own == ticket->id) own = services::FleetAllocation::WithoutSecret(own);  // it has served
}

// What came while his game slept may be long over. If so, the line that brought it ends in the next moment, and the
// backend is asked anew. Once it has answered on that line, its word holds.
void GameServerConnector::OnWoken() {
  m_WokeAt = Clock::Real();
  if (!IsLoggedIn()) return;
  tessel::NetworkClient& client = *TesselManager::Inst()->Client->Client;
  if (client.Connection) client.KeepAlive->Ping(*client.Connection);
}

bool GameServerConnector::HasJustWoken() const {
  constexpr double kLongestDelay = 60;  // s, in which the network still brings it
  if (Clock::RealDelta() > kNap) return true;
  const auto& line = TesselManager::Inst()->Client->Client->Connection;
  return Clock::Real() - m_WokeAt < kLongestDelay && line && line->currentPingAttempts > 0;
}

// A reward is seen to its end, but the others of the next match don't wait for ever.
Routine GameServerConnector::AwaitLeisure() {
  constexpr double kLongestReward = 15, kAfterAd = 4, kMoment = 1;  // s
  if (HasJustWoken()) co_await RealSeconds(kMoment);
  double end = Clock::Real() + kLongestReward;
  while (!IsSceneSettled() || (Attention::IsTaken(Attention::ToJoinOthers) && Clock::Real() < end)) {
    if (Attention::IsTaken(Attention::Ad)) end = std::max(end, Clock::Real() + kAfterAd);  // it may double his reward
    co_await NextFrame();
  }
}

Routine GameServerConnector::JoinTicketsMatch(Shared<tessel::Ticket> ticket) {
  co_await AwaitLeisure();
  // The match has ended meanwhile, or its room has removed him.
  const Shared<tessel::Ticket>& own = Matchmaker().Ticket();  // perhaps fetched again
  if (!own || own->id != ticket->id || LocalPlayerInfo::TicketID->IsEmpty()) co_return;
  const Text& endpoint = ticket->assignedMatch->endpoint;
  if (m_Match.HasLeft(endpoint)) co_return GiveTicketBack();  // the backend hasn't heard of it
  // Perhaps only the line to the backend was lost, or his room has brought him here.
  if (IsAway() || m_Match.IsUnderWayTo(endpoint)) co_return;
  GameEvents::OnMatchReconnect->RaiseGuarded();
  JoinOthers(endpoint);
}

// ---- From a room to a match

void GameServerConnector::OnRoomUpdated(const Shared<RoomModel>& room) {
  Text playerId = LocalPlayerInfo::PlayerID();
  Text& ticketId = *LocalPlayerInfo::TicketID;
  if (RoomSpot spot = room ? RoomExtensions::TryGetSpot(room->groups, playerId) : RoomSpot()) {
    // One for all of a side. While he has a match, his pass holds, though he may have changed sides since.
    const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
    const bool isPass = ticket && ticket->assignedMatch && ticket->id == ticketId;
    if (!isPass) ticketId = RoomExtensions::TicketOf(spot.groupIdx);
  } else if (ticketId.StartsWith("room") && !m_Match.MayGoOn(Witness())) {
    // Whoever is late for the match of a room that he isn't in any more doesn't come.
    if (IsLoggedIn()) Search().GiveBack(ticketId);
    ticketId = Text();
  }

  // Without an address he plays on another one of his devices.
  bool isInMatch =
      room && room->state == RoomState::InMatch && room->assignedMatch && !room->assignedMatch->endpoint.IsEmpty();
  bool wasInMatch = std::exchange(m_WasRoomInMatch, isInMatch);
  if (room && !isInMatch) m_Match.OnOtherExpected();
  if (isInMatch && !wasInMatch && room->assignedMatch->userIds.Contains(playerId))
    Start(JoinRoomsMatch(room->assignedMatch->endpoint));
}

Routine GameServerConnector::JoinRoomsMatch(Text endpoint) {
  co_await AwaitLeisure();
  // Perhaps only the line to the backend was lost, or his ticket has brought him here.
  if (m_Match.HasLeft(endpoint) || m_Match.IsUnderWayTo(endpoint)) co_return;
  if (m_WasRoomInMatch && TesselManager::Inst()->Rooms->Room.Value->assignedMatch->endpoint == endpoint)
    JoinOthers(endpoint);
}

// ---- In

// Whoever tries a hero meanwhile is taken along from the practice room, and who lingers from his last match's arena.
void GameServerConnector::JoinOthers(const Text& endpoint) {
  Stop(m_Return);
  if (!net::NetworkServer::IsActive() && !IsAtResult()) return Connect(endpoint);
  if (GameUI::HasInstanceCheck()) DestroyNow(GameUI::Inst()->GetObject());  // it would lead to the menu
  Disconnect();
  ChangeTo(endpoint);
}

void GameServerConnector::ChangeTo(const Text& endpoint) {
  auto go = [=, this] {
    if (!m_Match.IsUnderWayTo(endpoint)) Connect(endpoint);  // ticket and room may both have sent him
  };
  UISceneLoader::LoadScene(kNowhere, {this, go});
}

void GameServerConnector::Connect(const Text& endpoint) {
  if (endpoint.IsEmpty()) return Log::Error("Endpoint is null");
  if (*GameNetworkManager::Inst) {
    if (net::NetworkClient::IsActive()) return Log::Error("Already have a connection");
    Log::Warning("There was a Network Manager created already");
    DestroyNow((*GameNetworkManager::Inst)->GetObject());
  }
  m_Match.OnCalled(endpoint);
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
  Ref<GameNetworkManager> manager = Clone(networkManagerPrefab());
  manager->InitializeSingleton();
  manager->StartClient(TesselAuth::WayTo(endpoint));
}

// ---- Out, and perhaps back

bool GameServerConnector::IsBack() const { return m_Match.State() == AwayState::Back; }

bool GameServerConnector::IsAwaited() const {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
  return ticket && ticket->assignedMatch && !m_Match.HasLeft(ticket->assignedMatch->endpoint);
}

AwayWitness GameServerConnector::Witness() const {
  if (!TesselManager::HasInstanceCheck()) return AwayWitness::Nobody;
  // One without an address is played on another of his devices.
  auto isIt = [&](const auto& match) {
    return match && !match->endpoint.IsEmpty() && match->endpoint == m_Match.Endpoint();
  };
  const Shared<tessel::Ticket>& ticket = Matchmaker().Ticket();
  if (ticket && isIt(ticket->assignedMatch)) return AwayWitness::Ticket;
  const Shared<RoomModel>& room = TesselManager::Inst()->Rooms->Room.Value;
  if (room && room->state == RoomState::InMatch && isIt(room->assignedMatch)) return AwayWitness::Room;
  return TesselManager::Inst()->Client->Auth->IsLoggedIn() ? AwayWitness::Nobody : AwayWitness::Unknown;
}

// Not for one from whose room he was removed, or that is played on another of his devices and so has no address.
bool GameServerConnector::IsSettingOut() const {
  return m_Match.State() == AwayState::None && IsAwaited() && !LocalPlayerInfo::TicketID->IsEmpty() &&
         !Matchmaker().Ticket()->assignedMatch->endpoint.IsEmpty();
}

// He doesn't come back: he may search for another match, and friends may invite him.
void GameServerConnector::GiveTicketBack() {
  if (Witness() == AwayWitness::Ticket) Search().GiveBack(Matchmaker().Ticket()->id);
}

void GameServerConnector::Disconnect() {
  Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
  if (manager && net::NetworkServer::IsActive())
    manager->StopHost();
  else if (manager && net::NetworkClient::IsActive())
    manager->StopClient();
  if (ServerInputManager::HasInstance()) Destroy(ServerInputManager::Inst()->GetObject());
  if (manager) Destroy(manager->GetObject());
}

// Also when no match server answered. In an arena the way out comes first.
void GameServerConnector::OnClientDisconnected(net::Connection* host) {
  const net::EndReason why = host->endReason;
  m_Match.NoticeSleep();
  m_Match.OnLineEnded(why);
  if ((why == net::EndReason::Left && !App::IsQuitting()) || why == net::EndReason::OtherVersion) GiveTicketBack();
  if (UISceneLoader::IsLoading()) return;
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Hide();
  if (Scenes::ActiveName() == kMenu)
    TakeBackOrTell(why)();
  else if (Scenes::ActiveName() == kNowhere && why != net::EndReason::Left)
    ExitToMenu(why);
}

void GameServerConnector::ExitToMenu(net::EndReason why) {
  Disconnect();
  // Perhaps a match has been made for him while he was at the last one's result.
  if (IsSettingOut()) return ChangeTo(Matchmaker().Ticket()->assignedMatch->endpoint);
  if (Callback<> news = TakeBackOrTell(why)) UISceneLoader::LoadScene(kMenu, news);
}

// What he reads in the menu, unless he is on his way back.
Callback<> GameServerConnector::TakeBackOrTell(net::EndReason why) {
  constexpr float kSeconds = 5;
  Stop(m_Return);
  const WayOut way = m_Match.FindWayOut(why, Witness());
  switch (way) {
    case WayOut::Back:
    case WayOut::BackAfterPause:
      m_Return = Start(Return(way == WayOut::BackAfterPause));
      return {};
    case WayOut::HomeAdvised:
      GiveTicketBack();  // he can't get there, and his team would wait for its end
      return [] { TesselManager::Inst()->Error->TellUnreachable("#match_unreachable"); };
    case WayOut::HomeSilently:
      return [] {};
    case WayOut::Home:
      break;
  }
  // "-join" tries until the host is there.
  if (why == net::EndReason::Lost && WorldSettings::Current->HasArgument("-join")) return [] {};
  return [=] {
    if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(TextOf(why)).SetCloseTimer(kSeconds).Open();
  };
}

Routine GameServerConnector::Return(bool mustWait) {
  constexpr double kPause = 4;  // s
  if (Scenes::ActiveName() != kMenu && Scenes::ActiveName() != kNowhere) {
    UISceneLoader::LoadScene(kNowhere);
    TellOfReturn();
    co_await Until([] { return !UISceneLoader::IsLoading(); });
  }
  if (mustWait) {
    if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Show();
    TellOfReturn();
    co_await RealSeconds(kPause);
    if (!m_Match.MayGoOn(Witness())) co_return ExitToMenu(net::EndReason::Lost);
  }
  Connect(m_Match.Endpoint());
  TellOfReturn();
  co_await Until([] { return NetworkPlayer::HasLocal() && (*NetworkPlayer::Local)->HasData(); });
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(kIsBack).Open();
}

}  // namespace game
