#pragma once

#include "engine/world/Component.h"

namespace engine {

class DrawList;
class Material;

// Drivers finish a shader, and recipes become pictures, when they are first drawn. This draws all materials once, too
// small to be seen, so that it happens while a player waits anyway and not at the first punch.
class Rehearsal : public Component {
  DESCRIBED(Rehearsal, Component)

 public:
  FIELD(inSecond, float) = 0;  // so many, however fast pictures come; 0: all that no other one has drawn, at once

  void OnCreate() override;

 private:
  void Draw(DrawList* list);
};

}  // namespace engine
