/*
 * Writes and reads values as MessagePack, led by their Type or ClassInfo. Pack has a Writer fill a
 * fixed buffer, whose functions hand the current place on to one another; Flush moves the buffer
 * to the vector and must also come last. Unpack has a Reader look up each first byte in kHeads and
 * fill a value in place. Records travel as lists in the order of ClassInfo::byKey. Both sides
 * count nested levels with Level, and bytes that don't fit the type end in a FormatFault.
 */
#include "engine/base/MessagePack.h"

#include <bit>

#include "engine/base/Copy.h"

namespace engine {
namespace {

// The first byte of each form. Small numbers, sizes and counts are in that byte itself.
enum Mark : uint8_t {
  kSmallMap = 0x80,
  kSmallList = 0x90,
  kSmallText = 0xA0,
  kNil = 0xC0,
  kFalse = 0xC2,
  kTrue = 0xC3,
  // Of a group only the first mark is named. The wider forms follow it directly, so kBytes8 + 1
  // announces a size of 16 bits; PutNumber and PutCount rely on that.
  kBytes8 = 0xC4,
  kExtension8 = 0xC7,
  kFloat = 0xCA,
  kDouble = 0xCB,
  kUnsigned8 = 0xCC,
  kSigned8 = 0xD0,
  kExtensionOf4 = 0xD6,
  kExtensionOf8 = 0xD7,
  kText8 = 0xD9,
  kList16 = 0xDC,
  kMap16 = 0xDE,
  kSmallNegative = 0xE0
};
constexpr uint8_t kTime = 0xFF;  // the extension's type
constexpr int kSmallCount = 16, kSmallSize = 32;
constexpr int64_t kMsInSecond = 1000, kNanosecondsInMs = 1'000'000;
constexpr size_t kSmallRoom = 4096;  // bytes that a count gets at any level, if so many came
constexpr int kSecondBits = 34;      // of the 64-bit time

// MessagePack has the highest byte first. This expects a machine with the lowest first, since it
// swaps in any case.
template <class T>
T BigEndian(T number) {  // and back
  if constexpr (sizeof(T) == 2)
    return __builtin_bswap16(number);
  else if constexpr (sizeof(T) == 4)
    return __builtin_bswap32(number);
  else if constexpr (sizeof(T) == 8)
    return __builtin_bswap64(number);
  else
    return number;
}

[[noreturn, gnu::cold]] void RefuseToTravel() {
  throw NotSupported("Vectors and references don't travel in MessagePack.");
}

class Level {
 public:
  explicit Level(int& levels) : m_Levels(levels) {
    // Compares the depth before this level: kMostLevels of them are fine, one more fails. A
    // constructor that throws gets no destructor, so the count then stays raised, and the Reader
    // or Writer is given up with it.
    if (levels++ == kMostLevels) Fail();
  }
  Level(const Level&) = delete;
  ~Level() { --m_Levels; }

 private:
  [[noreturn, gnu::cold]] static void Fail() {
    throw FormatFault("MessagePack of over " + std::to_string(kMostLevels) + " levels.");
  }

  int& m_Levels;
};

// For sizes from kHalf to twice that. 11 bytes with a half of 8 are copied as bytes 0 to 7 and 3
// to 10, without a loop.
template <size_t kHalf>
void CopyHalves(uint8_t* to, const char* from, size_t size) {  // they overlap
  std::memcpy(to, from, kHalf);
  std::memcpy(to + size - kHalf, from + size - kHalf, kHalf);
}
void CopyShort(uint8_t* to, const char* from, size_t size) {  // up to 32 bytes
  if (size >= 16) return CopyHalves<16>(to, from, size);
  if (size >= 8) return CopyHalves<8>(to, from, size);
  if (size >= 4) return CopyHalves<4>(to, from, size);
  for (size_t i = 0; i < size; ++i) to[i] = uint8_t(from[i]);
}

// Functions take the place for the next byte and return the one behind: kept in a register, it costs nothing.
class Writer {
 public:
  explicit Writer(std::vector<uint8_t>& out) : m_Out(out) {}

  uint8_t* Start() { return m_Buffer; }
  // Go on with the place that this returns; the old one lies behind bytes that have already been
  // handed over.
  uint8_t* Flush(uint8_t* at) {
    m_Out.insert(m_Out.end(), m_Buffer, at);
    return m_Buffer;
  }

  [[gnu::always_inline]] uint8_t* Write(const Type& type, const void* value, uint8_t* at) {
    // Makes room before the kind is known, so that marks and numbers below can be put without a
    // check of their own.
    at = Room(at);
    // The cast is harmless: the function takes the number by value.
    if (type.IsInteger())
      return type.VisitInteger(const_cast<void*>(value), [at](auto number) { return PutInteger(at, number); });
    switch (type.kind) {
      case TypeKind::Bool:
        return Put(at, *static_cast<const bool*>(value) ? kTrue : kFalse);
      case TypeKind::Float:
        return Put(at, kFloat, std::bit_cast<uint32_t>(*static_cast<const float*>(value)));
      case TypeKind::Double:
        return Put(at, kDouble, std::bit_cast<uint64_t>(*static_cast<const double*>(value)));
      case TypeKind::Time:
        return PutTime(at, *static_cast<const UtcTime*>(value));
      case TypeKind::Text:
        return WriteText(*static_cast<const Text*>(value), at);
      case TypeKind::Value:
        return WriteValue(*static_cast<const Value*>(value), at);
      case TypeKind::Record:
        return WriteRecord(type.record(), value, at);
      case TypeKind::List:
      case TypeKind::Set:
      case TypeKind::Map:
      case TypeKind::Optional:
        return WriteContainer(type, const_cast<void*>(value), at);
      default:
        RefuseToTravel();
    }
  }

  uint8_t* WriteRecord(const ClassInfo& info, const void* record, uint8_t* at) {
    Level level(m_Levels);
    // The list has an entry for each key, also for those without a member, which keeps the later
    // ones at their index. With members at 0 and 2 only, it is 0x93, the first member, 0xC0, the
    // other member.
    at = PutCount(Room(at), int(info.byKey.size()), kSmallList, kList16);
    for (const Member* member : info.byKey)
      at = member ? Write(*member->type, member->In(record), at) : Put(Room(at), kNil);
    return at;
  }

 private:
  // The longest case is a text of 31 bytes behind its mark, which makes 32. The longest time takes
  // 15.
  static constexpr size_t kRoom = 32;  // for any number, or a text whose size the first byte holds

  uint8_t* Room(uint8_t* at) { return at > m_Buffer + sizeof(m_Buffer) - kRoom ? Flush(at) : at; }

  uint8_t* WriteContainer(const Type& type, void* container, uint8_t* at) {
    if (type.isAbsent(container)) return Put(at, kNil);
    const Type& element = type.element();
    // An Optional adds no bytes of its own. One that holds an absent Text is therefore written as
    // nil and comes back without a value.
    if (type.kind == TypeKind::Optional) return Write(element, type.at(container, 0), at);
    int count = type.count(container);
    if (type.isBytes) {
      at = PutNumber(at, kBytes8, size_t(count));
      // An empty one has no element 0 to ask for, hence the null, which WriteBytes leaves alone.
      return WriteBytes(at, count ? type.at(container, 0) : nullptr, size_t(count));
    }
    Level level(m_Levels);
    if (type.kind == TypeKind::List) {
      at = PutCount(at, count, kSmallList, kList16);
      const char* place = static_cast<const char*>(count ? type.at(container, 0) : nullptr);
      // Looks the ClassInfo up once for the whole list instead of for each record.
      if (element.kind == TypeKind::Record) {
        const ClassInfo& info = element.record();
        for (; count > 0; --count, place += element.size) at = WriteRecord(info, place, at);
      }
      // After records the count is already 0, so this runs for other elements only.
      for (; count > 0; --count, place += element.size) at = Write(element, place, at);
      return at;
    }
    bool isMap = type.kind == TypeKind::Map;
    at = PutCount(at, count, isMap ? kSmallMap : kSmallList, isMap ? kMap16 : kList16);
    // The items of a set are its keys: they are read through keyAt, and no value follows them.
    const Type& key = isMap ? type.key() : element;
    for (int i = 0; i < count; ++i) {
      at = Write(key, type.keyAt(container, i), at);
      if (isMap) at = Write(element, type.at(container, i), at);
    }
    return at;
  }

  template <class T>
  static uint8_t* PutInteger(uint8_t* at, T number) {
    if (number < 0) {
      // From -32 to -1 the lowest byte of the number is its own mark: -1 is 0xFF and -32 is 0xE0.
      if (std::cmp_greater_equal(number, int8_t(kSmallNegative))) return Put(at, uint8_t(number));
      // The sign needs a bit too, so the extent is doubled: -128 gives 127 * 2 = 254 and fits one
      // byte, -129 gives 128 * 2 = 256 and takes two.
      return PutNumber(at, kSigned8, uint64_t(number), ~uint64_t(number) << 1);
    }
    // Positive numbers are written as unsigned whatever their type: an int of 200 becomes 0xCC
    // 0xC8. ReadInteger takes either form for this reason.
    if (std::cmp_less(number, uint8_t(kSmallMap))) return Put(at, uint8_t(number));
    return PutNumber(at, kUnsigned8, uint64_t(number));
  }
  // In as few bytes as hold `extent`: a negative number needs a bit more.
  static uint8_t* PutNumber(uint8_t* at, uint8_t mark8, uint64_t number, uint64_t extent) {
    // A mark is raised by one for each doubling of the width: 300 from kUnsigned8 becomes 0xCD
    // 0x01 0x2C.
    if (extent <= UINT8_MAX) return Put(at, mark8, uint8_t(number));
    if (extent <= UINT16_MAX) return Put(at, uint8_t(mark8 + 1), uint16_t(number));
    if (extent <= UINT32_MAX) return Put(at, uint8_t(mark8 + 2), uint32_t(number));
    return Put(at, uint8_t(mark8 + 3), number);
  }
  static uint8_t* PutNumber(uint8_t* at, uint8_t mark8, uint64_t number) {
    return PutNumber(at, mark8, number, number);
  }

  static uint8_t* PutTime(uint8_t* at, UtcTime time) {
    // Brings the rest into 0 to 999 for negative times as well: -1 ms is second -1 and 999 ms,
    // since the nanoseconds have no sign.
    int64_t rest = (time.ms % kMsInSecond + kMsInSecond) % kMsInSecond;
    auto seconds = uint64_t((time.ms - rest) / kMsInSecond);
    auto nanoseconds = uint32_t(rest * kNanosecondsInMs);
    // Negative seconds have their high bits set as uint64_t and so take this form of 12 bytes too.
    if (seconds >> kSecondBits) return Put(at, kExtension8, uint8_t(12), kTime, nanoseconds, seconds);
    // In 8 bytes the nanoseconds have the upper 30 bits, enough for 999,999,999. Whole seconds
    // that fit 32 bits take the 4 bytes below.
    if (nanoseconds || seconds >> 32)
      return Put(at, kExtensionOf8, kTime, uint64_t(nanoseconds) << kSecondBits | seconds);
    return Put(at, kExtensionOf4, kTime, uint32_t(seconds));
  }

  [[gnu::always_inline]] uint8_t* WriteText(const Text& text, uint8_t* at) {
    size_t size = text.Str().size();
    if (text.IsAbsent()) return Put(at, kNil);
    // WriteBytes looks after its own room; the short copy below relies on the 32 bytes that Write
    // has made sure of.
    if (size >= kSmallSize) return WriteBytes(PutNumber(at, kText8, size), text.Str().data(), size);
    CopyShort(Put(at, uint8_t(kSmallText | size)), text.Str().data(), size);
    return at + 1 + size;
  }

  // Here integers keep the width of their type.
  uint8_t* WriteValue(const Value& value, uint8_t* at) {
    // An int64 of 5 is written as 0xD3 and 8 bytes where PutInteger would take one byte, so that
    // ReadValue gives an int64 back. Bools are integral too and have to be kept out of that
    // branch.
    return value.Visit([&]<class T>(const T& data) {
      if constexpr (std::is_same_v<T, std::monostate>)
        return Put(at, kNil);
      else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
        return Put(at, uint8_t((std::is_signed_v<T> ? kSigned8 : kUnsigned8) + std::countr_zero(sizeof(T))),
                   std::make_unsigned_t<T>(data));
      else
        return Write(TypeOf<T>(), &data, at);
    });
  }

  // Lists and maps have no form with an 8-bit count: 16 items go straight to 0xDC 0x00 0x10.
  static uint8_t* PutCount(uint8_t* at, int count, uint8_t small, uint8_t mark16) {
    if (count < kSmallCount) return Put(at, uint8_t(small | count));
    if (count <= UINT16_MAX) return Put(at, mark16, uint16_t(count));
    return Put(at, uint8_t(mark16 + 1), uint32_t(count));
  }

  // Each number takes as many bytes as its type has, so the casts at the calls decide the format.
  // The caller has seen to the room.
  template <class... T>
  static uint8_t* Put(uint8_t* at, uint8_t mark, T... numbers) {
    *at++ = mark;
    ((numbers = BigEndian(numbers), std::memcpy(at, &numbers, sizeof(T)), at += sizeof(T)), ...);
    return at;
  }
  uint8_t* WriteBytes(uint8_t* at, const void* bytes, size_t size) {
    if (size > size_t(m_Buffer + sizeof(m_Buffer) - at)) {
      // What is in the buffer comes first in the message and has to leave before these bytes.
      at = Flush(at);
      // Over 1024 bytes go to the vector without a stop in the buffer; fewer fit in now that it is
      // empty.
      if (size > sizeof(m_Buffer) / 4) {
        auto from = static_cast<const uint8_t*>(bytes);
        m_Out.insert(m_Out.end(), from, from + size);
        return at;
      }
    }
    // memcpy must not be given a null pointer, even for 0 bytes.
    if (size) std::memcpy(at, bytes, size);
    return at + size;
  }

  std::vector<uint8_t>& m_Out;
  int m_Levels = 0;
  uint8_t m_Buffer[4096];  // vectors are slow at taking single bytes
};

enum class Form : uint8_t { None, Nil, Bool, Unsigned, Signed, Float, Double, Text, Bytes, Extension, List, Map };

// What a value's first byte says. The number is the value itself, or how many bytes or entries follow; when it has a
// width, it stands behind in so many bytes.
struct Head {
  Form form = Form::None;
  uint8_t width = 0;
  uint64_t number = 0;
};

// Filled from byte 0 upwards, so the order of the calls is the layout: one too many or too few
// would shift all that follow. Byte 0x93 becomes a List of 3, 0xCD an Unsigned with 2 bytes behind
// it, and 0xC1 remains None.
constexpr auto kHeads = [] {
  std::array<Head, 256> heads;
  size_t mark = 0;
  auto next = [&](Form form, int width, size_t number) { heads[mark++] = {form, uint8_t(width), number}; };
  while (mark < kSmallMap) next(Form::Unsigned, 0, mark);
  while (mark < kSmallList) next(Form::Map, 0, mark - kSmallMap);
  while (mark < kSmallText) next(Form::List, 0, mark - kSmallList);
  while (mark < kNil) next(Form::Text, 0, mark - kSmallText);
  next(Form::Nil, 0, 0);
  next(Form::None, 0, 0);
  for (size_t value : {0, 1}) next(Form::Bool, 0, value);
  for (Form form : {Form::Bytes, Form::Extension})
    for (int width : {1, 2, 4}) next(form, width, 0);
  next(Form::Float, 4, 0);
  next(Form::Double, 8, 0);
  for (Form form : {Form::Unsigned, Form::Signed})
    for (int width : {1, 2, 4, 8}) next(form, width, 0);
  for (size_t size : {1, 2, 4, 8, 16}) next(Form::Extension, 0, size);
  for (int width : {1, 2, 4}) next(Form::Text, width, 0);
  for (Form form : {Form::List, Form::Map})
    for (int width : {2, 4}) next(form, width, 0);
  while (mark < heads.size()) next(Form::Signed, 0, mark);
  return heads;
}();

class Reader {
 public:
  // `mostEntries` is one allowance for all lists, sets and maps of the message together.
  explicit Reader(std::span<const uint8_t> bytes, uint64_t mostEntries = UINT64_MAX)
      : m_Start(bytes.data()), m_At(bytes.data()), m_End(bytes.data() + bytes.size()), m_EntriesLeft(mostEntries) {}

  // `value` is as its constructor left it.
  [[gnu::always_inline]] void Read(const Type& type, void* value) {
    if (type.IsInteger()) return type.VisitInteger(value, [this](auto& number) { ReadInteger(number); });
    switch (type.kind) {
      case TypeKind::Bool:
        *static_cast<bool*>(value) = Expect(Form::Bool, "a bool").number != 0;
        return;
      case TypeKind::Float:
        *static_cast<float*>(value) = ReadFloat<float>();
        return;
      case TypeKind::Double:
        *static_cast<double*>(value) = ReadFloat<double>();
        return;
      case TypeKind::Time:
        *static_cast<UtcTime*>(value) = ReadTime();
        return;
      case TypeKind::Text:
        return ReadText(*static_cast<Text*>(value));
      case TypeKind::Value:
        *static_cast<Value*>(value) = ReadValue();
        return;
      case TypeKind::Record:
        return ReadRecord(type.record(), value);
      case TypeKind::List:
      case TypeKind::Set:
      case TypeKind::Map:
      case TypeKind::Optional:
        return ReadContainer(type, value);
      default:
        RefuseToTravel();
    }
  }

  void ReadRecord(const ClassInfo& info, void* record) {
    // An Optional takes a nil before it gets here, so this one stands where a record has to be.
    if (IsNil()) throw FormatFault("typecode is null, struct not supported");
    Level level(m_Levels);
    // The count may differ from what the class has: values beyond its keys are skipped, members
    // beyond the list's end are reset.
    uint64_t count = Expect(Form::List, "a record").number;
    // Kept so that after a nested record a fault names the outer member again.
    const char* owner = m_Member;
    size_t key = 0;
    for (; key < std::min(info.byKey.size(), count); ++key) {
      const Member* member = info.byKey[key];
      if (!member) {
        Skip(1);
        continue;
      }
      m_Member = member->name;
      void* place = member->In(record);
      if (member->type->renew) member->type->renew(place);  // not as its owner's constructor left it
      Read(*member->type, place);
    }
    m_Member = owner;
    Skip(count - key);
    for (; key < info.byKey.size(); ++key)
      if (const Member* member = info.byKey[key]) ResetValue(*member->type, member->In(record));
  }

 private:
  size_t Remaining() const { return size_t(m_End - m_At); }
  bool IsNil() const { return m_At != m_End && *m_At == kNil; }

  [[noreturn, gnu::cold]] void Fail(std::string_view wanted) const {
    throw FormatFault("MessagePack, byte " + std::to_string(m_At - m_Start) + ", " + m_Member + ": wanted " +
                      std::string(wanted) + ".");
  }

  const uint8_t* Take(uint64_t size) {
    // Compares sizes and not pointers, as m_At plus a huge claimed size could overflow.
    if (size > Remaining()) Fail("more bytes");
    return std::exchange(m_At, m_At + size);
  }
  uint64_t TakeNumber(int width) {
    uint64_t number = 0;
    // With 8 bytes left one load does for every width: the swap brings the wanted bytes to the
    // top, and for a width of 2 the shift by 48 drops the other six. The width must not be 0,
    // since a shift by 64 is undefined.
    if (Remaining() >= sizeof(number)) {
      std::memcpy(&number, m_At, sizeof(number));
      m_At += width;
      return BigEndian(number) >> (64 - 8 * width);
    }
    // Near the end it goes byte by byte, and Take refuses when too few are left.
    for (const uint8_t* at = Take(uint64_t(width)); at != m_At; ++at) number = number << 8 | *at;
    return number;
  }

  Head Next() {
    Head head = kHeads[*Take(1)];
    if (head.width) head.number = TakeNumber(head.width);
    return head;
  }
  Head Expect(Form form, std::string_view name) {
    Head head = Next();
    if (head.form != form) Fail(name);
    return head;
  }
  static int64_t SignedNumber(const Head& head) {
    // A width of 0 means a small number that is the first byte itself, so 8 bits count: 0xFF goes
    // up by 56 bits and comes back down as -1.
    int unused = 64 - 8 * std::max<int>(head.width, 1);
    return int64_t(head.number << unused) >> unused;
  }

  template <class T>
  void ReadInteger(T& number) {
    // 0 to 127 fit every integer type and need no check of the range.
    if (m_At != m_End && *m_At < kSmallMap)
      number = T(*m_At++);
    else
      number = T(ReadInteger(std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
  }
  uint64_t ReadInteger(int64_t min, uint64_t max) {
    Head head = Next();
    if (head.form != Form::Unsigned && head.form != Form::Signed) Fail("a whole number");
    int64_t negative = head.form == Form::Signed ? SignedNumber(head) : 0;
    // A number that isn't negative is compared without its sign, whichever form it came in. For a
    // uint8_t, -1 is below the minimum of 0 and 300 above 255, so both fail.
    if (negative < 0 ? negative < min : head.number > max) Fail("a number that fits");
    return negative < 0 ? uint64_t(negative) : head.number;
  }

  template <class T>
  T ReadFloat() {
    // Takes whole numbers as well, and a double for a float, which may round.
    Head head = Next();
    switch (head.form) {
      case Form::Float:
        return T(std::bit_cast<float>(uint32_t(head.number)));
      case Form::Double:
        return T(std::bit_cast<double>(head.number));
      case Form::Unsigned:
        return T(head.number);
      case Form::Signed:
        return T(SignedNumber(head));
      default:
        Fail("a number");
    }
  }

  UtcTime ReadTime() {
    uint64_t size = Expect(Form::Extension, "a time").number;
    if (*Take(1) != kTime || (size != 4 && size != 8 && size != 12)) Fail("a time");
    // The form of 12 bytes has the nanoseconds in front; that of 8 has them in the upper bits of
    // the one number, which is split below.
    uint64_t nanoseconds = size == 12 ? TakeNumber(4) : 0;
    uint64_t seconds = TakeNumber(size == 4 ? 4 : 8);
    if (size == 8) {
      nanoseconds = seconds >> kSecondBits;
      seconds &= (uint64_t(1) << kSecondBits) - 1;
    }
    UtcTime time;
    // Seconds whose milliseconds don't fit 64 bits fail instead of wrapping round. Parts below a
    // millisecond are cut off.
    if (nanoseconds >= kMsInSecond * kNanosecondsInMs ||
        __builtin_mul_overflow(int64_t(seconds), kMsInSecond, &time.ms) ||
        __builtin_add_overflow(time.ms, int64_t(nanoseconds) / kNanosecondsInMs, &time.ms))
      Fail("a time");
    return time;
  }

  void ReadText(Text& text) {
    Head head = Next();
    if (head.form == Form::Nil) {
      text = {};
      return;
    }
    if (head.form != Form::Text) Fail("a text");
    std::string_view bytes(reinterpret_cast<const char*>(Take(head.number)), head.number);
    text = ValidUtf8(bytes);
  }

  void ReadContainer(const Type& type, void* value) {
    if (IsNil()) {
      // IsNil only looks, so the byte is passed here.
      ++m_At;
      return type.setAbsent(value);
    }
    const Type& element = type.element();
    // Whatever isn't nil is read straight into the place that `make` gives for the one value.
    if (type.kind == TypeKind::Optional) return Read(element, type.make(value, 1));
    if (type.isBytes) {
      uint64_t size = Expect(Form::Bytes, "bytes").number;
      // Take leaves m_At behind the bytes, so `from` and m_At enclose them.
      const uint8_t* from = Take(size);
      *static_cast<Bytes*>(value) = Bytes(std::vector<uint8_t>(from, m_At));
      return;
    }
    Level level(m_Levels);
    bool isMap = type.kind == TypeKind::Map;
    uint64_t count = isMap ? Expect(Form::Map, "a map").number : Expect(Form::List, "a list").number;
    const Type& key = isMap ? type.key() : element;
    // Taken from what the whole message has left, so nested lists can't each use the full
    // allowance. An entry of a map counts once.
    if (count > m_EntriesLeft) Fail("fewer entries");
    m_EntriesLeft -= count;
    // A count is only a claim: room is made for no more than the bytes that came, until entries did come. Each
    // level gets half as much as the one around it, since all of them claim the same bytes.
    bool isArray = type.kind == TypeKind::List && !type.grow;
    // Without `grow` the places are made only once. Each element takes at least a byte, so
    // Remaining() + 1 places are enough: with a count that is too high, reading runs out of bytes
    // before `i` gets to `ready`.
    uint64_t size = isArray ? 1 : element.size + (isMap ? key.size : 0);
    // At the first level 1,048,576 remaining bytes give a share of 524,288, so elements of 64
    // bytes get at most 8193 places at first. Shifts of 64 and more are undefined, hence the 63.
    uint64_t share = std::max(Remaining() >> std::min(m_Levels, 63), std::min(Remaining(), kSmallRoom));
    uint64_t ready = std::min(count, (isArray ? Remaining() : share) / size + 1);
    char* place = static_cast<char*>(type.make(value, int(ready)));
    for (uint64_t i = 0; i < count; ++i) {
      if (type.kind == TypeKind::List) {
        // Room doubles up to the count as entries prove real. The elements may have moved, so
        // `place` is taken anew.
        if (i == ready) place = static_cast<char*>(type.grow(value, int(ready = std::min(count, 2 * ready))));
        Read(element, place + i * element.size);
      } else {
        // The key is read within `add` and the value after it, which is their order in the
        // message.
        void* entry = type.add(value, [&](void* fresh) { Read(key, fresh); });
        if (isMap) Read(element, entry);
      }
    }
  }

  Value ReadValue() {
    const uint8_t* start = m_At;
    Head head = Next();
    if (head.form == Form::Nil) return {};
    if (head.form == Form::Unsigned) return Sized<uint8_t, uint16_t, uint32_t, uint64_t>(head);
    if (head.form == Form::Signed) return Sized<int8_t, int16_t, int32_t, int64_t>(head);
    // The head was only a look ahead: the typed readers want to take it themselves. Whole numbers
    // are complete with it and have returned above.
    m_At = start;
    switch (head.form) {
      case Form::Bool:
        return ReadAs<bool>();
      case Form::Float:
        return ReadAs<float>();
      case Form::Double:
        return ReadAs<double>();
      case Form::Text:
        return ReadAs<Text>();
      case Form::Bytes:
        return ReadAs<Bytes>();
      case Form::List:
        return ReadAs<Value::Array>();
      case Form::Map:
        return ReadAs<Value::Object>();
      // Extensions and the unused byte remain. ReadTime throws for that byte and for extensions of
      // another type than kTime.
      default:
        return ReadAs<UtcTime>();
    }
  }
  template <class T>
  T ReadAs() {
    T value{};
    Read(TypeOf<T>(), &value);
    return value;
  }
  // The width in the message decides the type. Small numbers have width 0 and become the
  // narrowest: 5 a uint8_t, 0xFF an int8_t of -1.
  template <class One, class Two, class Four, class Eight>
  static Value Sized(const Head& head) {
    switch (head.width) {
      case 2:
        return Two(head.number);
      case 4:
        return Four(head.number);
      case 8:
        return Eight(head.number);
      default:
        return One(head.number);
    }
  }

  // Needs no recursion and so no Level: what a list or map holds is added to the values still to
  // skip. For 0x92 0x01 0x92 0x02 0x03 the count goes from 1 to 2, 1, 2, 1 and 0.
  void Skip(uint64_t values) {
    for (; values > 0; --values) {
      Head head = Next();
      switch (head.form) {
        case Form::None:
          Fail("a known form");
        case Form::List:
          values += head.number;
          break;
        case Form::Map:
          values += 2 * head.number;
          break;
        case Form::Extension:
          // The byte of the extension's type isn't part of its size.
          Take(1);
          [[fallthrough]];
        case Form::Text:
        case Form::Bytes:
          Take(head.number);
          break;
        default:
          break;
      }
    }
  }

  const uint8_t *m_Start, *m_At, *m_End;
  const char* m_Member = "the value";  // that is being read
  int m_Levels = 0;
  uint64_t m_EntriesLeft;
};

}  // namespace

// Appends to `out`. When writing throws, a part of the value may already be there.
void Pack(std::vector<uint8_t>& out, const Type& type, const void* value) {
  Writer writer(out);
  writer.Flush(writer.Write(type, value, writer.Start()));
}

// Reads one value; bytes behind it are not looked at.
void Unpack(std::span<const uint8_t> bytes, const Type& type, void* freshValue) {
  Reader(bytes).Read(type, freshValue);
}

void Pack(std::vector<uint8_t>& out, const ClassInfo& info, const void* record) {
  Writer writer(out);
  writer.Flush(writer.WriteRecord(info, record, writer.Start()));
}

std::shared_ptr<void> Unpack(std::span<const uint8_t> bytes, const ClassInfo& info, uint64_t mostEntries) {
  // The record has its owner before reading starts, so it is destroyed when ReadRecord throws.
  std::shared_ptr<void> record(info.make(), info.destroy);
  Reader(bytes, mostEntries).ReadRecord(info, record.get());
  return record;
}

}  // namespace engine
