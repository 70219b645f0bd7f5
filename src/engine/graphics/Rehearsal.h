#pragma once

#include "engine/world/Component.h"

namespace engine {

class DrawList;
class Material;

// Drivers finish a shader, and recipes become pictures, when they are first drawn. This draws all materials once, too
// small to be seen, so that it happens as the scene loads and not at the first punch.
class Rehearsal : public Component {
  DESCRIBED(Rehearsal, Component)

 public:
  void OnCreate() override;

 private:
  void Draw(DrawList* list);
  static void Add(DrawList& list, const Material& material);
};

}  // namespace engine
