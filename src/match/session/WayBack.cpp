// How a player comes back to a match whose line has broken.
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/world/Clock.h"
#include "match/players/NetworkPlayer.h"
#include "match/session/GameServerConnector.h"
#include "models/RoomModel.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "services/Fleet.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

// The host refuses him for ten seconds, while it still believes in the old line.
constexpr int kMostReturns = 3;                 // to one match
constexpr double kPause = 4;                    // s between them
constexpr double kDeadSilence = 2;              // s; of a host whose end the backend has told
constexpr int64_t kLongestMatch = 10 * 60'000;  // ms, with all its pauses

const LocalizedKey kReturning = "#returning_to_match", kIsBack = "#back_in_match";

bool NamesServer(const auto& match, const Text& endpoint) { return match && match->endpoint == endpoint; }

void TellOfWay() {
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->ShowTip(kReturning);
}

}  // namespace

// Ticket and room say so. Without a line to the backend nobody can, and it is worth a try.
bool GameServerConnector::IsMatchOn() const {
  if (m_Endpoint.IsEmpty() || m_GoneSince > 0 || !TesselManager::HasInstanceCheck()) return false;
  TesselManager& session = *TesselManager::Inst();
  if (!session.Client->Auth->IsLoggedIn()) return true;
  const Shared<tessel::Ticket>& ticket = session.Client->Matchmaker->Ticket();
  return (ticket && NamesServer(ticket->assignedMatch, m_Endpoint)) || IsRoomsMatchOn();
}

bool GameServerConnector::IsRoomsMatchOn() const {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<RoomModel>& room = TesselManager::Inst()->Rooms->Room.Value;
  return room && room->state == RoomState::InMatch && NamesServer(room->assignedMatch, m_Endpoint);
}

// His room still leads him to the match that he has left in an earlier run, whose host refuses him.
net::EndReason GameServerConnector::TrueReason(net::EndReason told) const {
  const bool hasLeft = told == net::EndReason::Expelled && !m_IsBack && !IsAwaited() && IsRoomsMatchOn();
  return hasLeft ? net::EndReason::Left : told;
}

// Where UDP is blocked, the host seems silent from the start, while the backend answers. One that has died is told of
// at once.
bool GameServerConnector::IsOutOfReach(net::EndReason why) const {
  constexpr double kSilence = 5;  // s
  return why == net::EndReason::Lost && !m_WasIn && Clock::Real() - m_CalledAt >= kSilence && Errands::IsSignedIn();
}

// A host that has never answered can't be reached from here. One that refuses him at once, while no ticket leads there,
// knows him no more: he has left in an earlier run.
bool GameServerConnector::TryReturn(net::EndReason why) {
  using enum net::EndReason;
  bool isWanted = why == Lost       ? m_WasIn
                  : why == Expelled ? m_IsBack || IsAwaited()
                                    : why != Left && why != Ended && why != OtherVersion;
  m_IsReturning = isWanted && m_Returns < kMostReturns && IsMatchOn();
  if (!m_IsReturning) return false;
  bool mustWait = m_Returns++ > 0 || why == Expelled;
  Callback<> begin{this, [=, this] { Start(Return(mustWait)); }};
  bool isArena = Scenes::ActiveName() != "MainMenu" && Scenes::ActiveName() != kNowhere;
  isArena ? UISceneLoader::LoadScene(kNowhere, begin) : begin();
  TellOfWay();
  return true;
}

bool GameServerConnector::IsAwaited() const {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<tessel::Ticket>& ticket = TesselManager::Inst()->Client->Matchmaker->Ticket();
  return ticket && ticket->assignedMatch && !HasLeft(ticket->assignedMatch->endpoint);
}

bool GameServerConnector::IsBack() const { return m_IsBack && !net::NetworkServer::IsActive(); }

Routine GameServerConnector::Return(bool mustWait) {
  if (mustWait) {
    if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Show();
    TellOfWay();
    co_await RealSeconds(kPause);
    if (m_IsReturning && !IsMatchOn()) co_return ExitToMenu(net::EndReason::Lost);
  }
  if (!m_IsReturning) co_return;  // he has another match
  Connect(m_Endpoint);
  TellOfWay();
  auto isIn = [] { return NetworkPlayer::HasLocal() && (*NetworkPlayer::Local)->HasData(); };
  co_await Until([=, this] { return !m_IsReturning || isIn(); });
  if (!std::exchange(m_IsReturning, false)) co_return;
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(kIsBack).Open();
}

// Whoever wakes after hours finds yesterday's match over, though nobody has told him yet.
void GameServerConnector::NoticeSleep() {
  const int64_t now = Clock::UtcMs();
  if (std::abs(now - std::exchange(m_AwakeUtc, now)) > kLongestMatch) m_GoneSince = Clock::Now();
}

// The backend sees the end of a server at once. Without its word the picture would stand still for long.
void GameServerConnector::LeaveDeadMatch() {
  net::Connection* host = net::NetworkClient::Connection();
  if (m_GoneSince == 0 || !host || net::NetworkServer::IsActive()) return;
  if (Clock::Now() - std::max(m_GoneSince, host->lastMessageTime) > kDeadSilence)
    host->Disconnect(net::EndReason::Lost);
}

// He doesn't come back: he may search for another match, and friends may invite him.
void GameServerConnector::GiveTicketBack() {
  if (!TesselManager::HasInstanceCheck()) return;
  const Shared<tessel::Ticket>& ticket = TesselManager::Inst()->Client->Matchmaker->Ticket();
  if (ticket && NamesServer(ticket->assignedMatch, m_Endpoint)) TesselManager::Inst()->Search->GiveBack(ticket->id);
}

void GameServerConnector::OnTicketUnassigned(const Shared<tessel::Ticket>& ticket) {
  // Else only the line to the backend is gone, or the session ends.
  if (!TesselManager::HasInstanceCheck() || !TesselManager::Inst()->Client->Auth->IsLoggedIn()) return;
  if (NamesServer(ticket->assignedMatch, m_Endpoint)) m_GoneSince = Clock::Now();
  Text& own = *LocalPlayerInfo::TicketID;
  if (own == ticket->id) own = services::FleetAllocation::WithoutSecret(own);  // it has served
}

}  // namespace game
