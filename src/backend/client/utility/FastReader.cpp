/*
 * Decodes received bytes, front to back, into numbers, text and byte blocks. Reads end up in
 * ReadBytesSegment, which checks the range and then moves m_Position; packed numbers are put
 * together from single bytes. Sizes of text and byte blocks are stored plus one, which leaves 0
 * for absent. Views point into the received bytes and hold only as long as those do, while Bytes
 * and Text are copies.
 */
#include "backend/client/utility/FastReader.h"

#include "engine/base/Format.h"

namespace game::tessel {
namespace {

constexpr size_t kShownInFaults = 64;  // bytes; a frame can have a million

Bytes Copy(std::span<const uint8_t> view) { return Bytes(std::vector(view.begin(), view.end())); }

// Undoes the writer's zigzag, where the lowest bit holds the sign: 0, 1, 2, 3 become 0, -1, 1, -2.
// For 3 the shift gives 1, and the mask of all ones flips it to -2.
template <class T>
auto UnZigZag(T value) {
  return std::make_signed_t<T>(value >> 1 ^ (T(0) - (value & 1)));
}

}  // namespace

Text FastReader::Describe(size_t mostBytes) const {
  static constexpr char kDigits[] = "0123456789ABCDEF";
  std::string hex;
  for (uint8_t byte : m_Bytes.first(std::min(mostBytes, m_Bytes.size()))) {
    if (!hex.empty()) hex += '-';
    hex += kDigits[byte >> 4];
    hex += kDigits[byte & 15];
  }
  if (mostBytes < m_Bytes.size()) hex += "...";
  return Format("NetworkReader pos={0} len={1} buffer={2}", m_Position, Length(), hex);
}

std::span<const uint8_t> FastReader::FillBuffer(int count) {
  // Comparing with what is left avoids the overflow that m_Position + count could have. On failure
  // the position goes to the end, so that EndOfStream() holds afterwards.
  if (m_Position >= 0 && count <= Length() - m_Position) return ReadBytesSegment(count);
  m_Position = std::max(m_Position, Length());
  throw engine::EndOfStream("ReadByte out of range:" + Describe(kShownInFaults).Str());
}

std::span<const uint8_t> FastReader::ReadBytesSegment(int count) {
  if (count < 0 || m_Position < 0 || count > Length() - m_Position)
    throw engine::EndOfStream(Format("ReadBytesSegment can't read {0} bytes because it would read past the end of the "
                                     "stream. {1}",
                                     count, Describe(kShownInFaults))
                                  .Str());
  m_Position += count;
  return m_Bytes.subspan(size_t(m_Position - count), size_t(count));
}

Bytes FastReader::ReadBytes(int count) { return Copy(ReadBytesSegment(count)); }

void FastReader::ReadBytes(std::span<uint8_t> bytes, int count) {
  if (std::ssize(bytes) < count)
    throw engine::EndOfStream(
        Format("ReadBytes can't read {0} + bytes because the passed byte[] only has length {1}", count, bytes.size())
            .Str());
  std::ranges::copy(ReadBytesSegment(count), bytes.begin());
}

int FastReader::Read(std::span<uint8_t> buffer) {
  int count = std::clamp(int(buffer.size()), 0, std::max(Length() - m_Position, 0));
  ReadBytes(buffer, count);
  return count;
}

Decimal FastReader::ReadDecimal() {
  Decimal value;
  for (uint32_t* word : {&value.flags, &value.high, &value.low, &value.middle}) *word = ReadUInt32();
  return value;
}

Guid FastReader::ReadGuid() {
  Guid guid;
  ReadBytes(guid, int(guid.size()));
  return guid;
}

uint64_t FastReader::ReadPackedUInt64() {
  uint64_t first = ReadByte();
  if (first <= 240) return first;
  // 1000 comes as 243, 248: 240 + 256 * 2 + 248.
  if (first <= 248) return 240 + 256 * (first - 241) + ReadByte();
  if (first == 249) {
    // Read in a statement of its own, since the operands of + may be evaluated in either order.
    uint64_t high = ReadByte();
    return 2288 + 256 * high + ReadByte();
  }
  uint64_t value = 0;
  for (uint64_t i = 0; i < first - 247; ++i) value |= uint64_t(ReadByte()) << 8 * i;
  return value;
}

uint32_t FastReader::ReadPackedUInt32() {
  uint64_t value = ReadPackedUInt64();
  if (value > UINT32_MAX) throw OverflowFault("The packed number has more than 32 bits.");
  return uint32_t(value);
}

int64_t FastReader::ReadPackedInt64() { return UnZigZag(ReadPackedUInt64()); }
int32_t FastReader::ReadPackedInt32() { return UnZigZag(ReadPackedUInt32()); }

Text FastReader::ReadString() {
  int size = ReadUInt16();
  if (size == 0) return {};
  // The largest stored size is 32768, for a text of 32767 bytes.
  if (size > kMaxStringLength)
    throw engine::EndOfStream(Format("ReadString too long: {0}. Limit is: {1}", size - 1, kMaxStringLength).Str());
  return ToText(ReadBytesSegment(size - 1));
}

Text FastReader::ToText(std::span<const uint8_t> bytes) {
  std::string text(bytes.begin(), bytes.end());
  if (ValidUtf8(text) != text) throw FormatFault("The text isn't UTF-8.");
  return text;
}

std::span<const uint8_t> FastReader::ReadBytesAndSizeSegment() {
  uint32_t size = ReadPackedUInt32();
  if (size == 0) return {};
  if (size - 1 > INT32_MAX) throw OverflowFault("There are never so many bytes.");
  return ReadBytesSegment(int(size - 1));
}

Bytes FastReader::ReadBytesAndSize() {
  std::span<const uint8_t> view = ReadBytesAndSizeSegment();
  // An empty block still has a data pointer, as its size comes before it in the buffer; only an
  // absent one has none.
  return view.data() ? Copy(view) : Bytes();
}

}  // namespace game::tessel
