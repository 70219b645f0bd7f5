/*
 * Pins the exact bytes of the protocol, from packed integers up to whole messages. Hex makes the
 * output of FastWriter readable, and FastReader mostly reads the same bytes back. On top of these,
 * MessageSerializer frames a message as a class number, a length and a MessagePack body, and the
 * batches join several of them. The expected texts are the agreement with the other side, so a
 * changed byte here means a changed protocol and not just a changed test.
 */
#include <gtest/gtest.h>

#include "backend/client/messaging/MessageBatch.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Admin.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

// Ends without a space. The comparison with empty() subtracts 1 only if there is something to cut,
// as 0 - 1 would wrap around.
template <class Range>
std::string Hex(const Range& bytes) {
  std::string hex;
  for (uint8_t byte : bytes) {
    char text[4];
    std::snprintf(text, sizeof(text), "%02X ", byte);
    hex += text;
  }
  return hex.substr(0, hex.size() - !hex.empty());
}

TEST(Streams, PackedNumbers) {
  // Up to 240 the first byte is the value. F1 to F8 stand for 240 + 256 * (first - 241) + second,
  // so F8 FF is 240 + 1792 + 255 = 2287. F9 adds two bytes to 2288. From FA on, the first byte
  // tells how many bytes follow, lowest first: F0 08 01 is 0x0108F0 = 67824.
  const std::pair<uint64_t, const char*> kCases[] = {{0, "00"},
                                                     {240, "F0"},
                                                     {241, "F1 01"},
                                                     {2287, "F8 FF"},
                                                     {2288, "F9 00 00"},
                                                     {67823, "F9 FF FF"},
                                                     {67824, "FA F0 08 01"},
                                                     {16777215, "FA FF FF FF"},
                                                     {16777216, "FB 00 00 00 01"},
                                                     {4294967295, "FB FF FF FF FF"},
                                                     {4294967296, "FC 00 00 00 00 01"},
                                                     {UINT64_MAX, "FF FF FF FF FF FF FF FF FF"}};
  for (auto& [value, hex] : kCases) {
    FastWriter writer;
    writer.WritePackedUInt64(value);
    EXPECT_EQ(Hex(writer.ToArraySegment()), hex);
    FastReader reader(writer.ToArraySegment());
    EXPECT_EQ(reader.ReadPackedUInt64(), value);
    EXPECT_TRUE(reader.EndOfStream());
  }
  EXPECT_EQ(FastReader(Bytes{0xFA, 1, 0, 0}).ReadPackedUInt64(), 1u) << "in a longer form than needed";
  // These bytes mean 2 to the power of 32, one more than 32 bits can hold; the reader must throw
  // instead of cutting it off.
  EXPECT_THROW(FastReader(Bytes{0xFC, 0, 0, 0, 0, 1}).ReadPackedUInt32(), OverflowFault);

  for (int32_t value : {0, -1, 1, -2, 200, INT32_MAX, INT32_MIN}) {
    FastWriter writer;
    writer.WritePackedInt32(value);
    // Widened before the shift, which would overflow in 32 bits.
    writer.WritePackedInt64(int64_t(value) << 20);
    // Signed numbers are folded so that small negative ones stay short: a positive n is written as
    // 2n. INT32_MAX becomes 4294967294, or FE FF FF FF after the prefix.
    if (value == INT32_MAX) EXPECT_TRUE(Hex(writer.ToArraySegment()).starts_with("FB FE FF FF FF"));
    FastReader reader(writer.ToArraySegment());
    EXPECT_EQ(reader.ReadPackedInt32(), value);
    EXPECT_EQ(reader.ReadPackedInt64(), int64_t(value) << 20);
  }
}

TEST(Streams, TextsAndBytesMayBeAbsent) {
  FastWriter writer;
  for (const Text& text : {Text(), Text(""), Text("abc")}) writer.WriteString(text);
  writer.WriteBytesAndSize({});
  writer.WriteBytesAndSize(Bytes::Empty());
  writer.WriteBytesAndSize({7});
  // Lengths are stored plus one, which leaves 0 for an absent value: 00 00 is absent, 01 00 empty,
  // 04 00 three characters. Byte lists do the same with a packed length.
  EXPECT_EQ(Hex(writer.ToArraySegment()), "00 00 01 00 04 00 61 62 63 00 01 02 07");
  FastReader reader(writer.ToArraySegment());
  for (const Text& text : {Text(), Text(""), Text("abc")}) EXPECT_EQ(reader.ReadString(), text);
  EXPECT_TRUE(reader.ReadBytesAndSize().IsAbsent());
  EXPECT_EQ(reader.ReadBytesAndSize(), Bytes::Empty());
  EXPECT_EQ(reader.ReadBytesAndSize(), Bytes{7});

  writer.Clear();
  Text longest(std::string(32'767, 'x'));
  writer.WriteString(longest);
  EXPECT_EQ(FastReader(writer.ToArraySegment()).ReadString(), longest);
  EXPECT_THROW(writer.WriteString(longest + "x"), IndexFault);
  // The refused text left nothing behind: there are still the two bytes of the length and the
  // 32767 characters.
  EXPECT_EQ(writer.Length(), 2 + 32'767);
  // The length reads 0x8001, which asks for 32768 bytes where none follow.
  EXPECT_THROW(FastReader(Bytes{1, 0x80}).ReadString(), engine::EndOfStream);
  EXPECT_THROW(FastReader(Bytes{2, 0, 0xFF}).ReadString(), FormatFault) << "no UTF-8";
}

TEST(Streams, FixedWidths) {
  const Decimal kDecimal{.low = 1, .middle = 2, .high = 3, .flags = 0x20000};
  FastWriter writer;
  writer.WriteSByte(-2);
  writer.WriteBoolean(true);
  writer.WriteChar(u'\u20AC');
  writer.WriteInt32(-3);
  writer.WriteInt64(1);
  writer.WriteSingle(1);
  // The parts are not written in the order of their declaration, but as flags, high, low and
  // middle; the last sixteen bytes below show it.
  writer.WriteDecimal(kDecimal);
  EXPECT_EQ(
      Hex(writer.ToArraySegment()),
      "FE 01 AC 20 FD FF FF FF 01 00 00 00 00 00 00 00 00 00 80 3F 00 00 02 00 03 00 00 00 01 00 00 00 02 00 00 00");
  FastReader reader(writer.ToArraySegment());
  EXPECT_EQ(reader.ReadSByte(), -2);
  EXPECT_TRUE(reader.ReadBoolean());
  EXPECT_EQ(reader.ReadChar(), u'\u20AC');
  EXPECT_EQ(reader.ReadInt32(), -3);
  EXPECT_EQ(reader.ReadInt64(), 1);
  EXPECT_EQ(reader.ReadSingle(), 1);
  EXPECT_EQ(reader.ReadDecimal(), kDecimal);
}

TEST(Streams, ReadersStopAtTheEnd) {
  Bytes bytes = {10, 255, 3};
  FastReader reader(bytes);
  // A segment is checked before anything is taken, negative lengths included, so the next read
  // still gets the first byte.
  EXPECT_THROW(reader.ReadBytesSegment(4), engine::EndOfStream);
  EXPECT_THROW(reader.ReadBytesSegment(-1), engine::EndOfStream);
  EXPECT_EQ(reader.ReadByte(), 10);
  EXPECT_EQ(reader.ToString(), "NetworkReader pos=1 len=3 buffer=0A-FF-03");
  EXPECT_THROW(reader.ReadUInt32(), engine::EndOfStream);
  EXPECT_TRUE(reader.EndOfStream()) << "a part of a number is used up";
  uint8_t byte;
  // Reading into a buffer reports the end by returning 0 and does not throw.
  EXPECT_EQ(reader.Read({&byte, 1}), 0);

  try {
    // The fault describes the buffer, so its text has to be shortened for large ones.
    FastReader(std::vector<uint8_t>(1'000'000)).ReadBytesSegment(1'000'001);
    ADD_FAILURE();
  } catch (const engine::EndOfStream& fault) {
    EXPECT_LT(std::strlen(fault.what()), 500u) << "nobody wants to read a million bytes";
  }
}

TEST(Streams, EntriesBearNumberAndLength) {
  // Two bytes of class number, four bytes of length, lowest first, then the body: 90 is
  // MessagePack's empty array.
  EXPECT_EQ(Hex(MessageSerializer::SerializeWithIdPrefix(LogOutMessage())), "E5 37 01 00 00 00 90");
  FetchTicketRequest request;
  request.QueryId = 5;
  EXPECT_EQ(Hex(MessageSerializer::Serialize(request)), "02 00 00 00 91 05");

  Bytes one = MessageSerializer::SerializeWithIdPrefix(request);
  Bytes two = MessageSerializer::SerializeWithIdPrefix(LogOutMessage());
  MessageBatch batch;
  batch.Write(request).Write(LogOutMessage());
  EXPECT_EQ(Hex(batch.ToArraySegment()), Hex(one) + " " + Hex(two));
  // The first batch yields one run of bytes, this one a separate entry for each message.
  EXPECT_EQ(ByteMessageBatch().Write(request).Write(LogOutMessage()).ToArray(), (List<Bytes>{one, two}));

  FastReader reader(one);
  EXPECT_EQ(MessageSerializer::ReadIdPrefix(reader), TypeIdProvider::GetId<FetchTicketRequest>());
  EXPECT_EQ(MessageSerializer::Deserialize<FetchTicketRequest>(reader).QueryId, 5);
  // At the end, 0 stands for "no further message". A prefix cut in half gives 0 too, and its
  // single byte is consumed.
  EXPECT_EQ(MessageSerializer::ReadIdPrefix(reader), 0);
  FastReader half(std::span(one.begin(), 1));
  EXPECT_EQ(MessageSerializer::ReadIdPrefix(half), 0);
  EXPECT_TRUE(half.EndOfStream());
}

TEST(Streams, PayloadsComeBack) {
  List<Ticket> tickets = {{.id = "a"}, {.id = "b", .timestamp = 3}};
  List<Ticket> read = MessageSerializer::DeserializeAll<Ticket>(MessageSerializer::SerializeAll(tickets));
  ASSERT_EQ(read.Count(), 2);
  EXPECT_EQ(read[1].id, "b");
  EXPECT_EQ(read[1].timestamp, 3);
  // An absent list stays absent and an empty one stays empty.
  EXPECT_TRUE(MessageSerializer::DeserializeAll<Ticket>({}).IsAbsent());
  EXPECT_EQ(MessageSerializer::DeserializeAll<Ticket>(List<Bytes>::Empty()).Count(), 0);
  // The length promises nine bytes and one follows.
  EXPECT_THROW(MessageSerializer::Deserialize<Ticket>(Bytes{9, 0, 0, 0, 0x90}), engine::EndOfStream);
}

TEST(Streams, Bodies) {
  auto body = [](const auto& value) {
    Bytes bytes = MessageSerializer::Serialize(value);
    // Skips the four bytes of the length, so the cases below show MessagePack alone.
    return Hex(std::span(bytes.begin(), bytes.end()).subspan(4));
  };
  EXPECT_EQ(body(CombinedDataParams(true)), "98 C3 C3 C3 C3 C3 C3 C3 C3");
  LinkFacebookAccountRequest link;
  // An option that was never set is sent as nil, C0, and differs from an explicit false, C2.
  EXPECT_EQ(body(link), "93 00 C0 C0");
  link.forceLink = false;
  EXPECT_EQ(body(link), "93 00 C0 C2");
  UnlinkDeviceIdRequest unlink{.type = DeviceType::Ios};
  unlink.QueryId = 300;
  // MessagePack puts the highest byte first, so 300 is CD 01 2C, unlike the little-endian lengths
  // around the body.
  EXPECT_EQ(body(unlink), "92 CD 01 2C 01");

  GetLeaderboardRequest board{.type = "global", .name = "main"};
  board.QueryId = 1;
  // Members stand in the order of their keys, and unset ones still take their place. The FF is the
  // sixth, `toRank`, with its default of -1.
  EXPECT_EQ(body(board), "9A 01 A6 67 6C 6F 62 61 6C A4 6D 61 69 6E 00 00 FF 00 00 C0 C0");
  // This array has five entries and ends before `toRank`, which then becomes 0 and does not keep
  // the default of -1.
  EXPECT_EQ(Unpack<GetLeaderboardRequest>(std::vector<uint8_t>{0x95, 1, 0xC0, 0xC0, 0, 0}).toRank, 0) << "it ended";
  EXPECT_EQ(body(PostLeaderboardEntityDescriptionRequest{.entityId = "e"}), "95 00 A1 65 C0 C0 C0");
  EXPECT_EQ(body(PurchaseItemRequest{.storeShelf = "A", .storeId = 7}), "97 00 A1 41 07 C0 C0 C0 C0");
  EXPECT_EQ(body(AdminExportUsersRequest{.exportEvents = true}), "99 00 C0 C0 C0 00 00 C0 C0 C3");
}

}  // namespace
}  // namespace game::tessel
