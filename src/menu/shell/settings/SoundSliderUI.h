/*
 * Declares a component that keeps a slider, a mixer volume and an on/off icon in step.
 */
#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"

namespace engine {
class Image;
class Slider;
class Sprite;
}  // namespace engine

namespace game {

// A slider for one of the mixer's volumes.
class SoundSliderUI : public Component, public ISceneStartListener, public ISceneDestroyListener {
  DESCRIBED(SoundSliderUI, Component)

 public:
  // Both the key for loading the saved level and the name under which changes are set.
  FIELD(exposedParam, Text);
  FIELD(icon, Ref<Image>);
  FIELD(enabledIcon, Ref<Sprite>);
  FIELD(disabledIcon, Ref<Sprite>);

  void OnValueChanged(float value);

  void OnSceneStart() override;
  void OnSceneDestroy() override;

 private:
  Ref<Slider> slider;
};

}  // namespace game
