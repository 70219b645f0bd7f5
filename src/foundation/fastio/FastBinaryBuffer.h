#pragma once

#include "foundation/fastio/BinaryReader.h"
#include "foundation/fastio/BinaryWriter.h"
#include "foundation/fastio/RentedArray.h"

namespace game {

// Writes and reads values in a rented array, whose `Count` is the end of what can be read.
class FastBinaryBuffer : public BinaryWriter<FastBinaryBuffer>, public BinaryReader<FastBinaryBuffer> {
 public:
  FastBinaryBuffer();                                       // with an array of its own
  explicit FastBinaryBuffer(RentedArray<uint8_t>* buffer);  // which stays the caller's

  RentedArray<uint8_t>* Buffer() const { return m_Buffer; }
  int Position() const { return m_Position; }
  void SetPosition(int position);
  int Count() const { return m_Buffer->Count(); }
  void SetCount(int count);
  engine::Text ToString() const;

  uint8_t ReadByte();
  int Read() { return int(ReadChar()); }
  // Unlike those of the readers of streams, its last 8 bytes are the flags and the high word.
  Decimal ReadDecimal();
  engine::Text ReadString();
  std::span<const uint8_t> ReadBytes(int count);  // valid until the next write
  void ReadBytes(std::span<uint8_t> buffer, int count);
  void ReadBytes(std::span<uint8_t> buffer, int index, int count);  // to `index` in the buffer

  using BinaryWriter::Write;
  void Write(const Decimal& value);
  void Write(const engine::Text& value);
  void Write(std::span<const uint8_t> bytes) { Write(bytes, int(bytes.size())); }
  void Write(std::span<const uint8_t> bytes, int count) { WriteAt(bytes, m_Position, count); }
  // The place moves only when it would lie before the end of these bytes.
  void WriteAt(std::span<const uint8_t> bytes, int targetOffset, int count);

 private:
  friend BinaryReader;
  std::span<const uint8_t> FillBuffer(int numBytes);

  RentedArray<uint8_t>::Holder m_Own;
  RentedArray<uint8_t>* m_Buffer;
  int m_Position = 0;
};

}  // namespace game
