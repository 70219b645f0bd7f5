/*
 * Keeps a row for each friend in step with the session's friends, and offers to end a friendship.
 * Events about profiles go through AddOrUpdate or Remove, which both finish with Rebuild for
 * order, numbers and the empty note; events about sessions touch just the one row in UpdateState.
 * A click on a row stores it in selected and puts the options panel beside it. The remove button
 * then works on selected, asks for confirmation and passes the id to EndFriendship.
 */
#include "menu/social/friends/FriendList.h"

#include "backend/protocol/Payloads.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"
#include "menu/social/Social.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIGestureManager.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/PlayerName.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(FriendList);

namespace {

using SortBy = FriendList::SortBy;

// Equal ones go by their ids, so that they don't swap at each showing.
bool IsBefore(SortBy sorting, const PlayerProfileModel& a, const PlayerProfileModel& b) {
  // Names are compared without regard to case, so "Bob" and "bob" tie and their ids decide.
  std::strong_ordering order = sorting == SortBy::AlphabeticalNames
                                   ? a.displayName.FoldCase() <=> b.displayName.FoldCase()
                                   : a.stats->totalTrophies <=> b.stats->totalTrophies;
  // Ties are settled before the direction is applied, so ids ascend in the descending order too.
  // With 500 and 300 trophies order is greater, which puts 500 first for DescendingTotalTrophies
  // and last for AscendingTotalTrophies.
  if (order == 0) return a.id < b.id;
  return sorting == SortBy::DescendingTotalTrophies ? order > 0 : order < 0;
}

void EndFriendship(const Text& friendId) {
  // The other one is told, and the event raised, in the callback of the removal, not before it.
  // The id is captured by value for that later moment.
  Social::Friends().RemoveFriend(friendId, [friendId] {
    const UserDataModel& me = *TesselManager::Inst()->User->Data.Value;
    Social::Friends().SendFriendRemovedMessage(friendId, {.displayName = me.displayName, .avatarUrl = me.avatarUrl});
    GameEvents::OnFriendRemoved->RaiseGuarded(friendId);
  });
}

}  // namespace

void FriendList::OnSceneStart() {
  TesselFriends& friends = Social::Friends();
  UIGestureManager::OnAnyEvent->Add(this, &FriendList::OnGestureEvent);
  Screen::OnResized->Add(this, [this] { friendOptions->Hide(); });  // his row is elsewhere now
  friends.OnAdded.Add(this, &FriendList::AddOrUpdate);
  friends.OnUpdated.Add(this, &FriendList::AddOrUpdate);
  friends.OnRemoved.Add(this, &FriendList::Remove);
  friends.OnFriendSessionStateChanged.Add(this, &FriendList::UpdateState);
  friends.OnFriendLastSessionUtcChanged.Add(this, &FriendList::UpdateState);
  // On showing, the rows are first drawn from the profiles at hand, and fresh ones are asked for
  // after that.
  parentElement->onShowKadraEvents.Add(this, &FriendList::UpdateVisualization);
  parentElement->onShowKadraEvents.Add(&friends, &TesselFriends::FetchProfiles);
  removeFriendButton->onClickKadraEvent.Add(this, &FriendList::OnRemoveFriendClick);
  // Friends known before the listeners were added raise no event here, so they are drawn now.
  UpdateVisualization();
}

// ---- The rows

Ref<FriendProfileVisualizer> FriendList::Create(const Text& playerId) {
  FriendProfileVisualizer* element = ListVisualizerBase::Create(playerId).Get();
  // The handler sits on the row's own button and is given the row itself, which OnSelect keeps and
  // measures.
  element->Get<UIButtonBase>()->onClickKadraEvent.Add(this, [=, this] { OnSelect(element); });
  return element;
}

void FriendList::UpdateVisualization() {
  Profiles all;
  for (const auto& [id, profile] : Social::Friends().Profiles) all.Add(profile);
  AddOrUpdate(all);
}

void FriendList::AddOrUpdate(const Profiles& profiles) {
  for (const Shared<PlayerProfileModel>& profile : profiles) {
    GetOrCreate(profile->id)->Visualize(profile);
    // A state that came before its row existed was dropped by UpdateState, so it is applied now
    // from the stored ones.
    if (Shared<FriendState> state = Social::Friends().States.Get(profile->id)) UpdateState(state);
  }
  Rebuild();
}

void FriendList::Remove(const Profiles& profiles) {
  for (const Shared<PlayerProfileModel>& profile : profiles) Destroy(profile->id);
  Rebuild();
}

void FriendList::UpdateState(const Shared<FriendState>& state) {
  Ref<FriendProfileVisualizer> element = Get(state->userId);
  // States may come for somebody who has no row yet; AddOrUpdate catches up on them.
  if (!element) return;
  bool isOnline = state->session == tessel::SessionState::LoggedIn;
  isOnline ? element->SetSessionOnline() : element->SetLastSessionTimestamp(state->lastSessionUtc);
}

void FriendList::Rebuild() {
  // With None the rows stay in the order in which Spawned holds them.
  if (sorting != SortBy::None)
    std::ranges::sort(Spawned,
                      [this](const auto& a, const auto& b) { return IsBefore(sorting, *a->Profile(), *b->Profile()); });
  // Positions are given to all rows again, since one added, removed or sorted row shifts the
  // others.
  for (int i = 0; i < Spawned.Count(); ++i) Spawned[i]->SetPosition(i);
  if (emptyNote) emptyNote->SetActive(Spawned.IsEmpty());
}

// ---- One friend's options

void FriendList::OnSelect(FriendProfileVisualizer* element) {
  // While the panel is open, a click on another row doesn't change selected, so the options can't
  // pass to a different friend under the player's finger.
  if (friendOptions->IsVisible()) return;
  selected = element;
  UiRect& panel = *friendOptions->Get<UiRect>();
  auto own = panel.WorldCorners(), screen = panel.Parent()->Get<UiRect>()->WorldCorners();
  // Corner 0 is the bottom and corner 2 the top. With a parent from 0 to 1000 and a panel 200
  // high, half is 100 and the centre stays within 100 to 900, so a row at 960 puts the panel at
  // 900. The panel must not be taller than its parent, as std::clamp needs ordered bounds.
  float half = (own[2].y - own[0].y) / 2;
  Vector3 place = panel.Position();
  place.y = std::clamp(element->GetTransform()->Position().y, screen[0].y + half, screen[2].y - half);
  panel.SetPosition(place);
  friendOptions->Show();
}

void FriendList::OnGestureEvent(const GestureEvent&) {
  constexpr double kOpeningTap = 0.1;  // s
  // The tap that opens the panel is itself a gesture and would close it again at once. A gesture
  // 0.05 s after the panel became visible is ignored, one after 0.3 s hides it.
  if (friendOptions->State() == ElementState::Visiable && Clock::Real() - friendOptions->StateTimestamp() > kOpeningTap)
    friendOptions->Hide();
}

void FriendList::OnRemoveFriendClick() {
  if (!selected) return;
  const PlayerProfileModel& profile = *selected->Profile();
  // The id is copied into the Yes button, so the popup acts on the friend it names even if
  // selected changes while it is open.
  UIPopup::Main()
      ->Clear()
      .AddTextValue(Format(removeFriendConfirmation.Value(), PlayerName::Coloured(profile.displayName, "#5BA2F5")))
      .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
      .AddButton(
          LoKeys::Yes, [id = profile.id] { EndFriendship(id); }, ButtonStyle::Yellow)
      .Open();
}

}  // namespace game
