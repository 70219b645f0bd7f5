/*
 * Turns values into bytes and appends them to m_Bytes. The buffer can be reused: Clear empties it
 * for the next message, and ToArraySegment shows the current bytes without a copy, where ToArray
 * makes one. Neither types nor field names are recorded, so a reader has to make the matching
 * calls in the same order.
 */
#pragma once

#include "backend/client/utility/FastReader.h"

namespace game::tessel {

// Appends to bytes that grow, as FastReader reads them.
class FastWriter {
 public:
  static constexpr int MaxStringLength = FastReader::kMaxStringLength;

  std::vector<uint8_t>& Buffer() { return m_Bytes; }  // for whoever encodes straight into it
  int Length() const { return int(m_Bytes.size()); }
  void Clear() { m_Bytes.clear(); }  // keeps its room
  Bytes ToArray() const;
  std::span<const uint8_t> ToArraySegment() const { return m_Bytes; }  // until the next write
  void SetInt32(int position, int32_t value);

  void WriteByte(uint8_t value) { Write(value); }
  void WriteSByte(int8_t value) { Write(value); }
  void WriteBoolean(bool value) { Write(value); }
  void WriteChar(char16_t value) { Write(uint16_t(value)); }
  void WriteUInt16(uint16_t value) { Write(value); }
  void WriteInt16(int16_t value) { Write(value); }
  void WriteUInt32(uint32_t value) { Write(value); }
  void WriteInt32(int32_t value) { Write(value); }
  void WriteUInt64(uint64_t value) { Write(value); }
  void WriteInt64(int64_t value) { Write(value); }
  void WriteSingle(float value) { Write(value); }
  void WriteDouble(double value) { Write(value); }
  // In the order in which FastReader::ReadDecimal fills them.
  void WriteDecimal(const Decimal& value) { Append(ToBytes(value.flags, value.high, value.low, value.middle)); }
  void WriteGuid(const Guid& value) { Append(value); }

  void WritePackedUInt64(uint64_t value);
  void WritePackedUInt32(uint32_t value) { WritePackedUInt64(value); }
  // Moves the sign to the lowest bit so that small negative numbers stay short: -5 becomes 9, a
  // single byte.
  void WritePackedInt64(int64_t value) { WritePackedUInt64(uint64_t(value) << 1 ^ uint64_t(value >> 63)); }
  // Both operands are 32 bits wide, which keeps the result in the range that ReadPackedUInt32
  // accepts.
  void WritePackedInt32(int32_t value) { WritePackedUInt64(uint32_t(value) << 1 ^ uint32_t(value >> 31)); }

  void WriteString(const Text& text);
  void WriteBytesAndSize(const Bytes& bytes);
  void WriteBytesAndSizeSegment(std::span<const uint8_t> bytes);  // without data they are absent

 private:
  void Append(std::span<const uint8_t> bytes);
  template <FixedWidth T>
  void Write(T value) {
    Append(ToBytes(value));
  }

  std::vector<uint8_t> m_Bytes;
};

}  // namespace game::tessel
