#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "online/data/MenuState.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class SelectGameModeVisualizer;
class UIElement;
class UIToggleGroup;
struct TrophyRoadRewardItem;

// The choice of modes. One at least is selected, and none that is locked or has no arena.
class EventsUI : public Component, public ISceneStartListener {
  DESCRIBED(EventsUI, Component)

 public:
  static inline auto& SelectedGameEvents = MenuState::SelectedModes;

  FIELD(uiElement, Ref<UIElement>);
  FIELD(visualizers, List<Ref<SelectGameModeVisualizer>>);
  FIELD(toggleGroup, Ref<UIToggleGroup>);
  FIELD(onToggledSfx, SoundClipAction);
  Event<> OnUpdated;  // the locks or the choice

  static Text ModeIcons();  // of those that are searched for, of the leader's, or else of the player's own
  void OpenAndSelect(Set<Text> modeIds);  // of those that the road has opened by now

  void OnSceneStart() override;

 private:
  void Select(Set<Text> modeIds);
  void OnGroupValueChanged();
  static void OnSelectedGameEventsUpdated();
  void OnUserDataUpdated();
  void SortModes();
  void OnTrophyRoadItemClaimed(const TrophyRoadRewardItem* item);

  static inline PerWorld<bool> isSelectedEventsInited;  // from then on the player's choice stays
};

}  // namespace game
