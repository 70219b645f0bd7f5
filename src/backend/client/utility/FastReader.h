#pragma once

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"
#include "foundation/fastio/BinaryReader.h"

namespace game::tessel {

using Guid = std::array<uint8_t, 16>;  // the first three groups with their low bytes first

// Walks over received bytes without copying them. Throws engine::EndOfStream when they end too early.
class FastReader : public BinaryReader<FastReader> {
 public:
  static constexpr int kMaxStringLength = 32'768;

  explicit FastReader(std::span<const uint8_t> bytes) : m_Bytes(bytes) {}

  int Length() const { return int(m_Bytes.size()); }
  int Position() const { return m_Position; }
  void SetPosition(int position) { m_Position = position; }
  bool EndOfStream() const { return m_Position >= Length(); }
  Text ToString() const { return Describe(m_Bytes.size()); }

  char16_t ReadChar() { return ReadUInt16(); }
  Decimal ReadDecimal();
  Guid ReadGuid();

  // Small numbers take a single byte.
  uint64_t ReadPackedUInt64();
  uint32_t ReadPackedUInt32();
  int64_t ReadPackedInt64();
  int32_t ReadPackedInt32();

  std::span<const uint8_t> ReadBytesSegment(int count);  // a view
  Bytes ReadBytes(int count);
  void ReadBytes(std::span<uint8_t> bytes, int count);
  int Read(std::span<uint8_t> buffer);  // as much as there is; returns how much

  static Text ToText(std::span<const uint8_t> bytes);  // throws FormatFault unless they are UTF-8

  // These can be absent.
  Text ReadString();
  Bytes ReadBytesAndSize();
  std::span<const uint8_t> ReadBytesAndSizeSegment();  // without data when absent

 private:
  friend BinaryReader;
  std::span<const uint8_t> FillBuffer(int count);
  Text Describe(size_t mostBytes) const;

  std::span<const uint8_t> m_Bytes;
  int m_Position = 0;
};

}  // namespace game::tessel
