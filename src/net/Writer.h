#pragma once

#include "engine/base/Vector.h"
#include "foundation/fastio/FastBinaryWriter.h"
#include "net/Forward.h"

namespace net {

// Numbers, enumerations, vectors and rotations.
template <class T>
concept PlainValue = std::is_arithmetic_v<T> || std::is_enum_v<T> || kParts<T>
!= nullptr;

// What travels: little-endian in full width; uint32, uint64 and int32 packed; texts and byte blocks may be absent.
class Writer {
 public:
  // Say which type it is where the value doesn't: writer.Write<uint8_t>(3)
  template <PlainValue T>
  void Write(const T& value) {
    if constexpr (std::is_enum_v<T>)
      Write(std::underlying_type_t<T>(value));
    else if constexpr (std::is_same_v<T, int32_t>)
      WritePacked(uint32_t(value) << 1 ^ uint32_t(value >> 31));
    else if constexpr (std::is_same_v<T, uint32_t> || std::is_same_v<T, uint64_t>)
      WritePacked(value);
    else if constexpr (kParts<T> != nullptr)
      WriteRaw({reinterpret_cast<const uint8_t*>(&value), sizeof(T)});
    else
      m_Binary.Write(value);
  }
  void Write(const Text& value);
  void Write(const RentedArray<uint8_t>* block);  // stays the caller's; null is absent
  void WritePacked(uint64_t value);
  void WriteRaw(std::span<const uint8_t> bytes) { m_Stream.Write(bytes); }

  int Length() const { return m_Stream.Length(); }
  void SetLength(int length) { m_Stream.SetLength(length); }
  void Clear() { SetLength(0); }
  std::span<const uint8_t> Bytes() const { return m_Stream.Bytes(); }
  RentedArray<uint8_t>* TakeRent() const { return m_Stream.TakeRent(); }  // a copy, for the caller to destroy

 private:
  game::FastMemoryStream m_Stream;
  game::FastBinaryWriter m_Binary{m_Stream};
};

}  // namespace net
