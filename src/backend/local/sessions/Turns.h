#pragma once

#include <deque>

#include "foundation/core/Engine.h"

namespace game::tessel {

// Gives each stranger's address a part of every frame. What it asks beyond that waits for the next ones, in its order:
// whoever asks a lot waits for himself, and nobody else for him.
class Turns {
 public:
  using Work = std::function<void()>;

  // Now, if it has a turn left; the host's own network always has. False when too much waits already.
  bool Do(const Text& stranger, Work work);
  void Update();  // with each frame

 private:
  struct Turn {
    double spent = 0;  // seconds of this frame
    std::deque<Work> waiting;
  };
  static void Run(Turn& turn, const Work& work);

  std::map<Text, Turn> m_Turns;  // by address; work may add one
};

}  // namespace game::tessel
