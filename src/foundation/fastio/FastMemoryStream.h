#pragma once

#include "foundation/fastio/RentedArray.h"

namespace game {

// Bytes in memory with a place for reading and writing.
class FastMemoryStream {
 public:
  explicit FastMemoryStream(int capacity = 0);  // grows
  // These use the caller's bytes and keep their length.
  explicit FastMemoryStream(std::span<const uint8_t> buffer);  // for reading
  FastMemoryStream(std::span<uint8_t> buffer, bool writable);
  FastMemoryStream(const FastMemoryStream&) = delete;
  ~FastMemoryStream();

  int Length() const { return m_Length; }
  void SetLength(int length);  // new bytes are 0
  int Position() const { return m_Position; }
  void SetPosition(int position);  // up to the length
  std::span<const uint8_t> Bytes() const { return m_Array.first(size_t(m_Length)); }

  // The next `count` bytes, fewer at the end; valid until the next write.
  std::span<const uint8_t> Read(int count) {
    auto bytes = Bytes().subspan(size_t(m_Position), size_t(std::clamp(count, 0, m_Length - m_Position)));
    m_Position += int(bytes.size());
    return bytes;
  }
  void Write(std::span<const uint8_t> bytes) {
    size_t end = size_t(m_Position) + bytes.size();
    if (!m_Writable || end > m_Array.size()) Reserve(end);
    std::ranges::copy(bytes, m_Array.begin() + m_Position);
    m_Position = int(end);
    m_Length = std::max(m_Length, m_Position);
  }

  RentedArray<uint8_t>* TakeRent() const;  // a copy of all bytes, for the caller to destroy

 private:
  void Reserve(size_t length);

  std::span<uint8_t> m_Array;
  int m_Length = 0;
  int m_Position = 0;
  bool m_Writable = true;
  bool m_Grows = false;
};

}  // namespace game
