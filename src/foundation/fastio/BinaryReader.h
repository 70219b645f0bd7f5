#pragma once

#include <bit>
#include <cstring>
#include <span>

#include "engine/base/Fault.h"
#include "foundation/fastio/Characters.h"
#include "foundation/fastio/FixedWidth.h"

namespace game {

// The values that `Reader` can read. It brings `Position`, `SetPosition`, `ReadBytes(count)`, which gives a view, and
// `FillBuffer(count)`, the same for values of fixed width.
template <class Reader>
class BinaryReader {
 public:
  bool ReadBoolean() { return ReadByte() != 0; }
  uint8_t ReadByte() { return Read<uint8_t>(); }
  int8_t ReadSByte() { return Read<int8_t>(); }
  int16_t ReadInt16() { return Read<int16_t>(); }
  uint16_t ReadUInt16() { return Read<uint16_t>(); }
  int32_t ReadInt32() { return Read<int32_t>(); }
  uint32_t ReadUInt32() { return Read<uint32_t>(); }
  int64_t ReadInt64() { return Read<int64_t>(); }
  uint64_t ReadUInt64() { return Read<uint64_t>(); }
  float ReadSingle() { return Read<float>(); }
  double ReadDouble() { return Read<double>(); }
  Decimal ReadDecimal() { return Read<Decimal>(); }

  // The place stays when it isn't a whole one.
  char32_t ReadChar() {
    int start = Self().Position();
    try {
      std::string bytes(1, char(Self().ReadByte()));
      for (int rest = std::countl_one(uint8_t(bytes[0])) - 1; rest > 0; --rest) bytes += char(Self().ReadByte());
      return DecodeCharacter(bytes);
    } catch (...) {
      Self().SetPosition(start);
      throw;
    }
  }

  int Read7BitEncodedInt() {
    uint32_t value = 0;
    for (int shift = 0; shift < 35; shift += 7) {
      uint8_t group = Self().ReadByte();
      value |= uint32_t(group & 0x7F) << shift;
      if (group < 0x80) return int(value);
    }
    throw engine::FormatFault("Format_Bad7BitInt32");
  }

 protected:
  std::string_view ReadText() {
    int length = Read7BitEncodedInt();
    if (length < 0) throw engine::FormatFault("IO.IO_InvalidStringLen_Len");
    std::span<const uint8_t> bytes = Self().ReadBytes(length);
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
  }

 private:
  Reader& Self() { return static_cast<Reader&>(*this); }

  template <FixedWidth T>
  T Read() {
    T value;
    std::memcpy(&value, Self().FillBuffer(sizeof(T)).data(), sizeof(T));
    return value;
  }
};

}  // namespace game
