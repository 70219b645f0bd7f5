#include "foundation/fastio/FastMemoryStream.h"

namespace game {

template class RentedArray<uint8_t>;
namespace {

constexpr size_t kFirstCapacity = 256;

ArrayPool<uint8_t>& Pool() { return RentedArray<uint8_t>::Default(); }

}  // namespace

FastMemoryStream::FastMemoryStream(int capacity) : m_Array(Pool().Rent(capacity)), m_Grows(true) {}

FastMemoryStream::FastMemoryStream(std::span<const uint8_t> buffer)
    : FastMemoryStream({const_cast<uint8_t*>(buffer.data()), buffer.size()}, false) {}

FastMemoryStream::FastMemoryStream(std::span<uint8_t> buffer, bool writable)
    : m_Array(buffer), m_Length(int(buffer.size())), m_Writable(writable) {}

FastMemoryStream::~FastMemoryStream() {
  if (m_Grows) Pool().Return(m_Array);
}

void FastMemoryStream::SetLength(int length) {
  if (length < 0) throw engine::ArgumentRangeFault("value");
  Reserve(size_t(length));
  if (length > m_Length) std::ranges::fill(m_Array.subspan(size_t(m_Length), size_t(length - m_Length)), 0);
  m_Length = length;
  m_Position = std::min(m_Position, length);
}

void FastMemoryStream::SetPosition(int position) {
  if (position < 0 || position > m_Length) throw engine::ArgumentRangeFault("value");
  m_Position = position;
}

RentedArray<uint8_t>* FastMemoryStream::TakeRent() const {
  RentedArray<uint8_t>* rented = RentedArray<uint8_t>::RentArray(m_Length);
  rented->AddRange(Bytes());
  return rented;
}

void FastMemoryStream::Reserve(size_t length) {
  if (!m_Writable) throw engine::NotSupported("The stream is for reading.");
  if (length <= m_Array.size()) return;
  if (!m_Grows) throw engine::NotSupported("The stream can't grow.");
  if (length > INT32_MAX) throw engine::OverflowFault("The stream would be too long.");
  size_t capacity = std::clamp<size_t>(2 * m_Array.size(), std::max(length, kFirstCapacity), INT32_MAX);
  std::span<uint8_t> array = Pool().Rent(int(capacity));
  std::ranges::copy(Bytes(), array.begin());
  Pool().Return(std::exchange(m_Array, array));
}

}  // namespace game
