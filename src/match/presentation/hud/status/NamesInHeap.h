#pragma once

#include "engine/base/Rect.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero;

// While the bars of heroes lie over each other, so would their names: of those in the heap, only the opponent next to
// the local player's hero keeps his.
class NamesInHeap : public Component {
  DESCRIBED(NamesInHeap, Component)

 public:
  void OnLateFrame() override;

 private:
  std::vector<std::pair<Hero*, Rect>> m_Bars;  // of one frame, kept for its memory alone
};

}  // namespace game
