#pragma once

#include "backend/protocol/Leaderboards.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "models/MinMax.h"
#include "ui/numbers/FormattedNumber.h"

namespace engine {
class LayoutGroup;
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

class FlagIsoImage;
class UIElementBase;
class UIToggle;
enum class ToggleState;

// One tab of the leaderboards: it fetches a page of its board, which the LeaderboardManager draws. Ranks begin at 0.
class LeaderboardVisualizer : public Component, public ISceneStartListener {
  DESCRIBED(LeaderboardVisualizer, Component)

 public:
  FIELD(headerUI, Ref<UiRect>);          // above the rows, or none
  FIELD(uiElement, Ref<UIElementBase>);  // beside them
  FIELD(leaderboardLayout, Ref<LayoutGroup>);
  FIELD(toggle, Ref<UIToggle>);
  FIELD(scoreIcon, Ref<Sprite>);
  FIELD(scoreIconTag, Text) = "<sprite name=trophy>";
  FIELD(scoreFormat, FormattedNumber);
  FIELD(maxCacheAge, float) = 15;
  FIELD(Order, tessel::LeaderboardOrder) = tessel::LeaderboardOrder::Descending;
  FIELD(rankRange, MinMaxInt) = {0, 200};  // of the first page
  FIELD(enablePagination, bool) = false;
  FIELD(paginationRankRange, MinMaxInt) = {0, 1'000};

  std::optional<tessel::GetLeaderboardResponse> leaderboard;  // the last reply

  const Text& Type() const { return m_type; }
  const Text& BoardName() const { return m_name; }
  int Version() const { return m_version; }
  int EntriesPerPage() const { return rankRange.max - rankRange.min + 1; }

  void SetVisibility(bool visible, bool discardCache);  // switches its tab, and fetches if that is on
  void Fetch(bool discardCache) { SetVisibility(true, discardCache); }

  bool IsThereANextPage() const;
  bool IsThereAPrevPage() const;
  void OnPaginationNext();
  void OnPaginationPrev();

  void OnSceneStart() override;
  virtual void OnSceneReady() {}
  virtual void OnTesselReady() {}
  virtual void OnVisualized() {}

 protected:
  tessel::GetLeaderboardRequest OwnEntryRequest(int version) const;  // no page, only the player
  virtual void OnLeaderboardReceived(const tessel::GetLeaderboardResponse& reply);

  FIELD(m_type, Text);
  FIELD(m_name, Text);
  FIELD(m_version, int) = 0;  // -1: the period before
  int currentPage = 0;

 private:
  tessel::GetLeaderboardRequest PageRequest() const;
  void OnToggleStateChanged(ToggleState state);
  void Request(bool discardCache);

  bool m_IsSwitching = false;
  int m_Requests = 0;  // only the last one's answer counts
};

// The board of the player's country; without one its tab is hidden.
class LocalLeaderboardVisualizer : public LeaderboardVisualizer {
  DESCRIBED(LocalLeaderboardVisualizer, LeaderboardVisualizer)

 public:
  FIELD(localLabel, Ref<FlagIsoImage>);

  void OnSceneReady() override;
};

}  // namespace game
