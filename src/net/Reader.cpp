/*
 * Decodes the packed numbers, counts, texts and blocks that Writer encodes.
 */
#include "net/Reader.h"

namespace net {

// The first byte is the value or tells how to go on. 243 then 248 gives 240 + 256 * 2 + 248 =
// 1000.
uint64_t Reader::ReadPacked() {
  uint64_t lead = Read<uint8_t>();
  if (lead <= 240) return lead;
  if (lead <= 248) return 240 + 256 * (lead - 241) + Read<uint8_t>();
  if (lead == 249) {
    std::span<const uint8_t> bytes = ReadRaw(2);
    return 2288 + 256 * uint64_t(bytes[0]) + bytes[1];
  }
  // Leads 250 to 255 announce 3 to 8 bytes, lowest first; the upper ones stay zero.
  std::span<const uint8_t> bytes = ReadRaw(int(lead) - 247);
  uint64_t value = 0;
  std::memcpy(&value, bytes.data(), bytes.size());
  return value;
}

uint32_t Reader::ReadPacked32() {
  uint64_t value = ReadPacked();
  if (value > UINT32_MAX) throw OverflowFault("The number takes more than 32 bits.");
  return uint32_t(value);
}

int Reader::ReadCount() {
  uint64_t count = ReadPacked();
  if (count > uint64_t(Remaining())) throw EndOfStream("More is announced than there is.");
  return int(count);
}

RentedArray<uint8_t>* Reader::ReadBytesRented(int count) {
  // Read before renting: if this throws, no array is left without an owner.
  std::span<const uint8_t> bytes = ReadRaw(count);
  RentedArray<uint8_t>* rented = RentedArray<uint8_t>::RentArray(count);
  rented->AddRange(bytes);
  return rented;
}

Text Reader::ReadText() { return Read<bool>() ? m_Binary.ReadString() : Text(); }

RentedArray<uint8_t>* Reader::ReadBlock() { return Read<bool>() ? ReadBytesRented(ReadCount()) : nullptr; }

}  // namespace net
