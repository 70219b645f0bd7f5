/*
 * Checks the readers and writers of plain binary data, together with their small helpers for
 * conversion, shifting and string building. The stream classes and FastBinaryBuffer mostly share
 * one form, so common cases run through both. They differ in the layout of decimals and in their
 * answer to broken text, which the stream reader mends and the buffer refuses. Further tests hold
 * that a length claimed by the input reserves no memory, that a fault leaves the buffer's position
 * alone, and that rented memory is used again.
 */
#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

#include "foundation/fastio/ExtensionMethods.h"
#include "foundation/fastio/FastBinaryBuffer.h"
#include "foundation/fastio/FastBinaryReader.h"
#include "foundation/fastio/FastBinaryWriter.h"
#include "foundation/fastio/FastConverter.h"
#include "foundation/fastio/FloatConversion.h"
#include "foundation/fastio/StringBuilderCache.h"
#include "net/fastio/FaultOf.h"

namespace game {
namespace {

using Rented = RentedArray<uint8_t>;

std::string Hex(std::span<const uint8_t> bytes) {
  std::string text;
  for (uint8_t byte : bytes) {
    // Room for a space, two digits and the closing zero.
    char digits[4];
    std::snprintf(digits, sizeof digits, text.empty() ? "%02X" : " %02X", byte);
    text += digits;
  }
  return text;
}

// The number 15 with one decimal place; the count of places sits in the flags from bit 16 on.
const Decimal kOneAndAHalf{15, 0, 0, 1 << 16};

// Runs the same calls on both writers. Decimals can't be tested this way, as their bytes differ
// between the two.
template <class Call>
void ExpectBytes(const char* hex, Call write) {
  FastMemoryStream stream;
  FastBinaryWriter writer(stream);
  write(writer);
  EXPECT_EQ(Hex(stream.Bytes()), hex);
  FastBinaryBuffer buffer;
  write(buffer);
  EXPECT_EQ(Hex(*buffer.Buffer()), hex);
}

TEST(BinaryWriter, LittleEndianInFullWidth) {
  ExpectBytes("01 FE FF 01 00 00 00", [](auto& out) {
    out.Write(true);
    out.Write(int16_t(-2));
    out.Write(1);
  });
  ExpectBytes("00 00 80 3F 00 00 00 00 00 00 F0 3F", [](auto& out) {
    out.Write(1.0f);
    out.Write(1.0);
  });
  // The arguments are of mixed types, but all four are written as floats.
  ExpectBytes("00 00 00 BF 00 00 80 3F 00 00 00 00 00 00 00 40", [](auto& out) { out.Write4(-0.5f, 1, 0, 2); });
  // Seven bits at a time, the lowest first, with the top bit set while more follow: 300 is 2 * 128
  // + 44, so AC and then 02. -1 counts as 32 set bits and needs five bytes.
  ExpectBytes("AC 02 FF FF FF FF 0F", [](auto& out) {
    out.Write7BitEncodedInt(300);
    out.Write7BitEncodedInt(-1);
  });
  // Only texts carry a length, and it counts bytes: "é" has two. The single character and the
  // array are written bare, so a reader must know their size.
  ExpectBytes("00 02 C3 A9 F0 9F 98 80 07 08", [](auto& out) {
    out.Write("");
    out.Write("é");
    out.Write(U'😀');
    out.Write(std::vector<uint8_t>{7, 8});
  });
}

// For the buffer, out and in are the same object with one position, so rewind has to come between
// writing and reading.
template <class Writer, class Reader>
void ExpectSameBack(Writer& out, Reader& in, std::function<void()> rewind) {
  std::string longText;
  for (int i = 0; i < 100; ++i) longText += "a€😀";  // characters lie across any chunk's end
  out.Write(int8_t(-3));
  out.Write(uint16_t(65000));
  // Written without a sign and read with one: the top bit alone is the smallest 64-bit number.
  out.Write(uint64_t(1) << 63);
  out.Write(kOneAndAHalf);
  out.Write(longText);
  out.Write(U'€');
  out.Write(-0.5);
  rewind();
  EXPECT_EQ(in.ReadSByte(), -3);
  EXPECT_EQ(in.ReadUInt16(), 65000);
  EXPECT_EQ(in.ReadInt64(), INT64_MIN);
  EXPECT_EQ(in.ReadDecimal(), kOneAndAHalf);
  EXPECT_EQ(in.ReadString(), longText);
  EXPECT_EQ(in.ReadChar(), U'€');
  EXPECT_EQ(in.ReadDouble(), -0.5);
}

TEST(BinaryReader, ReadsWhatWasWritten) {
  FastMemoryStream stream;
  FastBinaryWriter writer(stream);
  FastBinaryReader reader(stream);
  ExpectSameBack(writer, reader, [&] { stream.SetPosition(0); });
  EXPECT_EQ(reader.Remaining(), 0);
  FastBinaryBuffer buffer;
  ExpectSameBack(buffer, buffer, [&] { buffer.SetPosition(0); });
}

TEST(BinaryReader, ClaimsFromOutsideReserveNothing) {
  // The first five bytes are the length 2147483647, and just three more follow.
  const uint8_t bytes[] = {0xFF, 0xFF, 0xFF, 0xFF, 0x07, 'a', 0xFF, 'b'};
  FastMemoryStream stream(bytes);
  FastBinaryReader reader(stream);
  EXPECT_THROW(reader.ReadString(), engine::EndOfStream) << "2 GB";
  // Continues behind the claimed length, since the fault above may have left the position
  // anywhere.
  stream.SetPosition(5);
  // Gives what is there instead of failing. The capacity checked below proves that the claim was
  // not used to reserve memory.
  Rented::Holder rest(reader.ReadBytesRented(INT32_MAX));
  EXPECT_EQ(Hex(*rest), "61 FF 62");
  EXPECT_LT(rest->Capacity(), 100);
  // The stream is at its end by now, yet asking for nothing is still fine.
  EXPECT_EQ(Rented::Holder(reader.ReadBytesRented(0))->Count(), 0);
  EXPECT_EQ(FaultOf([&] { reader.ReadBytesRented(-1); }), "Argument is out of range: count");
  EXPECT_THROW(reader.ReadByte(), engine::EndOfStream);

  const uint8_t broken[] = {3, 'a', 0xFF, 'b'};
  FastMemoryStream brokenStream(broken);
  EXPECT_EQ(FastBinaryReader(brokenStream).ReadString(), "a\uFFFDb");
}

TEST(FastMemoryStream, HandsOutACopyAndStaysUsable) {
  FastMemoryStream stream;
  FastBinaryWriter writer(stream);
  for (int i = 0; i < 1000; ++i) writer.Write(i);
  Rented::Holder rented(stream.TakeRent());
  EXPECT_EQ(rented->Count(), 4000);
  EXPECT_TRUE(std::ranges::equal(rented->ToSegment(), stream.Bytes()));
  // Cutting also pulls the position back to 2, so the 9 lands at index 2.
  stream.SetLength(2);
  writer.Write(uint8_t(9));
  // The byte at index 4 was 01 before the cut, from the second number. Growing again must show 0
  // there.
  stream.SetLength(5);
  EXPECT_EQ(Hex(stream.Bytes()), "00 00 09 00 00") << "nothing old comes back";
  EXPECT_EQ(stream.Position(), 3);

  uint8_t fixed[3] = {1, 2, 3};
  // Only the first stream may write. Both work on the given array itself, so the 8 shows up in it.
  FastMemoryStream narrow(fixed, true), closed(fixed);
  narrow.Write(std::vector<uint8_t>{7, 8});
  EXPECT_EQ(fixed[1], 8);
  // Two bytes from position 2 would need a fourth place, and a given array can't grow.
  EXPECT_THROW(narrow.Write(std::vector<uint8_t>{7, 8}), engine::NotSupported);
  EXPECT_THROW(closed.Write(std::vector<uint8_t>{7}), engine::NotSupported);
}

#if __has_feature(address_sanitizer)
// One counter for each thread, so allocations of other threads don't disturb the result.
thread_local int s_Allocations = 0;

TEST(FastMemoryStream, MessagesAllocateNothingOnceRunning) {
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++s_Allocations; },
                                            [](const volatile void*) {});
  auto sendAndReceive = [] {
    FastMemoryStream out;
    FastBinaryWriter writer(out);
    // 120,000 bytes, so the stream must grow many times in the first round.
    for (int i = 0; i < 10'000; ++i) writer.Write3(1.0f, 2.0f, 3.0f);
    writer.Write(uint8_t(1));
    Rented::Holder sent(out.TakeRent());
    FastMemoryStream in(*sent);
    FastBinaryReader reader(in);
    // One more element than was asked for may make the rented array grow, which must come from the
    // reused memory too.
    Rented::Holder(reader.ReadBytesRented(1000))->Add(1);
    return reader.ReadSingle();
  };
  // Fills the store of arrays that the later rounds draw from.
  sendAndReceive();
  int before = s_Allocations;
  // Also shows that the counter works; otherwise the equality at the end would prove nothing.
  EXPECT_GT(before, 0) << "the first message is the largest yet";
  for (int i = 0; i < 20; ++i) sendAndReceive();
  EXPECT_EQ(s_Allocations, before);
}
#endif

TEST(FastConverter, WritesAtAPlaceAndCutsAtTheEnd) {
  FastConverter converter;
  std::array<uint8_t, 8> buffer{};
  int position = 2;
  converter.Write(1, buffer, position);
  EXPECT_EQ(position, 6);
  EXPECT_EQ(Hex(buffer), "00 00 01 00 00 00 00 00");
  position = 2;
  // The first float fills bytes 2 to 5. The second would need 6 to 9 of an array that ends at 7,
  // so it fails after the position has moved to 6.
  EXPECT_THROW(converter.Write2(1.0f, -0.5f, buffer, position), engine::IndexFault);
  EXPECT_EQ(position, 6) << "behind what was completed";

  // There is one array for each width. The 16-bit value leaves this one alone, but the next int
  // overwrites it, so a result must be used before the next call of its width.
  auto& first = converter.GetTemporarry(1);
  converter.GetTemporarry(int16_t(5));
  EXPECT_EQ(Hex(first), "01 00 00 00");
  EXPECT_EQ(&converter.GetTemporarry(-1), &first);
  // The flags stand last here, unlike in the buffer's form tested below.
  EXPECT_EQ(Hex(converter.GetTemporarry(kOneAndAHalf)), "0F 00 00 00 00 00 00 00 00 00 00 00 00 00 01 00");
  EXPECT_EQ(FloatConversion::ToDecimal(15, 1 << 16), kOneAndAHalf);
}

TEST(FastBinaryBuffer, DecimalsHaveTheirFlagsBeforeTheHighWord) {
  FastBinaryBuffer buffer;
  buffer.Write(kOneAndAHalf);
  EXPECT_EQ(Hex(*buffer.Buffer()), "0F 00 00 00 00 00 00 00 00 00 01 00 00 00 00 00");
}

TEST(FastBinaryBuffer, FaultsLeaveThePlace) {
  FastBinaryBuffer buffer;
  // Two bytes that begin a character of three, then one that can't continue it.
  buffer.Write(std::vector<uint8_t>{0xE2, 0x82, 0xFF});
  uint8_t bytes[4];
  struct {
    int position;
    std::function<void()> call;
    const char* fault;
  } cases[] = {
      {0, [&] { buffer.ReadInt32(); }, "End of buffer: numBytes"},
      {3, [&] { buffer.ReadBoolean(); }, "End of buffer: numBytes"},
      {3, [&] { buffer.ReadByte(); }, "NetworkReader:ReadByte out of range:FastBuf sz:3 pos:3"},
      {1, [&] { buffer.ReadBytes(bytes, 3); }, "NetworkReader:ReadBytes out of range: (3) FastBuf sz:3 pos:1"},
      {0, [&] { buffer.ReadBytes(bytes, 5, 1); }, "NetworkReader:ReadBytes Index out of range: (5) FastBuf sz:3 pos:0"},
      {0, [&] { buffer.ReadBytes(bytes, 2, 3); }, "NetworkReader:ReadBytes Count out of range: (3) FastBuf sz:3 pos:0"},
      {0, [&] { buffer.ReadChar(); }, "These bytes are no character."},
      {2, [&] { buffer.Read(); }, "NetworkReader:ReadByte out of range:FastBuf sz:3 pos:3"},
      {1, [&] { buffer.SetPosition(4); }, "Argument is out of range: value"},
      {1, [&] { buffer.SetCount(-1); }, "Argument is out of range: value"},
      {1, [&] { buffer.Write(bytes, -1); }, "Must be non negative value: count"},
      {1, [&] { buffer.Write(bytes, 5); }, "Index 5 is outside the 4 entries."},
      {1, [&] { buffer.Write(char32_t(0xD83D)); }, "SurrogatesNotAllowedAsSingleChar: ch"},
      {1, [&] { buffer.Write(engine::Text()); }, "Argument is absent: value"},
      {1, [&] { buffer.Write("\xFF"); }, "The text is no UTF-8."},
  };
  for (auto& [position, call, fault] : cases) {
    // Each case starts from its own position, so none depends on the one before.
    buffer.SetPosition(position);
    EXPECT_EQ(FaultOf(call), fault);
    // Some calls notice the fault only after taking in several bytes, such as ReadChar at 0.
    // Position and size must be as before even then.
    EXPECT_EQ(buffer.ToString(), "FastBuf sz:3 pos:" + std::to_string(position));
  }
}

TEST(FastBinaryBuffer, BadTextsAreRefused) {
  // In order: a length whose fifth byte still announces another, a length of -1, a character cut
  // off at the end, and more bytes claimed than exist.
  struct {
    std::vector<uint8_t> bytes;
    const char* fault;
  } cases[] = {
      {{0xFF, 0xFF, 0xFF, 0xFF, 0xFF}, "Format_Bad7BitInt32"},
      {{0xFF, 0xFF, 0xFF, 0xFF, 0x0F}, "IO.IO_InvalidStringLen_Len"},
      {{2, 'a', 0xC3}, "The text is no UTF-8."},
      {{9, 'a'}, "NetworkReader:ReadBytes out of range: (9) FastBuf sz:2 pos:1"},
  };
  for (auto& [bytes, fault] : cases) {
    FastBinaryBuffer buffer;
    buffer.Write(bytes);
    buffer.SetPosition(0);
    EXPECT_EQ(FaultOf([&] { buffer.ReadString(); }), fault);
  }
}

TEST(FastBinaryBuffer, FillsInEarlierBytes) {
  // Rented for a single byte, so the buffer has to grow it. The final bytes are read from this
  // same array.
  Rented::Holder rented(Rented::RentArray(1));
  FastBinaryBuffer buffer(rented.get());
  buffer.Write3(int16_t(1), 2, 3);
  // The offset comes first, then the count: only the 8 is written, over index 1, and the position
  // stays at the end.
  buffer.WriteAt(std::vector<uint8_t>{8, 9}, 1, 1);
  EXPECT_EQ(buffer.Position(), 6);
  // Index 5 is replaced and index 6 is new, so the end and the position move on to 7.
  buffer.WriteAt(std::vector<uint8_t>{8, 9}, 5, 2);
  EXPECT_EQ(buffer.Position(), 7);
  EXPECT_EQ(Hex(*rented), "01 08 02 00 03 08 09");
  buffer.SetCount(2);
  EXPECT_EQ(buffer.Position(), 2);
}

TEST(ExtensionMethods, ShiftsByAnyDistance) {
  // Positive places shift towards the end. The flag decides whether vacated places become 0 or
  // keep their old value, as in {3, 4, 3, 4}. INT32_MIN has no positive counterpart, so simply
  // negating it would overflow.
  struct {
    int places;
    bool defaults;
    std::vector<int> result;
  } cases[] = {{1, true, {0, 1, 2, 3}}, {-2, false, {3, 4, 3, 4}},       {5, true, {0, 0, 0, 0}},
               {0, true, {1, 2, 3, 4}}, {INT32_MIN, true, {0, 0, 0, 0}}, {3, false, {1, 2, 3, 1}}};
  for (auto& [places, defaults, result] : cases) {
    std::vector<int> array = {1, 2, 3, 4};
    ExtensionMethods::Shift(array, places, defaults);
    EXPECT_EQ(array, result) << places;
  }
  // The share is held between 0 and 1, but NaN passes through.
  EXPECT_EQ(ExtensionMethods::Lerp(0, 10, 1.5), 10);
  EXPECT_EQ(ExtensionMethods::Lerp(0, 10, -1), 0);
  EXPECT_TRUE(std::isnan(ExtensionMethods::Lerp(0, 10, NAN)));
}

TEST(StringBuilderCache, KeepsSmallBuilders) {
  // Large enough to lie on the heap; a short string keeps its characters inside itself, and its
  // address would say nothing about reuse.
  std::string builder = StringBuilderCache::Acquire(300);
  const char* place = builder.data();
  builder += "abc";
  EXPECT_EQ(StringBuilderCache::GetStringAndRelease(std::move(builder)), "abc");
  // The kept builder is not given out for this size and stays available for the next request.
  EXPECT_NE(StringBuilderCache::Acquire(361).data(), place);
  std::string again = StringBuilderCache::Acquire(100);
  EXPECT_EQ(again.data(), place);
  EXPECT_TRUE(again.empty());
}

}  // namespace
}  // namespace game
