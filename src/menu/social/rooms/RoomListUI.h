#pragma once

#include "engine/base/Map.h"
#include "foundation/core/ModuleBase.h"
#include "menu/social/rooms/RoomScreens.h"

namespace game {

class MenuManager;
class RoomCreateUI;
class RoomListEntryUI;
class RoomSearchUI;
class SimpleSpriteContainer;
class UIButtonBase;
class UIElement;
class UIScrollRectPullToRefresh;

// The rooms that can be joined, page by page. Answers are kept for some seconds.
class RoomListUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(RoomListUI, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(createUI, Ref<RoomCreateUI>);
  FIELD(searchUI, Ref<RoomSearchUI>);
  FIELD(m_Template, Ref<RoomListEntryUI>);
  FIELD(pullToRefresh, Ref<UIScrollRectPullToRefresh>);
  FIELD(enableOnNothingFound, Ref<Object>);
  FIELD(enableOnLoading, Ref<Object>);  // these two only while no room is listed
  FIELD(enableOnFailure, Ref<Object>);
  FIELD(retryButton, Ref<UIButtonBase>);
  FIELD(paginationPrevButton, Ref<UIButtonBase>);  // both in one row
  FIELD(paginationNextButton, Ref<UIButtonBase>);
  FIELD(flagSprites, Ref<SimpleSpriteContainer>);
  FIELD(modeSprites, Ref<SpriteContainer>);
  FIELD(sceneSprites, Ref<SpriteContainer>);
  FIELD(gameplaySettings, Ref<GameplaySettings>);
  List<Ref<RoomListEntryUI>> Spawned;
  int CurrentPage = 0;

  void Search(bool discardCache = false);
  void CleanCache();  // the next showing searches

 protected:
  void OnInitialize() override;

 private:
  using Rooms = List<Shared<RoomModel>>;
  struct CachedResult {
    double time;
    Rooms value;
  };
  static constexpr double kNever = std::numeric_limits<float>::lowest();

  static int EntriesPerPage();
  void OnShow();
  void CleanOutdatedCache();
  void SearchWhenSignedIn();
  void OnFetched(int32_t key, const Rooms& rooms);
  void OnFailed(int32_t key);
  void Visualize(const Rooms& list);
  Ref<RoomListEntryUI> TakeEntry();
  void ShowNote(const Ref<Object>& note);

  bool IsThereANextPage() const { return m_List.Count() > EntriesPerPage(); }
  bool IsThereAPrevPage() const { return CurrentPage > 0; }
  void OnPaginationPrev();
  void OnPaginationNext();

  List<Ref<RoomListEntryUI>> Pool;
  Rooms m_List;  // with the first of the next page
  int m_ShownPage = 0;
  Map<int32_t, CachedResult> CachedResults;  // by the request's hash
  int32_t m_WantedKey = 0;                   // of the last search: the answer to an earlier one is only kept
  double lastSearchTime = kNever;
  bool m_IsSearchDue = false;  // with the next log-in
};

}  // namespace game
