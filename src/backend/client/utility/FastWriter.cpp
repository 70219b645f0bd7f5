/*
 * Encodes values into a growing byte buffer, in the form that FastReader decodes. New bytes go
 * through Append, while SetInt32 overwrites earlier ones. Packed numbers take one to nine bytes,
 * depending on their value, and a byte block has its size plus one in front in that form.
 */
#include "backend/client/utility/FastWriter.h"

#include "engine/base/Format.h"

namespace game::tessel {

Bytes FastWriter::ToArray() const { return Bytes(m_Bytes); }

// Four bytes from position on must have been written already, because the copy doesn't grow the
// buffer.
void FastWriter::SetInt32(int position, int32_t value) {
  std::ranges::copy(ToBytes(value), m_Bytes.begin() + position);
}

void FastWriter::Append(std::span<const uint8_t> bytes) { m_Bytes.insert(m_Bytes.end(), bytes.begin(), bytes.end()); }

void FastWriter::WritePackedUInt64(uint64_t value) {
  if (value <= 240) return WriteByte(uint8_t(value));
  if (value <= 2287) {
    // 1000 is 760 above 240: this writes 241 + 2, then the low byte 248.
    WriteByte(uint8_t(241 + (value - 240) / 256));
    return WriteByte(uint8_t(value - 240));
  }
  if (value <= 67823) {
    WriteByte(249);
    WriteByte(uint8_t((value - 2288) / 256));
    return WriteByte(uint8_t(value - 2288));
  }
  // The first byte, 250 to 255, stands for 3 to 8 more: 100000 becomes 250, 160, 134, 1.
  size_t size = std::max<size_t>((std::bit_width(value) + 7) / 8, 3);
  WriteByte(uint8_t(247 + size));
  auto bytes = ToBytes(value);
  Append(std::span(bytes).first(size));
}

void FastWriter::WriteString(const Text& text) {
  if (text.IsAbsent()) return WriteUInt16(0);
  // Keeps the stored size, one more than this, within the 32768 that ReadString takes.
  if (text.Size() >= MaxStringLength)
    throw IndexFault(
        Format("NetworkWriter.Write(string) too long: {0}. Limit: {1}", text.Size(), MaxStringLength).Str());
  WriteUInt16(uint16_t(text.Size() + 1));
  Append({reinterpret_cast<const uint8_t*>(text.Str().data()), text.Str().size()});
}

void FastWriter::WriteBytesAndSize(const Bytes& bytes) {
  if (bytes.IsAbsent()) return WriteByte(0);
  WritePackedUInt32(uint32_t(bytes.Count()) + 1);
  Append({bytes.begin(), bytes.end()});
}

void FastWriter::WriteBytesAndSizeSegment(std::span<const uint8_t> bytes) {
  if (!bytes.data()) return WriteByte(0);
  WritePackedUInt32(uint32_t(bytes.size()) + 1);
  Append(bytes);
}

}  // namespace game::tessel
