#pragma once

#include "engine/base/Shared.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/prefs/PersistentValue.h"

namespace engine {
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

class DailyLeaderboardVisualizer;
class HeroLeaderboardVisualizer;
class LeaderboardEntryVisualizer;
class LeaderboardHistogram;
class LeaderboardVisualizer;
class LocalLeaderboardVisualizer;
class LocalizedText;
class MVPLeaderboardVisualizer;
class MenuManager;
class SpriteContainer;
class UIButton;
class UIElement;
class UIToggle;
enum class ToggleState;

namespace tessel {
struct GetLeaderboardResponse;
struct LeaderboardEntry;
}  // namespace tessel

// The screen of the leaderboards: it draws what its views fetch, and keeps the player's public profile up to date.
class LeaderboardManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(LeaderboardManager, Component)

 public:
  static inline const PersistentString lastPostedDescriptionHash{"lbe_descr_hash", "0"};

  FIELD(uiElement, Ref<UIElement>);
  FIELD(histogram, Ref<LeaderboardHistogram>);
  FIELD(dailyTop, Ref<DailyLeaderboardVisualizer>);
  FIELD(mvpTop, Ref<MVPLeaderboardVisualizer>);
  FIELD(globalTop, Ref<LeaderboardVisualizer>);
  FIELD(localTop, Ref<LocalLeaderboardVisualizer>);
  FIELD(heroTop, Ref<HeroLeaderboardVisualizer>);
  FIELD(friendsOnlyToggle, Ref<UIToggle>);
  FIELD(histogramButton, Ref<UIButton>);
  FIELD(paginationPrevButton, Ref<UIButton>);  // both in one row, beside the entries
  FIELD(paginationNextButton, Ref<UIButton>);
  FIELD(playerRibbonText, Ref<LocalizedText>);
  FIELD(templateEntry, Ref<LeaderboardEntryVisualizer>);
  FIELD(localPlayerEntry, Ref<LeaderboardEntryVisualizer>);
  FIELD(defaultAvatar, Ref<Sprite>);
  FIELD(sprites, Ref<SpriteContainer>);  // of avatars and rewards
  FIELD(enableOnLoading, Ref<UiRect>);
  FIELD(enableOnEmpty, Ref<UiRect>);
  FIELD(emptyText, Ref<LocalizedText>);
  FIELD(enableOnFailure, Ref<UiRect>);

  List<Ref<LeaderboardEntryVisualizer>> EntrySpawned;  // the rows that show
  Ref<LeaderboardVisualizer> Current;                  // the view that was shown last

  static LeaderboardManager& Inst();  // the menu's
  static uint64_t CalculateHash(const List<Bytes>& values);

  void Visualize(LeaderboardVisualizer* view);  // its last reply
  void ShowFailure(LeaderboardVisualizer* view);
  void SetLoadingAnimation(bool active);
  CALLABLE(FetchAgain) void FetchAgain();

 protected:
  void OnInitialize() override;

 private:
  List<Ref<LeaderboardVisualizer>> Views() const;
  void OnTesselReady(bool isReady);
  void OnMenuReady(bool isReady);
  void OnShow();
  void OnFriendsOnlyStateChange(ToggleState) { FetchAgain(); }
  void UpdateDefaultEntry();
  void PostDescription();
  void ShowRows(const tessel::GetLeaderboardResponse& reply);
  void HideRows();
  void ShowPagination();
  void ShowStanding(std::optional<int> rank, uint32_t players);
  void OnAvatarDownloaded(const Text& address, const Ref<Sprite>& sprite);

  List<Ref<LeaderboardEntryVisualizer>> EntryPool;  // all rows, in their order
  Shared<tessel::LeaderboardEntry> defaultPlayerEntry;
  Text m_PostedHash;  // of the last description that was sent, unless that failed
};

}  // namespace game
