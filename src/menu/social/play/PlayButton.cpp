#include "menu/social/play/PlayButton.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "match/session/GameServerConnector.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/SelectGameModesButton.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/Session.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/FirstSteps.h"
#include "online/ping/PingRegionManager.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButton.h"
#include "ui/localization/PlayerName.h"
#include "ui/numbers/UITimerText.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(PlayButton);

namespace {

using Session::Matchmaker;

constexpr float kLongestCount = 999;  // s

void Notify(const Text& text) { UIPopup::Notification()->Clear().SetTitleValue(text).Open(); }
void Notify(const LocalizedKey& key) { Notify(key.Value()); }

// Not before its members are known.
bool HoldsWholeTeam(const Shared<tessel::Ticket>& ticket, const tessel::Group& team) {
  if (!team.Members.Contains(LocalPlayerInfo::PlayerID())) return true;
  if (!ticket) return team.Members.Count() == 1;  // bots are on their way to him
  auto isMember = [&](const Shared<tessel::UserProfile>& user) { return team.Members.Contains(user->userId); };
  return ticket->users.Count() == team.Members.Count() && std::ranges::all_of(ticket->users, isMember);
}

}  // namespace

// ---- How things stand

TesselTeams& PlayButton::Teams() { return *TesselManager::Inst()->Teams; }
MatchSearch& PlayButton::Search() { return Session::Search(); }
PlayButton::Status& PlayButton::MyStatus() { return *Teams().MyStatus; }
bool PlayButton::InTeam() { return bool(Teams().Current); }
bool PlayButton::IsLeader() { return Teams().MayStart(); }
bool PlayButton::ImReady() { return MyStatus().ImReady; }
bool PlayButton::IsMatchmaking() { return Search().IsOn(); }

void PlayButton::UpdateHero() {
  if (Shared<InventoryHero> hero = TesselManager::Inst()->Inventory->Heroes.Find(MyStatus().characterId))
    MyStatus().SetCharacterLevel(hero->lvl).SetCharacterTrophies(hero->trophy);
  Teams().PublishMyStatus();
}

// ---- The button

Ref<UIButton> PlayButton::Button() const { return Get<UIButton>(); }

void PlayButton::OnSceneStart() {
  ComeHome();
  UpdateHero();
  if (timer) timer->GetObject()->SetActive(false);
  Button()->onClickKadraEvent.Add(this, &PlayButton::OnClicked);
  Search().OnChanged.Add(this, &PlayButton::OnSearchChanged);
  // Nobody is ready for the next match before he has come back from this one.
  Matchmaker().OnMatchCreated.Add(this, [](const auto&) {
    if (TesselManager::HasInstanceCheck()) Teams().SetReady(false);
  });
  if (UILoadingWindow::HasInstanceCheck())
    UILoadingWindow::Inst()->OnInvisible.Add(this, [this] {
      if (m_IsComingHome && TesselManager::HasInstanceCheck()) OnSearchChanged();
    });
  Teams().OnJoined.Add(this, &PlayButton::OnTeamJoined);
  if (InTeam()) FollowTeam(Teams().Current);
  Teams().OnMemberStatusChanged.Add(this, [this](const Text& id, const auto&) { OnMemberStatusChanged(id); });
  Teams().OnCurrentLeaderChanged.Add(this, &PlayButton::OnLeaderChanged);
  Teams().OnLeft.Add(this, &PlayButton::OnTeamLeft);
  Refresh();
}

// A member comes back from a match ready for the next, though he may never have reached it, or gets his team back later
// than the menu. Whom the guide leads says so himself, since it needs his time and this button.
void PlayButton::ComeHome() {
  const bool isCutOff = !TesselManager::Inst()->Client->Auth->IsLoggedIn() || (!InTeam() && Teams().IsComingBack());
  const bool isOnHisWay = MenuManager::IsReady->Value && Attention::IsTaken(Attention::Loading);
  m_IsComingHome = isCutOff || isOnHisWay || GameServerConnector::Inst()->IsAwaited();
  MyStatus().SetReady(!m_IsComingHome && !IsLeader() && !*FirstSteps::Guide);
}

void PlayButton::Refresh() {
  bool isMatchmaking = IsMatchmaking(), isRed = isMatchmaking || ImReady();
  for (const Ref<Component>& part : enableOnMatchmaking) part->GetObject()->SetActive(isMatchmaking);
  buttonImage->sprite = isRed ? buttonRed : buttonYellow;
  if (isMatchmaking || IsLeader())
    label->SetKey(isRed ? matchingKey : startKey);
  else
    label->SetKey(isRed ? cancelKey : imReadyKey);
  if (showSecondsElapsed) RefreshTimer();
  TesselManager::Inst()->Friends->UpdateStatusGameState();
  MenuManager::Inst()->selectModeButton->Refresh();
}

void PlayButton::RefreshTimer() {
  timer->GetObject()->SetActive(IsMatchmaking());
  if (!IsMatchmaking())
    timer->Stop();
  else if (timer->State() != TimerState::Active)
    timer->Begin(Timekeeper::Stopwatch, kLongestCount);
}

void PlayButton::OnClicked() {
  if (!PingRegionManager::Inst()->IsReady()) return Notify(waitAMoment);
  UpdateHero();
  if (Search().IsInsistedOn()) return Search().Insist();
  if (GameServerConnector::Inst()->IsSettingOut()) return;
  if (IsMatchmaking() || (IsLeader() && ImReady())) {
    CancelIfAllowed();
  } else if (!IsLeader()) {
    Teams().SetReady(!ImReady());
  } else if (!CreateLocalMatch && !Errands::IsSignedIn()) {
    return Notify(waitAMoment);  // nobody would hear him, and his team isn't back either
  } else if (InTeam()) {
    SearchWithTeam();
  } else if (CreateLocalMatch) {
    GameServerConnector::Inst()->StartLocalMatch();
    return Teams().SetReady(true);
  } else {
    CreateTicket({});
  }
  Refresh();
}

// ---- The ticket

bool PlayButton::IsTeamReady() {
  Text missing;
  for (const Text& memberId : Teams().Current->Members) {
    Shared<Status> status = Teams().GetMemberStatus(memberId);
    if (memberId == LocalPlayerInfo::PlayerID() || (status && status->ImReady)) continue;
    missing += (missing.IsEmpty() ? "<br>" : ", ") + PlayerName::Coloured(status ? status->playerName : Text());
  }
  if (!missing.IsEmpty()) Notify(notEveryoneReady.Value() + missing);
  return missing.IsEmpty();
}

void PlayButton::SearchWithTeam() {
  if (!IsTeamReady()) return;
  List<Shared<Status>> statuses;
  for (const Text& memberId : Teams().Current->Members) statuses.Add(Teams().GetMemberStatus(memberId));
  CreateTicket(statuses);
}

// Whoever has taken it back before he could know of the start isn't drawn in. Later a broken line may say so, too.
void PlayButton::OnMemberStatusChanged(const Text& memberId) {
  constexpr double kLongestWay = 2;  // s
  if (memberId == LocalPlayerInfo::PlayerID()) return;
  if (!TesselManager::HasInstanceCheck() || !InTeam() || !IsLeader()) return;
  for (const Text& id : Teams().Current->Members)
    if (!Teams().GetMemberStatus(id)) return;  // after an outage they come one by one
  if (Search().IsWanted() && Clock::Real() - Search().StartedAt() < kLongestWay && !IsTeamReady()) TryCancelTicket();
}

void PlayButton::OnTeamJoined(const Shared<tessel::Group>& team) {
  FollowTeam(team);
  m_IsComingHome &= Teams().IsComingBack();
  if (m_IsComingHome) ComeHome();
}

void PlayButton::FollowTeam(const Shared<tessel::Group>& team) {
  team->OnMembersChanged.Add(this, [this](const auto&) { CheckTeam(); });
}

// The match would take those along who were there at its start, and leave the others behind.
void PlayButton::CheckTeam() {
  if (!TesselManager::HasInstanceCheck() || !IsMatchmaking() || !InTeam()) return;
  if (HoldsWholeTeam(Matchmaker().Ticket(), *Teams().Current)) return;
  Notify(teamHasChanged);
  if (Search().MayCancel()) TryCancelTicket();
}

// Means are cut to whole numbers. A region counts only if all have measured it.
Shared<tessel::SearchFields> PlayButton::SearchFieldsOf(const List<Shared<Status>>& statuses) {
  auto mean = [&](auto valueOf) {
    int64_t sum = 0;
    for (const Shared<Status>& status : statuses) sum += valueOf(*status);
    return double(sum / statuses.Count());
  };
  auto fields = Shared<tessel::SearchFields>::Make(tessel::SearchFields{.tags = Fresh});
  for (const Text& modeId : *EventsUI::SelectedGameEvents) fields->tags.Add(modeId);
  fields->doubleArgs.Set(TROPHIES, mean([](const Status& status) { return status.characterTrophies; }));
  for (const auto& [key, value] : statuses.First()->matchmakerIntArgs)
    if (std::ranges::all_of(statuses, [&](const auto& status) { return status->matchmakerIntArgs.Contains(key); }))
      fields->doubleArgs.Set(key, mean([&](const Status& status) { return *status.matchmakerIntArgs.Find(key); }));
  return fields;
}

void PlayButton::CreateTicket(const List<Shared<Status>>& statuses) {
  List<Shared<tessel::UserProfile>> users;
  auto add = [&](const Text& id) { users.Add(Shared<tessel::UserProfile>::Make(tessel::UserProfile{.userId = id})); };
  if (InTeam())
    for (const Text& memberId : Teams().Current->Members) add(memberId);
  else
    add(LocalPlayerInfo::PlayerID());
  auto tell = [](const tessel::ErrorResponse& error) { Notify(TesselError::AdviceFor(error.code)); };
  Search().Begin(users, SearchFieldsOf(statuses.IsEmpty() ? List<Shared<Status>>{Teams().MyStatus} : statuses),
                 {this, tell});
  matchmakingStartedSFX.Play();
}

void PlayButton::CancelIfAllowed() { Search().MayCancel() ? TryCancelTicket() : Notify(onlyleaderCanCancel); }

void PlayButton::TryCancelTicket() {
  if (!Matchmaker().Ticket()) {
    Log::Warning("No Ticket to cancel");
    Teams().SetReady(false);  // the one that is on its way he needn't see any more
  }
  Search().Cancel();
  Refresh();
}

// ---- What happens meanwhile

void PlayButton::OnSearchChanged() {
  const bool isAwaited = GameServerConnector::Inst()->IsAwaited();
  if (isAwaited || m_IsComingHome) ComeHome();
  if (!isAwaited && IsLeader() && !Search().IsUndecided()) MyStatus().SetReady(Search().IsWanted());
  Teams().PublishMyStatus();
  Refresh();
  CheckTeam();
}

// Also while the session ends. A member who has only lost his line, and didn't mean to leave, is as ready as before
// when he has his team back.
void PlayButton::OnTeamLeft(const Shared<tessel::Group>& team) {
  if (!TesselManager::HasInstanceCheck()) return;
  m_IsComingHome |= ImReady() && team->Leader != LocalPlayerInfo::PlayerID() && Teams().IsComingBack();
  Teams().SetReady(false);
  Refresh();
}

void PlayButton::OnLeaderChanged(const Text& leader, const Text& oldLeader) {
  if (!TesselManager::HasInstanceCheck()) return;
  if (leader == LocalPlayerInfo::PlayerID()) Teams().SetReady(IsMatchmaking());
  Refresh();
}

}  // namespace game
