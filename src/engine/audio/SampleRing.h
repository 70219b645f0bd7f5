#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <span>

namespace engine {

// Hands sound from one thread to another. Neither waits, and what finds no room is dropped.
class SampleRing {
 public:
  static constexpr size_t kRoom = 1 << 14;  // a third of a second

  // The one thread.
  bool HasRoom(size_t count) const { return m_Written - m_Read.load(std::memory_order_acquire) + count <= kRoom; }
  void Write(float sample) {  // after `HasRoom`
    size_t written = m_Written.load(std::memory_order_relaxed);
    m_Samples[written % kRoom] = sample;
    m_Written.store(written + 1, std::memory_order_release);
  }

  // The other one: all of them or none.
  bool Read(std::span<float> samples) {
    size_t read = m_Read.load(std::memory_order_relaxed);
    if (m_Written.load(std::memory_order_acquire) - read < samples.size()) return false;
    for (float& sample : samples) sample = m_Samples[read++ % kRoom];
    m_Read.store(read, std::memory_order_release);
    return true;
  }
  void Clear() { m_Read.store(m_Written.load(std::memory_order_acquire), std::memory_order_release); }

 private:
  std::array<float, kRoom> m_Samples{};
  std::atomic<size_t> m_Written = 0, m_Read = 0;
};

}  // namespace engine
