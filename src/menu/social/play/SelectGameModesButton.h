#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"

namespace engine {
class Image;
class Sprite;
class TweenAnimation;
}  // namespace engine

namespace game {

class LocalizedText;
class UIButton;
class UIElementSwitch;

// Shows the chosen modes and leads to their choice, or to the player's room. A team's member gets ready with it.
class SelectGameModesButton : public Component, public ISceneStartListener {
  DESCRIBED(SelectGameModesButton, Component)

 public:
  FIELD(selectedModesText, Ref<LocalizedText>);
  FIELD(playText, Ref<LocalizedText>);
  FIELD(eventsSwitch, Ref<UIElementSwitch>);
  FIELD(buttonImage, Ref<Image>);
  FIELD(buttonYellow, Ref<Sprite>);
  FIELD(buttonRed, Ref<Sprite>);
  FIELD(modesChangedTween, Ref<TweenAnimation>);
  FIELD(awaitedTween, Ref<TweenAnimation>);  // while a mate isn't ready: the others wait for him

  Ref<UIButton> Button() const;
  void OnClicked();
  void Refresh();

  void OnSceneStart() override;

 private:
  bool m_IsAwaited = false;
};

}  // namespace game
