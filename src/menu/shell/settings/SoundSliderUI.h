#pragma once

#include "foundation/core/AutorefMono.h"
#include "foundation/scene/SceneCallbacks.h"

namespace engine {
class Image;
class Slider;
class Sprite;
}  // namespace engine

namespace game {

// A slider for one of the mixer's volumes.
class SoundSliderUI : public AutorefMono, public ISceneStartListener, public ISceneDestroyListener {
  DESCRIBED(SoundSliderUI, AutorefMono)

 public:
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
