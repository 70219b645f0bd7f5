#pragma once

#include "foundation/fastio/FastBinaryReader.h"
#include "net/Writer.h"

namespace net {

// Reads what a Writer wrote. No length is believed before it is compared with what has arrived: a read past the end
// throws. Floats come as sent, but for ReadFinite; test them before physics sees them.
class Reader {
 public:
  explicit Reader(std::span<const uint8_t> bytes) : m_Stream(bytes) {}

  template <class T>
  T Read() {
    if constexpr (std::is_same_v<T, Text>)
      return ReadText();
    else if constexpr (std::is_same_v<T, RentedArray<uint8_t>*>)
      return ReadBlock();
    else if constexpr (std::is_same_v<T, bool>)
      return m_Binary.ReadBoolean();
    else if constexpr (std::is_enum_v<T>)
      return T(Read<std::underlying_type_t<T>>());
    else if constexpr (std::is_same_v<T, uint64_t>)
      return ReadPacked();
    else if constexpr (std::is_same_v<T, uint32_t>)
      return ReadPacked32();
    else if constexpr (std::is_same_v<T, int32_t>)
      return Unzigzag(ReadPacked32());
    else {
      static_assert(PlainValue<T>);
      T value;
      std::memcpy(static_cast<void*>(&value), ReadRaw(sizeof(T)).data(), sizeof(T));
      return value;
    }
  }
  // For what the game takes over as it comes: a number that is none is as bad as a missing one.
  template <class T>
  T ReadFinite() {
    T value = Read<T>();
    bool isFinite = true;
    if constexpr (std::is_floating_point_v<T>)
      isFinite = std::isfinite(value);
    else if constexpr (kParts<T> != nullptr)
      isFinite = IsFinite(value);
    if (!isFinite) throw FormatFault("A number that is none.");
    return value;
  }
  uint64_t ReadPacked();
  uint32_t ReadPacked32();
  int ReadCount();  // of things that take a byte each at least

  std::span<const uint8_t> ReadRaw(int count) { return m_Binary.ReadBytes(count); }  // valid as long as the message
  RentedArray<uint8_t>* ReadBytesRented(int count);                                  // for the caller to destroy
  int Remaining() const { return m_Binary.Remaining(); }

 private:
  static int32_t Unzigzag(uint32_t value) { return int32_t(value >> 1) ^ -int32_t(value & 1); }
  Text ReadText();
  RentedArray<uint8_t>* ReadBlock();

  game::FastMemoryStream m_Stream;
  game::FastBinaryReader m_Binary{m_Stream};
};

}  // namespace net
