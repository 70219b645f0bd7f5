/*
 * Drives one tab from its toggle to the drawn page. SetVisibility prepares the layout and calls
 * Request, whose reply is stored in leaderboard and passed to the LeaderboardManager while the tab
 * is on. Turning a page changes currentPage and fetches through the same path.
 */
#include "menu/social/boards/LeaderboardVisualizer.h"

#include "backend/client/TesselClient.h"
#include "engine/canvas/LayoutGroup.h"
#include "menu/shared/widgets/FlagIsoImage.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "models/GD.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIElementBase.h"
#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(LeaderboardVisualizer);
REGISTER(LocalLeaderboardVisualizer);

namespace {

constexpr float kHeaderGap = 10, kPlainTop = 50;

}  // namespace

void LeaderboardVisualizer::OnSceneStart() {
  toggle->toggleGroup->Register(toggle.Get());  // its screen is still hidden
  toggle->onStateChanged.Add(this, &LeaderboardVisualizer::OnToggleStateChanged);
}

void LeaderboardVisualizer::OnToggleStateChanged(ToggleState state) {
  // SetVisibility sets the toggle itself; without this guard that change would come back here and
  // fetch a second time.
  if (!m_IsSwitching) SetVisibility(state == ToggleState::On, false);
}

void LeaderboardVisualizer::SetVisibility(bool visible, bool discardCache) {
  m_IsSwitching = true;
  toggle->SetState(visible);
  m_IsSwitching = false;
  if (headerUI) headerUI->GetObject()->SetActive(visible);
  visible ? uiElement->Show() : uiElement->Hide();
  if (!visible) return;
  // The rows start at a whole number below the header: one 72.6 high gives 82.
  leaderboardLayout->padding.top = headerUI ? std::trunc(headerUI->Size().y + kHeaderGap) : kPlainTop;
  leaderboardLayout->GetRect()->SetAnchoredPosition({});  // scrolled to the top
  LeaderboardManager::Inst().SetLoadingAnimation(true);
  Request(discardCache);
}

tessel::GetLeaderboardRequest LeaderboardVisualizer::OwnEntryRequest(int version) const {
  // The range from 1 to 0 is empty on purpose, so the request asks for the searched ids and no
  // page.
  return {.type = m_type,
          .name = m_name,
          .version = version,
          .fromRank = 1,
          .toRank = 0,
          .order = Order,
          .searchIds = {LocalPlayerInfo::PlayerID()},
          .descriptionFields = GD::Leaderboards::DESCRIPTION_KEYS};
}

tessel::GetLeaderboardRequest LeaderboardVisualizer::PageRequest() const {
  tessel::GetLeaderboardRequest request = OwnEntryRequest(m_version);
  // Friends are added to the player's own id and the range stays empty, so currentPage has no
  // effect here.
  if (LeaderboardManager::Inst().friendsOnlyToggle->IsOn()) {
    for (const auto& [id, profile] : TesselManager::Inst()->Friends->Profiles) request.searchIds.Add(id);
    return request;
  }
  // Both ends of the range count. With ranks 0 to 49 a page has 50 entries, and page 2 asks for
  // 100 to 149.
  int skipped = enablePagination ? currentPage * EntriesPerPage() : 0;
  request.fromRank = rankRange.min + skipped;
  request.toRank = rankRange.max + skipped;
  return request;
}

void LeaderboardVisualizer::Request(bool discardCache) {
  // Each request takes a new number, and an answer with an older one is dropped, so a slow reply
  // can't replace a page that was asked for later.
  int number = ++m_Requests;
  auto onReply = [=, this](const tessel::GetLeaderboardResponse& reply) {
    if (number == m_Requests) OnLeaderboardReceived(reply);
  };
  auto onError = [=, this](const tessel::ErrorResponse&) {
    if (number == m_Requests && toggle->IsOn()) LeaderboardManager::Inst().ShowFailure(this);
  };
  LeaderboardClient::Inst()->GetLeaderboard(discardCache ? 0 : maxCacheAge, PageRequest(), {this, onReply},
                                            {this, onError});
}

void LeaderboardVisualizer::OnLeaderboardReceived(const tessel::GetLeaderboardResponse& reply) {
  leaderboard = reply;
  if (toggle->IsOn()) LeaderboardManager::Inst().Visualize(this);
}

// ---- Pages

bool LeaderboardVisualizer::IsThereANextPage() const {
  // This is the end of the next page, exclusive. With ranks 0 to 49 on page 1 it is 150: 120
  // players leave some for that page, 100 don't. The next page must also fit whole below the
  // pagination limit, which alone decides before the first reply.
  int64_t end = rankRange.max + 1 + EntriesPerPage() * (currentPage + 1);
  if (leaderboard && end >= int64_t(leaderboard->totalPlayerCount) + EntriesPerPage()) return false;
  return end <= paginationRankRange.max;
}

bool LeaderboardVisualizer::IsThereAPrevPage() const {
  // On page 0 with ranks from 0 to 49 this gives -50, so there is no way back.
  int start = rankRange.min + (currentPage - 1) * EntriesPerPage();
  return start >= 0 && start >= paginationRankRange.min;
}

void LeaderboardVisualizer::OnPaginationNext() {
  if (!IsThereANextPage()) return Log::Error("There is no next page");
  ++currentPage;
  Fetch(false);
}

void LeaderboardVisualizer::OnPaginationPrev() {
  if (!IsThereAPrevPage()) return Log::Error("There is no prev page");
  --currentPage;
  Fetch(false);
}

// ---- A country

void LocalLeaderboardVisualizer::OnSceneReady() {
  GetObject()->SetActive(LeaderboardUtility::HasCountry());
  if (!LeaderboardUtility::HasCountry()) return;
  // The country's code, as in "de", names the board, so it must be set before PageRequest reads
  // m_name.
  m_name = LeaderboardUtility::OwnCountry();
  localLabel->SetFlag(m_name);
}

}  // namespace game
