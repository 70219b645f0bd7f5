/*
 * Encodes what Reader decodes; a flag before texts and blocks tells absent from empty.
 */
#include "net/Writer.h"

namespace net {

void Writer::Write(const Text& value) {
  Write(!value.IsAbsent());
  if (!value.IsAbsent()) m_Binary.Write(value);
}

void Writer::Write(const RentedArray<uint8_t>* block) {
  Write(block != nullptr);
  if (!block) return;
  WritePacked(uint64_t(block->Count()));
  WriteRaw(*block);
}

void Writer::WritePacked(uint64_t value) {
  uint8_t bytes[9];
  size_t count = 1;
  if (value <= 240) {
    bytes[0] = uint8_t(value);
  } else if (value <= 2287) {
    bytes[0] = uint8_t(241 + (value - 240) / 256);
    // The cast keeps the remainder by 256.
    bytes[1] = uint8_t(value - 240);
    count = 2;
  } else if (value <= 67823) {
    // 3000 leaves 712, written as 249, 2, 200.
    bytes[0] = 249;
    bytes[1] = uint8_t((value - 2288) >> 8);
    bytes[2] = uint8_t(value - 2288);
    count = 3;
  } else {
    // 100,000 has 17 bits, so width 3 and lead 250. All eight bytes are copied, but only `width`
    // are sent.
    size_t width = std::max<size_t>(3, (size_t(std::bit_width(value)) + 7) / 8);
    bytes[0] = uint8_t(247 + width);
    std::memcpy(bytes + 1, &value, 8);
    count = 1 + width;
  }
  WriteRaw({bytes, count});
}

}  // namespace net
