/*
 * Searches for rooms and shows them page by page in recycled rows. Search turns the filters and
 * CurrentPage into a request, whose hash is the key both to the cache and to the question of
 * whether an answer is still wanted. OnFetched stores each answer, but only the one to the latest
 * search reaches Visualize. CurrentPage is the page asked for and m_ShownPage the one on screen;
 * they part while an answer is awaited and meet again in Visualize or OnFailed.
 */
#include "menu/social/rooms/RoomListUI.h"

#include "backend/client/modules/UserRooms.h"
#include "backend/protocol/Hashing.h"
#include "engine/world/Clock.h"
#include "match/rules/GameplaySettings.h"
#include "menu/shared/scroll/UIScrollRectPullToRefresh.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "menu/social/rooms/RoomCreateUI.h"
#include "menu/social/rooms/RoomListEntryUI.h"
#include "menu/social/rooms/RoomSearchUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "models/TitleSettings.h"
#include "online/Errands.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElement.h"
#include "ui/widgets/SimpleSpriteContainer.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(RoomListUI);

using RoomScreens::Rules;

void RoomListUI::OnInitialize() {
  auto search = [this] { Search(); };
  uiElement->onShowKadraEvents.Add(this, &RoomListUI::OnShow);
  m_Template->GetObject()->SetActive(false);
  paginationPrevButton->onClickKadraEvent.Add(this, &RoomListUI::OnPaginationPrev);
  paginationNextButton->onClickKadraEvent.Add(this, &RoomListUI::OnPaginationNext);
  retryButton->onClickKadraEvent.Add(this, search);
  pullToRefresh->onPullToRefresh.Add(this, search);
  Visualize({});
  // Visualize has just put up the note for an empty result, though nothing was searched yet, so it
  // is taken down again.
  ShowNote({});
}

int RoomListUI::EntriesPerPage() { return Rules().searchResultPerPage; }

void RoomListUI::OnShow() {
  if (Social::Rooms().Current) return Manager()->roomUI->uiElement->Show();
  // The time is that of the last fetched answer: neither a failure nor a page from the cache puts
  // off the next search.
  if (Clock::Now() - lastSearchTime <= Rules().repeatTheSearchDelay) return;
  searchUI->UpdateDropdowns();
  Search();
}

// ---- Searching

void RoomListUI::Search(bool discardCache) {
  tessel::FetchRoomsRequest request = searchUI->GenerateRequest();
  // With 10 entries per page, page 2 skips 20 rooms and asks for 11.
  request.skip = CurrentPage * EntriesPerPage();
  request.limit = EntriesPerPage() + 1;  // one more tells of a next page
  CleanOutdatedCache();
  // Taken after skip and limit are set, so that each page has a key of its own. The wanted key
  // changes even when the cache can answer, which keeps a late reply to an earlier search from
  // replacing the page.
  int32_t key = m_WantedKey = tessel::Hashing::GetRecursiveHashCode(request, RoomScreens::kHashSeed);
  if (discardCache) CachedResults.Remove(key);
  if (const CachedResult* cached = CachedResults.Find(key)) return Visualize(cached->value);
  ShowNote(enableOnLoading);
  if (!Errands::IsSignedIn()) return SearchWhenSignedIn();
  RoomScreens::Requests().FetchMany.Execute(
      request, {this, [=, this](const tessel::FetchRoomsResponse& reply) { OnFetched(key, reply.rooms); }},
      {this, [=, this](const tessel::ErrorResponse&) { OnFailed(key); }});
}

void RoomListUI::SearchWhenSignedIn() {
  // However many searches are tried while signed out, one waits. It builds its request anew when
  // it runs, so it uses the filters and page of that moment.
  if (std::exchange(m_IsSearchDue, true)) return;
  Errands::WhenSignedIn({this, [this] {
                           // Cleared before searching, or a search that finds the player signed
                           // out again could not wait.
                           m_IsSearchDue = false;
                           Search();
                         }});
}

void RoomListUI::OnFetched(int32_t key, const Rooms& rooms) {
  lastSearchTime = Clock::Now();
  CachedResults.Set(key, {Clock::Now(), rooms});
  // A late answer stays in the cache for when its filters and page are asked for again.
  if (key == m_WantedKey) Visualize(rooms);
}

void RoomListUI::OnFailed(int32_t key) {
  if (key != m_WantedKey) return;
  pullToRefresh->EndRefreshing();
  // Retrying or pulling to refresh asks for CurrentPage, so after a failed step from page 2 to
  // page 3 they ask for page 2, which still shows.
  CurrentPage = m_ShownPage;
  ShowNote(enableOnFailure);
}

void RoomListUI::CleanOutdatedCache() {
  // The keys are gathered first, so that nothing is removed from the map while it is being walked.
  List<int32_t> outdated;
  for (const auto& [key, result] : CachedResults)
    if (Clock::Now() - result.time > Rules().searchCacheMaxAge) outdated.Add(key);
  for (int32_t key : outdated) CachedResults.Remove(key);
}

void RoomListUI::CleanCache() {
  CachedResults.Clear();
  lastSearchTime = kNever;
}

// ---- A page

void RoomListUI::Visualize(const Rooms& list) {
  // Set before the buttons and the note are updated, since both look at m_List.
  m_List = list;
  pullToRefresh->EndRefreshing();
  for (const Ref<RoomListEntryUI>& entry : Spawned) {
    entry->Clear();
    entry->GetObject()->SetActive(false);
    Pool.Add(entry);
  }
  Spawned.Clear();
  // The extra room is not drawn: of 11 rooms at 10 per page, 10 get a row and the last only turns
  // on the next button.
  for (int i = 0; i < std::min(list.Count(), EntriesPerPage()); ++i) Spawned.Add(TakeEntry())->Visualize(list[i]);
  // Done after all rows are taken, because TakeEntry moves each to the end and so shifts the
  // sibling indexes.
  for (const Ref<RoomListEntryUI>& entry : Spawned) entry->UpdateAltColor();

  // The rows were just moved to the end of their parent, so the row of buttons has to follow them
  // to stay last.
  paginationNextButton->GetTransform()->Parent()->MoveToLast();
  paginationNextButton->GetObject()->SetActive(IsThereANextPage());
  paginationPrevButton->GetObject()->SetActive(IsThereAPrevPage());
  ShowNote(enableOnNothingFound);
  // The scroll position is reset only when the page changed; a refresh of the same page leaves it
  // alone.
  if (std::exchange(m_ShownPage, CurrentPage) != CurrentPage)
    pullToRefresh->m_ScrollRect->SetNormalizedPosition({0, 1});
}

Ref<RoomListEntryUI> RoomListUI::TakeEntry() {
  if (Pool.IsEmpty()) Pool.Add(Clone(m_Template, m_Template->GetTransform()->Parent()));
  Ref<RoomListEntryUI> entry = Pool.Last();
  Pool.RemoveAt(Pool.Count() - 1);
  entry->GetTransform()->MoveToLast();
  entry->GetObject()->SetActive(true);
  return entry;
}

void RoomListUI::ShowNote(const Ref<Object>& note) {
  // While rooms are listed no note shows at all, so a search or a failure leaves the old page in
  // view.
  for (const Ref<Object>& each : {enableOnNothingFound, enableOnLoading, enableOnFailure})
    each->SetActive(each == note && m_List.IsEmpty());
}

// From the page that shows: a second tap before the answer must not skip one.
void RoomListUI::OnPaginationPrev() {
  if (m_ShownPage == 0) return Log::Error("There is no prev page");
  CurrentPage = m_ShownPage - 1;
  Search();
}

void RoomListUI::OnPaginationNext() {
  if (!IsThereANextPage()) return Log::Error("There is no next page");
  CurrentPage = m_ShownPage + 1;
  Search();
}

}  // namespace game
