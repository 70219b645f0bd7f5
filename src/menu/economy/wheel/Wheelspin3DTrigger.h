#pragma once

#include "foundation/prefs/PersistentValue.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/economy/offers/ThumbnailVisualizer.h"

namespace game {

class UIButton;
class UIElement;

// The screen that stands for the 3D wheel among the menu's: either shows and hides with the other.
class Wheelspin3DTrigger : public Component, public ISceneStartListener, public ISceneDestroyListener {
  DESCRIBED(Wheelspin3DTrigger, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(uiButtons, List<Ref<UIButton>>);  // that lead to it
  FIELD(spawnThumbnail, bool) = false;
  FIELD(wheelspinThumbnail, ThumbnailVisualizerResource);

  void OnSceneStart() override;
  void OnSceneDestroy() override;

 private:
  void OnShow();
  void OnHide();
  void OnVisivilityChange(bool isVisible);
  void OnDataUpdated();

  Ref<ThumbnailVisualizer> thumbnail;
  PersistentLong LastWheelspinNotification{"wspin_note"};  // the end of the wheel that he has seen last
};

}  // namespace game
