#include "foundation/fastio/FastBinaryBuffer.h"

#include "engine/base/Format.h"

namespace game {
namespace {

engine::IndexFault OutOfRange(std::string_view what, int number, const FastBinaryBuffer& buffer) {
  return engine::IndexFault(
      engine::Format("NetworkReader:ReadBytes {0}out of range: ({1}) {2}", what, number, buffer.ToString()).Str());
}

}  // namespace

FastBinaryBuffer::FastBinaryBuffer() : m_Own(RentedArray<uint8_t>::RentArray(64)), m_Buffer(m_Own.get()) {}

FastBinaryBuffer::FastBinaryBuffer(RentedArray<uint8_t>* buffer) : m_Buffer(buffer) {}

void FastBinaryBuffer::SetPosition(int position) {
  if (position < 0 || position > Count()) throw engine::ArgumentRangeFault("value");
  m_Position = position;
}

void FastBinaryBuffer::SetCount(int count) {
  if (count < 0) throw engine::ArgumentRangeFault("value");
  m_Buffer->SetCount(count);
  m_Position = std::min(m_Position, count);
}

engine::Text FastBinaryBuffer::ToString() const {
  return engine::Format("FastBuf sz:{0} pos:{1}", Count(), m_Position);
}

uint8_t FastBinaryBuffer::ReadByte() {
  if (m_Position >= Count()) throw engine::IndexFault("NetworkReader:ReadByte out of range:" + ToString().Str());
  return m_Buffer->Buffer()[size_t(m_Position++)];
}

std::span<const uint8_t> FastBinaryBuffer::FillBuffer(int numBytes) {
  if (numBytes > Count() - m_Position) throw engine::ArgumentRangeFault("numBytes", "End of buffer");
  return ReadBytes(numBytes);
}

Decimal FastBinaryBuffer::ReadDecimal() {
  Decimal value = BinaryReader::ReadDecimal();
  std::swap(value.high, value.flags);
  return value;
}

engine::Text FastBinaryBuffer::ReadString() {
  std::string_view bytes = ReadText();
  std::string text = engine::ValidUtf8(bytes);
  if (text != bytes) throw engine::FormatFault("The text is no UTF-8.");
  return text;
}

std::span<const uint8_t> FastBinaryBuffer::ReadBytes(int count) {
  if (count < 0 || count > Count() - m_Position) throw OutOfRange("", count, *this);
  m_Position += count;
  return m_Buffer->ToSegment().subspan(size_t(m_Position - count), size_t(count));
}

void FastBinaryBuffer::ReadBytes(std::span<uint8_t> buffer, int count) {
  if (count > std::ssize(buffer)) throw OutOfRange("", count, *this);
  std::ranges::copy(ReadBytes(count), buffer.begin());
}

void FastBinaryBuffer::ReadBytes(std::span<uint8_t> buffer, int index, int count) {
  if (index < 0 || index > std::ssize(buffer)) throw OutOfRange("Index ", index, *this);
  if (count < 0 || count > std::min<int64_t>(Count() - m_Position, std::ssize(buffer) - index))
    throw OutOfRange("Count ", count, *this);
  std::ranges::copy(ReadBytes(count), buffer.begin() + index);
}

void FastBinaryBuffer::Write(const Decimal& value) { Write4(value.low, value.middle, value.flags, value.high); }

void FastBinaryBuffer::Write(const engine::Text& value) {
  if (engine::ValidUtf8(value) != value.Str()) throw engine::FormatFault("The text is no UTF-8.");
  BinaryWriter::Write(value);
}

void FastBinaryBuffer::WriteAt(std::span<const uint8_t> bytes, int targetOffset, int count) {
  if (count < 0) throw engine::ArgumentRangeFault("count", "Must be non negative value");
  if (count > std::ssize(bytes)) engine::ThrowIndexFault(count, std::ssize(bytes));
  if (targetOffset < 0 || targetOffset > Count()) throw engine::ArgumentRangeFault("targetOffset");
  if (count > INT32_MAX - targetOffset) throw engine::OverflowFault("The buffer would be too long.");
  int end = targetOffset + count;
  if (end > Count()) m_Buffer->SetCount(end);
  std::ranges::copy(bytes.first(size_t(count)), m_Buffer->Buffer().begin() + targetOffset);
  m_Position = std::max(m_Position, end);
}

}  // namespace game
