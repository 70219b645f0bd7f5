/*
 * Runs the leaderboard window around whichever view is Current. A view that has its reply hands
 * itself to Visualize, which fills pooled rows, the player's own row, the standing and the paging
 * buttons; one that failed goes to ShowFailure. The manager also keeps defaultPlayerEntry, built
 * from the player's profile, which stands in when a reply has no usable entry for him and is
 * posted as his description whenever it changes. Avatars that arrive later are put into the rows
 * still waiting for them.
 */
#include "menu/social/boards/LeaderboardManager.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Leaderboards.h"
#include "engine/canvas/Image.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/boards/HeroLeaderboardVisualizer.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardEntryVisualizer.h"
#include "menu/social/boards/LeaderboardHistogram.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "menu/social/boards/PeriodLeaderboardVisualizer.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(LeaderboardManager);

namespace {

using Entry = Shared<tessel::LeaderboardEntry>;

// Each player once, and nobody who hasn't said who he is.
List<Entry> ListedEntries(const tessel::GetLeaderboardResponse& reply) {
  List<Entry> listed;
  Set<Text> seen;
  Text playerId = LocalPlayerInfo::PlayerID();
  // seen.Add comes last in the test, so an entry turned down for another reason doesn't mark its
  // player as seen, and a later, better one can still be listed. The player himself is listed only
  // with a rank.
  for (const auto* entries : {&reply.entries, &reply.searchResult})
    for (const Entry& entry : *entries)
      if (entry && !entry->desctiption.IsEmpty() && (entry->rank || entry->entityId != playerId) &&
          seen.Add(entry->entityId))
        listed.Add(entry);
  // Two lists were joined, so the ranks have to be put in order again; entries without a rank go
  // to the end.
  if (!reply.searchResult.IsAbsent())
    std::ranges::sort(listed, {}, [](const Entry& entry) { return entry->rank.value_or(INT_MAX); });
  return listed;
}

}  // namespace

LeaderboardManager& LeaderboardManager::Inst() { return *MenuManager::Inst()->leaderboardManager; }

List<Ref<LeaderboardVisualizer>> LeaderboardManager::Views() const {
  return {dailyTop, mvpTop, globalTop, localTop, heroTop};
}

void LeaderboardManager::OnInitialize() {
  TesselManager& session = *TesselManager::Inst();
  templateEntry->GetObject()->SetActive(false);
  defaultPlayerEntry = Shared<tessel::LeaderboardEntry>::Make();
  uiElement->onShowKadraEvents.Add(this, &LeaderboardManager::OnShow);
  uiElement->onHideKadraEvents.Add(this, [this] { friendsOnlyToggle->SetState(false); });
  friendsOnlyToggle->onStateChanged.Add(this, &LeaderboardManager::OnFriendsOnlyStateChange);
  histogramButton->onClickKadraEvent.Add(this, [this] { histogram->Visualize(); });
  paginationPrevButton->onClickKadraEvent.Add(this, [this] { Current->OnPaginationPrev(); });
  paginationNextButton->onClickKadraEvent.Add(this, [this] { Current->OnPaginationNext(); });
  session.IsReady.AddListener({this, &LeaderboardManager::OnTesselReady}, true);
  MenuManager::IsReady->AddListener({this, &LeaderboardManager::OnMenuReady}, true);
  session.User->Data.AddListener({this, &LeaderboardManager::UpdateDefaultEntry}, true);
  LocalPlayerInfo::OnCharacterSelected->Add(this, [this](const auto&) { UpdateDefaultEntry(); });
  LeaderboardClient::Inst()->OnAvatarDownloaded.Add(this, &LeaderboardManager::OnAvatarDownloaded);
}

void LeaderboardManager::OnTesselReady(bool isReady) {
  if (!isReady) return;
  for (const Ref<LeaderboardVisualizer>& view : Views()) view->OnTesselReady();
  UpdateDefaultEntry();
}

void LeaderboardManager::OnMenuReady(bool isReady) {
  if (!isReady) return;
  // Emptied before the views get ready, so that nothing they ask for then is answered with a reply
  // kept from earlier.
  LeaderboardClient::Inst()->CachedResults.clear();
  UpdateDefaultEntry();
  for (const Ref<LeaderboardVisualizer>& view : Views()) view->OnSceneReady();
}

void LeaderboardManager::OnShow() {
  // Before any view has reported, the daily board opens.
  Ref<LeaderboardVisualizer> view = Current ? Current : Ref<LeaderboardVisualizer>(dailyTop);
  view->Fetch(false);
}

void LeaderboardManager::FetchAgain() {
  // Without the window or a view there is nothing to refresh; OnShow fetches when it opens.
  if (uiElement->IsVisible() && Current) Current->Fetch(true);
}

// ---- The player's profile

uint64_t LeaderboardManager::CalculateHash(const List<Bytes>& values) {
  uint64_t hash = 0x2AAAAAAAAAAAAB67;
  for (const Bytes& value : values)
    for (uint8_t byte : value) hash = (hash + byte) * 0x2AAAAAAAAAAAAB6F;
  return hash;
}

void LeaderboardManager::UpdateDefaultEntry() {
  TesselManager& session = *TesselManager::Inst();
  const Shared<UserDataModel>& user = session.User->Data.Value;
  if (!user || !session.Client->Auth->IsLoggedIn()) return;  // a log-in under way brings the data
  auto describe = [this](const Text& field, const Text& value) {
    defaultPlayerEntry->desctiption.Set(field, tessel::Leaderboards::EncodeString(value));
  };
  defaultPlayerEntry->entityId = LocalPlayerInfo::PlayerID();
  // An empty name isn't written, which leaves a name described earlier in place.
  if (!user->displayName.IsEmpty()) describe(GD::Leaderboards::DESCR_NAME, user->displayName);
  describe(GD::Leaderboards::DESCR_AVATAR,
           user->avatarUrl.IsAbsent() ? LocalPlayerInfo::GetSelectedCharacter("h_panda") : user->avatarUrl);
  describe(GD::Leaderboards::DESCR_COUNTRY_CODE, LeaderboardUtility::OwnCountry());
  PostDescription();
}

// The id counts, too: the next account on this device may look the same.
void LeaderboardManager::PostDescription() {
  List<Bytes> values;
  for (const auto& [field, value] : defaultPlayerEntry->desctiption) values.Add(value);
  values.Add(tessel::Leaderboards::EncodeString(defaultPlayerEntry->entityId));
  Text hash = std::to_string(CalculateHash(values));
  // This session's hash goes first, and the stored one serves until there is one. An unchanged
  // profile is thus not posted again, though UpdateDefaultEntry runs on many occasions.
  if (hash == (m_PostedHash.IsEmpty() ? lastPostedDescriptionHash.Value() : m_PostedHash)) return;
  // Set before the reply, so that further updates meanwhile don't send the same profile twice. An
  // error clears it, and the next update tries again.
  m_PostedHash = hash;
  // The success handler is bound to the client, which lives over all scenes, so the hash is stored
  // even after this menu is gone. The error handler touches only this object and is bound to it.
  LeaderboardClient::Backend().PostLeaderboardEntityDescription(
      defaultPlayerEntry->entityId, defaultPlayerEntry->desctiption,
      {LeaderboardClient::Inst().Get(),
       [hash](const tessel::OkResponse&) { lastPostedDescriptionHash.SetValue(hash); }},
      {this, [this](const tessel::ErrorResponse&) { m_PostedHash = {}; }});
}

// ---- The list

void LeaderboardManager::Visualize(LeaderboardVisualizer* view) {
  // Set even while the window is hidden, so that OnShow later fetches this view.
  Current = view;
  if (!uiElement->IsVisible()) return;
  const tessel::GetLeaderboardResponse& reply = *view->leaderboard;
  ShowRows(reply);
  Entry own = LeaderboardUtility::FindOwnEntry(reply);
  // An entry without a description has no name or picture to show, so the local profile takes its
  // place, and the standing follows that entry's rank.
  if (!own || own->desctiption.IsEmpty()) own = defaultPlayerEntry;
  localPlayerEntry->Visualize(own, view->scoreFormat);
  ShowStanding(own->rank, reply.totalPlayerCount);
  // Has to follow ShowRows, which hides the paging row along with the old rows.
  ShowPagination();
  view->OnVisualized();
  SetLoadingAnimation(false);
  emptyText->SetKey(friendsOnlyToggle->IsOn() ? "#board_no_friends" : "#board_empty");
  // Must come after SetLoadingAnimation, which switches this sign off in either case.
  enableOnEmpty->GetObject()->SetActive(EntrySpawned.IsEmpty());
}

void LeaderboardManager::ShowStanding(std::optional<int> rank, uint32_t players) {
  if (!rank)
    playerRibbonText->SetKey("#board_unranked");
  else if (rank == 0)
    playerRibbonText->SetKey("#board_number_one");
  else
    playerRibbonText->SetTextValue(
        Format(Localization::Translate("You are in TOP {0}"), LeaderboardUtility::RankPercentageText(rank, players)));
}

void LeaderboardManager::ShowRows(const tessel::GetLeaderboardResponse& reply) {
  HideRows();
  for (const Entry& entry : ListedEntries(reply)) {
    // The rows in use are the first ones of the pool, in order. After a list of 3, a list of 5
    // reuses those three and clones two more.
    if (EntrySpawned.Count() == EntryPool.Count())
      EntryPool.Add(Clone(templateEntry, templateEntry->GetTransform()->Parent()));
    Ref<LeaderboardEntryVisualizer> row = EntryPool[EntrySpawned.Count()];
    // Placed before it is visualized, since the row picks its background by this index.
    row->GetTransform()->SetSiblingIndex(EntrySpawned.Count());
    row->Visualize(entry, Current->scoreFormat);
    EntrySpawned.Add(row);
  }
}

void LeaderboardManager::HideRows() {
  // The list is emptied before the rows are reset, so none of them counts as shown any longer.
  for (const Ref<LeaderboardEntryVisualizer>& row : std::exchange(EntrySpawned, {})) row->ResetUI();
  paginationNextButton->GetTransform()->Parent()->GetObject()->SetActive(false);
}

void LeaderboardManager::ShowPagination() {
  if (!Current->enablePagination || friendsOnlyToggle->IsOn()) return;
  Transform* row = paginationNextButton->GetTransform()->Parent();
  // Rows placed or cloned just now may have ended up behind the buttons.
  row->MoveToLast();
  row->GetObject()->SetActive(true);
  paginationPrevButton->GetObject()->SetActive(Current->IsThereAPrevPage());
  paginationNextButton->GetObject()->SetActive(Current->IsThereANextPage());
}

// Both ways clear the signs for empty and failure, so callers switch theirs on afterwards.
// Starting to load also clears the rows and the player's own, so nothing of the former board stays
// in sight.
void LeaderboardManager::SetLoadingAnimation(bool active) {
  enableOnLoading->GetObject()->SetActive(active);
  enableOnEmpty->GetObject()->SetActive(false);
  enableOnFailure->GetObject()->SetActive(false);
  if (!active) return;
  HideRows();
  localPlayerEntry->ResetUI();
}

void LeaderboardManager::ShowFailure(LeaderboardVisualizer* view) {
  Current = view;
  SetLoadingAnimation(false);
  enableOnFailure->GetObject()->SetActive(true);
}

void LeaderboardManager::OnAvatarDownloaded(const Text& address, const Ref<Sprite>& sprite) {
  auto show = [&](LeaderboardEntryVisualizer& row) {
    // A row may have been given to another player since the download began, so only those that
    // still want this address take the sprite.
    if (row.CurrentAvatar == address) row.avatarImage->sprite = sprite;
  };
  for (const Ref<LeaderboardEntryVisualizer>& row : EntrySpawned) show(*row);
  // The player's own row is not among EntrySpawned.
  show(*localPlayerEntry);
}

}  // namespace game
