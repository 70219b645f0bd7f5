/*
 * Runs the standings of a race: it gives each runner a prepared row of his team, then keeps the
 * rows filled and in order. Changes of match status or of a player's team lead to TryActivate,
 * which binds the rows and subscribes Refresh to the progress list. Stop undoes both, and Refresh
 * itself goes through Stop and TryActivate when a shown runner has left the list.
 */
#include "match/presentation/hud/race/PlayerProgressUI.h"

#include "engine/base/Format.h"
#include "engine/world/Transform.h"
#include "foundation/core/Tools.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/race/PlayerProgressElementUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/race/PlayerProgress.h"

namespace game {

REGISTER(PlayerProgressUI);

namespace {

bool IsRaceRunning() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  return match && match->MatchStatus() == MatchStatus::Active && match->GameplayMode() == GameplayMode::Race;
}

}  // namespace

void PlayerProgressUI::OnInitialize() {
  if (disabled) return;
  ModeEventsBase::OnMatchStatusChange->Add(this, &PlayerProgressUI::OnMatchStatusChange);
  ModeEventsBase::OnPlayerTeamChanged->Add(this, &PlayerProgressUI::OnPlayerTeamChanged);
}

void PlayerProgressUI::OnMatchStatusChange(MatchStatus, MatchStatus) {
  if (IsRaceRunning())
    TryActivate();
  else
    Stop();
}

void PlayerProgressUI::OnPlayerTeamChanged(PlayerData*, uint8_t) {
  if (IsRaceRunning()) TryActivate();
}

bool PlayerProgressUI::TryActivate() {
  auto lacksTeam = [](const PlayerData& player) { return player.TeamID() == Team::UNSET; };
  // Whoever comes late hears of the match before its runners, and of himself last.
  if (!LocalRecord() || Tools::Exists(*PlayerData::Created, lacksTeam)) return false;
  // Team changes call this again during the race; an active display must neither bind its runners
  // twice nor subscribe twice.
  if (std::exchange(active, true)) return true;
  // Refresh and IsAnybodyGone look at active rows only, so rows without a runner must be hidden
  // before AddRow shows the others.
  for (const Ref<PlayerProgressElementUI>& row : elements) row->GetObject()->SetActive(false);
  for (PlayerData& player : *PlayerData::Created) AddRow(player);
  GetObject()->SetActive(true);
  PlayerProgress::OnListUpdated->Add(this, &PlayerProgressUI::Refresh);
  return true;
}

void PlayerProgressUI::AddRow(PlayerData& player) {
  // A row fits one team only, so a runner can go without one while the other team still has free
  // rows.
  auto isFree = [&](const auto& row) { return !row->TargetPlayer && row->targetTeamId == player.TeamID(); };
  if (const Ref<PlayerProgressElementUI>* row = elements.Find(isFree))
    (*row)->Init(&player);
  else
    Log::Error(Format("Unable to find player progress element {0}", player.TeamID()));
}

void PlayerProgressUI::Stop() {
  if (!std::exchange(active, false)) return;
  for (const Ref<PlayerProgressElementUI>& row : elements) row->Clear();
  GetObject()->SetActive(false);
  PlayerProgress::OnListUpdated->Remove(this, &PlayerProgressUI::Refresh);
}

// Another one has taken his place.
bool PlayerProgressUI::IsAnybodyGone() const {
  return elements.Find([](const Ref<PlayerProgressElementUI>& row) {
    return row->GetObject()->IsActive() && !PlayerProgress::Get(row->TargetPlayer);
  }) != nullptr;
}

void PlayerProgressUI::Refresh() {
  if (IsAnybodyGone()) {
    Stop();
    // If somebody has no team just now, the standings stay hidden until a later team or status
    // change activates them.
    if (!TryActivate()) return;
  }
  for (const Ref<PlayerProgressElementUI>& row : elements)
    if (row->GetObject()->IsActive()) row->Refresh();
  // Hidden rows are sorted too, by the index they last had, which does not show.
  std::ranges::sort(elements, {}, [](const auto& row) { return row->ProgressIndex; });
  if (!sortSiblings) return;
  // Going backwards, the leader is moved last and so ends up first: for A, B, C the moves are C,
  // B, A and the order is A, B, C. With MoveToLast the same walk leaves C, B, A.
  for (int i = elements.Count(); i-- > 0;) {
    Transform* row = elements[i]->GetTransform();
    reverseSorting ? row->MoveToLast() : row->MoveToFirst();
  }
}

}  // namespace game
