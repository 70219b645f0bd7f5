#pragma once

#include <atomic>
#include <functional>
#include <span>

#include "engine/base/PerWorld.h"

namespace engine {

// The device's usual one, in mono at 48000 samples a second. Any one thread opens, reads and closes it; a program
// without a window has none.
class Microphone {
 public:
  using Source = std::function<void(std::span<float> samples)>;

  static inline PerWorld<Microphone> Current;
  Microphone();
  Microphone(const Microphone&) = delete;
  ~Microphone() { Close(); }

  bool Exists() const;  // main thread
  bool IsOpen() const { return m_IsOpen; }
  bool Open();
  void Close();
  bool IsLost() const;                  // unplugged since: it must be opened again
  bool Read(std::span<float> samples);  // all of them or none
  void SetSource(Source source);        // of what a driven world's hears; it has none before

 private:
  const bool m_IsDriven, m_HasDevices;
  std::atomic<bool> m_IsOpen = false;
  uint32_t m_Device = 0;

  Source m_Source;
  double m_Heard = 0;  // real time
};

}  // namespace engine
