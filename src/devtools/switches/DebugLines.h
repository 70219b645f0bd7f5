#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class LineRenderer;
}

namespace game {

class AI_Controller;
class Hero;

// Draws what a hero is about, where it is simulated. Below a hero: its aim. Below a bot's record: its way, too.
class DebugLines : public Component {
  DESCRIBED(DebugLines, Component)

 public:
  FIELD(path, Ref<LineRenderer>);
  FIELD(target, Ref<LineRenderer>);  // straight to whom it follows, or to where it goes
  FIELD(aim, Ref<LineRenderer>);     // to what a punch or grab would meet

  void OnLateFrame() override;

 private:
  void DrawWay(const AI_Controller& bot, Vector3 from);
  void DrawAim(const Hero& hero, Vector3 from);
};

}  // namespace game
