/*
 * Pins down the exact bytes of values, message ids and behaviour states, because peers understand
 * each other only if both sides use the same form. Values go through a Writer, are compared as hex
 * text and are read back with a Reader; damaged input must end in a fault. The behaviours below
 * exist just to be written: each change sets a bit in a mask, and the mask tells the reader which
 * values follow.
 */
#include "support/TestWorld.h"

#include "net/Message.h"
#include "net/SyncList.h"
#include "net/SyncVar.h"
#include "support/net/Hex.h"

namespace net {
namespace {

// Expects two digits for each byte with one character between them, hence the step of 3.
std::vector<uint8_t> FromHex(std::string_view text) {
  std::vector<uint8_t> bytes;
  for (size_t i = 0; i < text.size(); i += 3)
    bytes.push_back(uint8_t(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
  return bytes;
}

template <class T>
void ExpectForm(const T& value, std::string_view bytes) {
  Writer writer;
  writer.Write(value);
  EXPECT_EQ(Hex(writer.Bytes()), bytes);
  Reader reader(writer.Bytes());
  EXPECT_TRUE(reader.Read<T>() == value) << bytes;
  // Nothing may be left over, or the next value in a message would be read from the wrong place.
  EXPECT_EQ(reader.Remaining(), 0);
}

TEST(Wire, ValuesHaveTheirForms) {
  ExpectForm(true, "01");
  ExpectForm<uint8_t>(200, "C8");
  ExpectForm<uint16_t>(1234, "D2 04");
  ExpectForm(1.0f, "00 00 80 3F");
  ExpectForm(1.0, "00 00 00 00 00 00 F0 3F");
  ExpectForm(Vector3(1, 0, 0), "00 00 80 3F 00 00 00 00 00 00 00 00");
  ExpectForm(Quaternion(), "00 00 00 00 00 00 00 00 00 00 00 00 00 00 80 3F");
  // 240 is the largest number that fits into a single byte; higher first bytes announce longer
  // forms.
  ExpectForm<uint32_t>(240, "F0");
  // 300 - 240 = 60, which is 3C. The first byte counts the 256s from F1 on, so 2287 - 240 = 2047 =
  // 7 * 256 + 255 gives F8 FF.
  ExpectForm<uint32_t>(300, "F1 3C");
  ExpectForm<uint32_t>(2287, "F8 FF");
  ExpectForm<uint32_t>(2288, "F9 00 00");
  ExpectForm<uint32_t>(67823, "F9 FF FF");
  // From here on the number itself follows, lowest byte first, and the first byte tells how many
  // bytes there are: FA stands for three, FB for four.
  ExpectForm<uint32_t>(67824, "FA F0 08 01");
  ExpectForm<uint32_t>(UINT32_MAX, "FB FF FF FF FF");
  ExpectForm<uint64_t>(UINT64_MAX, "FF FF FF FF FF FF FF FF FF");
  // Signed numbers are folded so that small negative ones stay short: 7 becomes 14 and -1 becomes
  // 1. 1000 becomes 2000, and 2000 - 240 = 6 * 256 + 224 gives F7 E0.
  ExpectForm(7, "0E");
  ExpectForm(-1, "01");
  ExpectForm(1000, "F7 E0");
  ExpectForm(INT32_MIN, "FB FF FF FF FF");
  // A 1 for present, the length, then the bytes. An absent text is a single 0 and so stays
  // distinct from an empty one.
  ExpectForm(Text("ab"), "01 02 61 62");
  ExpectForm(Text(""), "01 00");
  ExpectForm(Text(), "00");
}

TEST(Wire, BlocksCanBeAbsent) {
  RentedArray<uint8_t>::Holder block(RentedArray<uint8_t>::RentArray(2));
  block->AddRange(std::vector<uint8_t>{7, 8});
  Writer writer;
  writer.Write(block.get());
  writer.Write(static_cast<RentedArray<uint8_t>*>(nullptr));
  EXPECT_EQ(Hex(writer.Bytes()), "01 02 07 08 00");
  Reader reader(writer.Bytes());
  RentedArray<uint8_t>::Holder read(reader.Read<RentedArray<uint8_t>*>());
  EXPECT_EQ(read->ToArray(), block->ToArray());
  EXPECT_EQ(reader.Read<RentedArray<uint8_t>*>(), nullptr);
}

TEST(Wire, LongerFormsAreReadAndBrokenTextsMended) {
  // The writer would use one byte for 7, but the reader takes the longer form as well.
  EXPECT_EQ(Reader(FromHex("FB 07 00 00 00")).Read<uint32_t>(), 7u);
  EXPECT_EQ(Reader(FromHex("01 02 61 FF")).Read<Text>(), "a\uFFFD");
}

TEST(Wire, NothingIsBelievedBeforeItHasArrived) {
  // Five bytes that hold 2^32, one more than the type can take.
  EXPECT_THROW(Reader(FromHex("FC 00 00 00 00 01")).Read<uint32_t>(), OverflowFault);
  // The length claims 2147483647 bytes, but only one follows. With 0F at its end it would be -1,
  // which is refused as a length. Blocks give their length in the prefixed form instead, as the
  // line with FB shows.
  EXPECT_THROW(Reader(FromHex("01 FF FF FF FF 07 61")).Read<Text>(), EndOfStream);
  EXPECT_THROW(Reader(FromHex("01 FF FF FF FF 0F 61")).Read<Text>(), Fault);
  EXPECT_THROW(Reader(FromHex("01 FB FF FF FF 7F 61")).Read<RentedArray<uint8_t>*>(), EndOfStream);
  EXPECT_THROW(Reader(FromHex("D2")).Read<uint16_t>(), EndOfStream);
  EXPECT_THROW(Reader({}).Read<uint64_t>(), EndOfStream);
}

TEST(Wire, NamesHaveIds) {
  EXPECT_EQ(WireId(""), 23);
  // Fits a start value of 23, times 31, plus 65 for the letter.
  EXPECT_EQ(WireId("A"), 778);
  EXPECT_EQ(WireId("Tessel.Messaging.InternalMessages.PingMessage"), 8345);
}

// ---- States of behaviours

enum class Health : uint8_t { Healthy, Unconscious };

// The order of declaration decides both the bit and the place of a value: id has bit 1, energy 2,
// stamina 4, health 8. Moving a member changes the form.
class Character : public NetworkBehaviour {
  DESCRIBED(Character, NetworkBehaviour)

 public:
  SyncVar<uint8_t> id{this}, energy{this}, stamina{this};
  SyncVar<uint16_t> health{this};
  SyncVar<Health> state{this};
  SyncVar<bool> isRevived{this};
};
REGISTER(Character);

class Power : public NetworkBehaviour {
  DESCRIBED(Power, NetworkBehaviour)

 public:
  SyncVar<uint32_t> character{this};
  SyncVar<Text> config{this};
  SyncVar<bool> canBeUsed{this, false};
};
REGISTER(Power);

// Its bits go on where those of Power end: ignited has 8 and thrust 16.
class Jetpack : public Power {
  DESCRIBED(Jetpack, Power)

 public:
  SyncVar<bool> ignited{this};
  SyncVar<uint8_t> thrust{this};
};
REGISTER(Jetpack);

class Record : public NetworkBehaviour {
  DESCRIBED(Record, NetworkBehaviour)

 public:
  SyncList<Text> skins{this}, actions{this};
  SyncVar<bool> isIgnored{this}, isReady{this};
  SyncVar<Text> name{this}, id{this}, hero{this}, ticket{this};
  SyncVar<uint8_t> controller{this}, team{this};
  SyncVar<float> score{this};
};
REGISTER(Record);

struct StateTest : TestWorld {
  static std::string State(NetworkBehaviour& behaviour, bool full = false) {
    Writer writer;
    behaviour.WriteState(writer, full);
    // Without this, the next call would write the same changes again.
    behaviour.ClearChanges();
    return Hex(writer.Bytes());
  }
};

TEST_F(StateTest, ChangesTravelBehindTheirMask) {
  auto character = Add<Character>();
  character->id = 3;
  character->energy = 50;
  character->stamina = 100;
  character->health = 1234;
  // A full state has no mask, as every value is there.
  EXPECT_EQ(State(*character, true), "03 32 64 D2 04 00 00");
  character->energy = 51;
  // The same value as before is no change, so only the bit of energy is set below.
  character->health = 1234;
  EXPECT_EQ(State(*character), "02 33");
}

TEST_F(StateTest, EachClassWritesTheMaskAgain) {
  auto jetpack = Add<Jetpack>();
  jetpack->canBeUsed = true;
  // The mask, the value of Power, then the mask again for Jetpack, which has nothing to add.
  EXPECT_EQ(State(*jetpack), "04 01 04");
  jetpack->thrust = 254;
  EXPECT_EQ(State(*jetpack), "10 10 FE");

  auto copy = Add<Jetpack>();
  // 14 joins the bits 04 and 10, so each class picks its own value behind its own copy of the
  // mask.
  copy->ReadState(*std::make_unique<Reader>(FromHex("14 01 14 FE")), false);
  EXPECT_TRUE(copy->canBeUsed);
  EXPECT_EQ(copy->thrust, 254);
}

TEST_F(StateTest, ListsStandBeforeAllVariables) {
  auto record = Add<Record>();
  record->score = 1;
  // Lists have a mask of their own, here 0. Score is the ninth variable with bit 256, and 256 -
  // 240 = 16 gives F1 10.
  EXPECT_EQ(State(*record), "00 F1 10 00 00 80 3F");
  record->actions.Add("a");
  EXPECT_EQ(State(*record), "02 01 01 01 61 00");
  // No skins, one action, then eight zero bytes for the variables before score.
  EXPECT_EQ(State(*record, true), "00 01 01 01 61 00 00 00 00 00 00 00 00 00 00 80 3F");
}

}  // namespace
}  // namespace net
