#pragma once

#include "foundation/fastio/BinaryWriter.h"
#include "foundation/fastio/FastMemoryStream.h"

namespace game {

class FastBinaryWriter : public BinaryWriter<FastBinaryWriter> {
 public:
  explicit FastBinaryWriter(FastMemoryStream& stream) : m_Stream(stream) {}

  using BinaryWriter::Write;
  void Write(std::span<const uint8_t> bytes) { m_Stream.Write(bytes); }

 private:
  FastMemoryStream& m_Stream;
};

}  // namespace game
