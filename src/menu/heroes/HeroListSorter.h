/*
 * Declares the sorter of the hero list with its three tabs. The chosen key and direction live in
 * the sorter alone; each tab knows only its own key and compares it with the sorter's when it
 * draws itself.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class LocalizedText;
class UIButton;
class UIElement;

enum class SortBy { ByLevel, ByRarity, ByTrophy };
enum class SortType { Ascending, Descending };
ENUM_NAMES(SortBy, ByLevel, ByRarity, ByTrophy)
ENUM_NAMES(SortType, Ascending, Descending)

// Orders the cells of the collection. Locked heroes always come last.
class HeroListSorter : public Component, public ISceneStartListener {
  DESCRIBED(HeroListSorter, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(sortByLevelButton, Ref<UIButton>);
  FIELD(sortByRarityButton, Ref<UIButton>);
  FIELD(sortByTrophyButton, Ref<UIButton>);
  // The order at the start, and later the current one: Sort overwrites both fields, and Refresh
  // repeats them.
  FIELD(sortBy, SortBy) = SortBy::ByLevel;
  FIELD(sortType, SortType) = SortType::Descending;
  FIELD(selectedColor, Color) = Color(1, 1, 1);  // of a tab's caption
  FIELD(deselectedColor, Color) = Color(0, 1, 1);
  FIELD(selectedSprite, Ref<Sprite>);  // of its back
  FIELD(deselectedSprite, Ref<Sprite>);

  void Sort(SortBy by, SortType type);
  void Refresh();

  void OnSceneStart() override;

 private:
  // Has to be bound before use: Bind sets the sorter it belongs to and finds its caption and
  // arrow.
  class SortTabButton : public ModuleBase<HeroListSorter> {
   public:
    void Bind(HeroListSorter* sorter, SortBy key, const Ref<UIButton>& tab);
    void UpdateUI();
    void OnClicked();

   private:
    SortBy target = SortBy::ByLevel;
    Ref<LocalizedText> text;
    Ref<Image> arrowIcon;
    Ref<UIButton> button;
  };

  SortTabButton sortByLevel, sortByRarity, sortByTrophy;
};

}  // namespace game
