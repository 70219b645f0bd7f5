#pragma once

#include <functional>
#include <span>

#include "engine/audio/SoundDevice.h"
#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"

namespace engine {

// The device's usual one, in mono at 48000 samples a second. Any one thread opens, reads and closes it, and never waits
// for it; a program without a window has none.
class Microphone {
 public:
  using Source = std::function<void(std::span<float> samples)>;

  static inline PerWorld<Microphone> Current;
  Microphone();
  Microphone(const Microphone&) = delete;

  void Find(Callback<bool> done) const;  // main thread: whether there is one

  void Open();
  void Close();
  bool IsOpening() const { return m_Device && m_Device->IsOpening(); }
  bool IsLate() const { return m_Device && m_Device->IsLate(); }
  bool IsOpen() const { return m_Device ? m_Device->IsOpen() : m_IsOpen; }  // until it is unplugged
  bool Read(std::span<float> samples);                                      // all of them or none
  void SetSource(Source source);  // of what a driven world's hears; it has none before

 private:
  std::unique_ptr<SoundDevice> m_Device;

  bool m_IsOpen = false;
  Source m_Source;
  double m_Heard = 0;  // real time
};

}  // namespace engine
