#pragma once

#include <map>

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Gives each stranger's address a part of every frame, in which what its lines have sent is read and answered. What
// they send beyond that waits for the next ones: whoever asks a lot waits for himself, and nobody else for him. Among
// the lines of an address those come first that have asked for the least.
class Turns {
 public:
  // Does what a line has sent next; false when there is nothing to do.
  explicit Turns(std::function<bool(int line)> next) : m_Next(std::move(next)) {}

  void Enter(const Text& stranger, int line);
  void Leave(const Text& stranger, int line);
  void Update();  // with each frame

 private:
  struct Turn {
    double spent = 0;             // seconds, less its parts of the frames since; one message may take several parts
    double least = 0;             // that one of its lines had when it was read last
    std::map<int, double> lines;  // with the seconds that each has taken
  };
  void Update(Turn& turn);

  std::function<bool(int line)> m_Next;
  std::map<Text, Turn> m_Turns;  // by address
};

}  // namespace game::tessel
