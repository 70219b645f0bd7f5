#pragma once

#include "engine/base/Text.h"
#include "foundation/fastio/BinaryReader.h"
#include "foundation/fastio/FastMemoryStream.h"

namespace game {

class FastBinaryReader : public BinaryReader<FastBinaryReader> {
 public:
  explicit FastBinaryReader(FastMemoryStream& stream) : m_Stream(stream) {}

  int Position() const { return m_Stream.Position(); }
  void SetPosition(int position) { m_Stream.SetPosition(position); }
  int Remaining() const { return m_Stream.Length() - m_Stream.Position(); }

  // No copy: valid until the stream is written.
  std::span<const uint8_t> ReadBytes(int count) {
    if (count < 0) throw engine::ArgumentRangeFault("count");
    if (count > Remaining()) throw engine::EndOfStream("The stream ends too early.");
    return m_Stream.Read(count);
  }
  // For the caller to destroy. Fewer at the end of the stream; no claim rents more than what is there.
  RentedArray<uint8_t>* ReadBytesRented(int count) {
    if (count < 0) throw engine::ArgumentRangeFault("count");
    auto* rented = RentedArray<uint8_t>::RentArray(std::min(count, Remaining()));
    rented->AddRange(m_Stream.Read(count));
    return rented;
  }
  engine::Text ReadString() { return engine::ValidUtf8(ReadText()); }

 private:
  friend BinaryReader;
  std::span<const uint8_t> FillBuffer(int count) { return ReadBytes(count); }

  FastMemoryStream& m_Stream;
};

}  // namespace game
