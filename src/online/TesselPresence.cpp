#include "online/TesselPresence.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/PushMessages.h"
#include "backend/protocol/Statuses.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "online/MatchSearch.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"

namespace game {
namespace {

constexpr double kPause = 2;  // s, between two words of it

}  // namespace

void TesselPresence::OnInitialize() {
  tessel::TesselClient& client = *m_Manager->Client;
  client.Auth->OnLoggedIn.Add(this, [this] {
    m_IsAlone = true;
    m_IsTouched = false;
    m_NextWord = 0;
    if (std::exchange(m_IsBehind, false)) CatchUp();  // he may have taken it up after it had asked to log in
  });
  client.Client->Messages.AddListener<tessel::MultipleSessionsDetectedMessage>(this, [this](int, const auto&) {
    m_IsAlone = false;
    m_HasOthers = true;
    m_NextWord = 0;
  });
  client.Client->Messages.AddListener<tessel::DeviceInHandMessage>(this, [this](int, const auto&) {
    m_IsAlone = m_IsTouched = false;
    m_IsPutDown = true;
    m_NextWord = std::min(m_NextWord, Clock::Real() + kPause);
    NoteTicket();
  });
  m_Manager->Search->OnChanged.Add(this, &TesselPresence::NoteTicket);
  Input::OnPointer->Add(this, [this](const PointerEvent& event) {
    if (event.kind == PointerEvent::Down) OnTouched();
    if (event.kind == PointerEvent::Up || event.kind == PointerEvent::Cancel) OnReleased();
  });
  Input::OnKey->Add(this, [this](Key, bool isDown) {
    if (!isDown) return;
    OnTouched();
    OnReleased();  // the interface obeys keys as they go down
  });
}

Shared<tessel::CombinedDataParams> TesselPresence::WantedAtLogIn() const {
  auto wanted = Shared<tessel::CombinedDataParams>::Make(true);
  wanted->userInventory = !m_IsPutDown;
  return wanted;
}

// One that was put down without a ticket asks for none: if it is back first after an outage, it would take his match
// from the other one.
void TesselPresence::NoteTicket() {
  tessel::TesselClient& client = *m_Manager->Client;
  if (m_IsPutDown && !client.Auth->IsLoggedIn()) return;  // the log-out has taken the ticket away
  client.Matchmaker->AutoFetchTicket = !m_IsPutDown || client.Matchmaker->Ticket();
}

// Once is enough until he takes up another device.
void TesselPresence::OnTouched() {
  const tessel::Authentication& auth = *m_Manager->Client->Auth;
  const bool wasIdle = IsIdle();
  m_IsTouched = true;
  m_IsPutDown = false;
  NoteTicket();
  if (wasIdle) {
    m_Manager->Friends->MyStatus->IsUpdated = true;  // since the other one has told its own
    m_Manager->Friends->PublishMyStatus();
    m_Manager->Teams->PublishMyStatus(true);
    m_Manager->Rooms->PublishMyStatus(true);
    m_IsBehind = true;
  }
  if (Clock::Real() < m_NextWord || !auth.IsLoggedIn() || !auth.HearsOfHand()) return;
  m_NextWord = m_IsAlone ? std::numeric_limits<double>::max() : Clock::Real() + kPause;
  m_Manager->Client->Client->Send(tessel::DeviceInHandMessage());
  m_MayFindMatch = m_HasOthers;
}

// Before the interface hears of it: what the tap claims waits for the answer, or names what he saw.
void TesselPresence::OnReleased() {
  if (!m_Manager->Client->Auth->IsLoggedIn()) return;
  if (std::exchange(m_IsBehind, false)) CatchUp();
  tessel::Matchmaker& matchmaker = *m_Manager->Client->Matchmaker;
  if (std::exchange(m_MayFindMatch, false) && !matchmaker.Ticket())
    matchmaker.FetchTicket({}, m_Manager->Error->Unasked());
}

// Each device hears only what came of its own requests.
void TesselPresence::CatchUp() {
  tessel::CombinedDataParams wanted;
  wanted.userData = wanted.userInventory = wanted.friendProfiles = true;
  m_Manager->User->FetchCombinedData(wanted);
  m_Manager->Client->Groups->FetchUserMemberships({}, m_Manager->Error->Unasked());
  OnTakenUp.RaiseGuarded();
}

}  // namespace game
