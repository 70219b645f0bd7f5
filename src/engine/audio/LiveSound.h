#pragma once

#include <span>

namespace engine {

// A sound that is only just coming, such as a friend's voice. The sound device's thread reads on whenever it mixes:
// that must neither wait nor take memory.
class LiveSound {
 public:
  virtual ~LiveSound() = default;
  virtual void Read(std::span<float> samples) = 0;  // mono, 48000 a second
};

}  // namespace engine
