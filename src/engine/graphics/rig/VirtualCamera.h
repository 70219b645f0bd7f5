#pragma once

#include "engine/world/Component.h"

namespace engine {

// Where the camera should be. Of the enabled ones the first drives the main camera. The game turns it by its transform;
// a Framing beside it moves it.
class VirtualCamera : public Component {
  DESCRIBED(VirtualCamera, Component)

 public:
  FIELD(Follow, Ref<Transform>);
  FIELD(LookAt, Ref<Transform>);  // for those who ask; it turns nothing
  FIELD(fieldOfView, float) = 60;

  static Ref<VirtualCamera> Live();

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
