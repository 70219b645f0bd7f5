#pragma once

#include "engine/canvas/ScrollView.h"
#include "models/MinMax.h"

namespace game {

// Plays the audio source beside it while something scrolls: the faster, the louder and higher. It sleeps meanwhile.
class ScrollRectSFX : public Component {
  DESCRIBED(ScrollRectSFX, Component)

 public:
  FIELD(rects, List<Ref<ScrollView>>);
  FIELD(volumeRange, MinMaxFloat) = {0, 1};
  FIELD(pitchRange, MinMaxFloat) = {0.6f, 1.2f};
  FIELD(velocityRange, MinMaxFloat) = {0.6f, 1.2f};

  void OnCreate() override;
  void OnEnabled() override;
  void OnEachFrame() override;
  void OnDisabled() override;
};

}  // namespace game
