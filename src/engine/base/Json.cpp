/*
 * Converts between JSON text, Value trees and typed C++ data. ParseJson feeds parser events to
 * TreeBuilder, which yields a Value; JsonReader then walks that tree beside a Type description and
 * stores into existing memory. WriteJson goes the other way, straight from memory to text, guided
 * by the same descriptions. The reader keeps the path of the member at hand, so that its faults
 * can name the place. The last two functions convert times to and from ISO text.
 */
#include "engine/base/Json.h"

#include <locale.h>

#include <charconv>
#include <cmath>
#include <ctime>
#include <nlohmann/json.hpp>

#include "engine/base/Color.h"

namespace engine {
namespace {

// The parser asks for the decimal sign. That of the program is the player's, and changes while a window's system starts
// on another thread.
class DecimalPoint {
 public:
  DecimalPoint() {
    // Created once and kept for the whole run, since any thread may be using it.
    static const locale_t s_Plain = newlocale(LC_ALL_MASK, "C", nullptr);
    // uselocale changes the calling thread alone and returns what was set before, which the
    // destructor puts back even when parsing throws.
    m_Former = uselocale(s_Plain);
  }
  ~DecimalPoint() { uselocale(m_Former); }
  DecimalPoint(const DecimalPoint&) = delete;

 private:
  locale_t m_Former;  // this thread's
};

// Builds the tree while the parser reads, so that depth is limited before anything deep exists.
class TreeBuilder : public nlohmann::json_sax<nlohmann::json> {
 public:
  Value root;

  bool null() override { return Put({}); }
  bool boolean(bool value) override { return Put(value); }
  bool number_integer(number_integer_t value) override { return Put(int64_t(value)); }
  bool number_unsigned(number_unsigned_t value) override {
    // 9223372036854775807 is stored as int64_t, one more as uint64_t. ReadNumber relies on this
    // split to tell which numbers are too large for a signed integer.
    return value <= uint64_t(INT64_MAX) ? Put(int64_t(value)) : Put(uint64_t(value));
  }
  bool number_float(number_float_t value, const string_t&) override { return Put(double(value)); }
  bool string(string_t& value) override { return Put(Text(std::move(value))); }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return Open(Value::Object::Empty()); }
  bool key(string_t& value) override {
    m_Key = Text(std::move(value));
    return true;
  }
  bool end_object() override { return Close(); }
  bool start_array(size_t) override { return Open(Value::Array::Empty()); }
  bool end_array() override { return Close(); }
  // Throwing here, rather than returning false, lets the byte position reach the caller of
  // ParseJson.
  bool parse_error(size_t at, const std::string&, const nlohmann::detail::exception& fault) override {
    throw FormatFault("No JSON at byte " + std::to_string(at) + ": " + fault.what());
  }

 private:
  // Stores a value as the root, at the end of the innermost open array, or under the latest key of
  // the innermost open object, and returns its final address so that Open can fill it further.
  Value* Place(Value value) {
    if (m_Open.empty()) return &(root = std::move(value));
    if (auto* array = m_Open.back()->As<Value::Array>()) return &array->Add(std::move(value));
    return &m_Open.back()->As<Value::Object>()->Set(m_Key, std::move(value));
  }
  bool Put(Value value) {
    Place(std::move(value));
    return true;
  }
  bool Open(Value value) {
    if (m_Open.size() == kMostLevels) throw FormatFault("JSON of over " + std::to_string(kMostLevels) + " levels.");
    m_Open.push_back(Place(std::move(value)));
    return true;
  }
  bool Close() {
    m_Open.pop_back();
    return true;
  }

  // For {"a":[1]} the stack holds the root, then also the array under "a"; 1 is added to that
  // array, and the two closes empty the stack. One key field is enough, because Place uses it up
  // before a nested object can bring its own.
  std::vector<Value*> m_Open;  // a parent doesn't grow while a child is open
  Text m_Key;
};

template <class Number>
void WriteNumber(Number number, std::string& out) {
  char text[64];
  auto end = std::to_chars(text, text + sizeof(text), number).ptr;
  out.append(text, end);
}

template <class Float>
void WriteFloat(Float number, std::string& out) {
  // JSON has no way to write infinity or NaN.
  if (!std::isfinite(number)) {
    out += "null";
    return;
  }
  size_t from = out.size();
  WriteNumber(number, out);
  // Keeps the number a floating one when it is parsed again: 2 becomes "2.0", while "2.5" and
  // "1e+20" stay. The search begins at `from` because `out` already holds earlier text.
  if (out.find_first_not_of("-0123456789", from) == std::string::npos) out += ".0";
}

int64_t ReadInteger(const Type& type, const void* value) {
  return type.VisitInteger(const_cast<void*>(value), [](auto number) { return int64_t(number); });
}

// Answers whether the number fits the stored type. The place is overwritten either way: 300 put
// into an unsigned byte leaves 44 and answers false.
bool StoreInteger(const Type& type, void* place, int64_t number) {
  return type.VisitInteger(place, [&]<class T>(T& stored) {
    stored = T(number);
    return std::in_range<T>(number);
  });
}

// Joins the named flags by OR: with Hero as 1 and Dynamic as 4 the example gives 5. A single
// unknown part makes the whole result empty.
std::optional<int64_t> NamedValue(const EnumNames& names, std::string_view text) {  // "Hero|Dynamic"
  int64_t value = 0;
  for (const Text& part : Text(text).Split('|')) {
    const EnumNames::Entry* entry = names.Find(part.Trim());
    if (!entry) return {};
    value |= entry->value;
  }
  return value;
}

// JSON keys must be strings, so a key of 7 is written as "7" in quotes. A key that already comes
// out quoted, such as a named enumeration value, isn't quoted twice.
void WriteKey(const Type& type, const void* key, std::string& out) {
  if (type.kind == TypeKind::Text) return WriteJsonText(*static_cast<const Text*>(key), out);
  std::string text;
  WriteJson(type, key, text);
  if (text.starts_with('"'))
    out += text;
  else
    WriteJsonText(text, out);
}

}  // namespace

Value ParseJson(std::string_view text) {
  // Must stay alive until the parser is done; its destructor restores the thread's locale.
  const DecimalPoint point;
  TreeBuilder builder;
  // The last two flags demand that the whole text is one document and let comments pass.
  if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder, nlohmann::json::input_format_t::json, true, true))
    throw FormatFault("No JSON.");
  return std::move(builder.root);
}

void WriteJsonText(std::string_view text, std::string& out) {
  out += '"';
  for (char c : ValidUtf8(text)) {
    // The last branches handle control characters. The string searched by strchr holds pairs, the
    // character and then its escape letter, so a newline finds "n". Zero is tested apart because
    // strchr would match the string's own end.
    if (c == '"' || c == '\\') {
      (out += '\\') += c;
    } else if (uint8_t(c) >= 0x20) {
      // The cast keeps the bytes of multi-byte characters, negative where char is signed, from
      // being taken for control characters.
      out += c;
    } else if (const char* known = std::strchr("\nn\rr\tt\bb\ff", c); c && known) {
      (out += '\\') += known[1];
    } else {
      constexpr char kDigits[] = "0123456789abcdef";
      (out += c & 0x10 ? "\\u001" : "\\u000") += kDigits[c & 15];
    }
  }
  out += '"';
}

void WriteJson(const Value& value, std::string& out) {
  value.Visit([&](const auto& data) {
    using T = std::remove_cvref_t<decltype(data)>;
    if constexpr (std::is_same_v<T, std::monostate>)
      out += "null";
    else
      WriteJson(TypeOf<T>(), &data, out);
  });
}

void WriteJson(const Type& type, const void* value, std::string& out) {
  void* source = const_cast<void*>(value);
  auto separate = [&, first = true]() mutable {
    if (!std::exchange(first, false)) out += ',';
  };
  // Comes before the switch, so that the Optional case may take element 0 without asking whether
  // it exists.
  if (type.isAbsent && type.isAbsent(value)) {
    out += "null";
    return;
  }
  switch (type.kind) {
    case TypeKind::Bool:
      out += *static_cast<const bool*>(value) ? "true" : "false";
      return;
    case TypeKind::Float:
      return WriteFloat(*static_cast<const float*>(value), out);
    case TypeKind::Double:
      return WriteFloat(*static_cast<const double*>(value), out);
    // Kept apart from the other integers, which pass through int64_t and would turn values above
    // INT64_MAX negative.
    case TypeKind::UInt64:
      return WriteNumber(*static_cast<const uint64_t*>(value), out);
    case TypeKind::Floats: {
      const float* parts = static_cast<const float*>(value);
      out += '{';
      // Each character of `parts` names one float, in memory order: "rgba" gives an object with
      // the members r, g, b and a.
      for (const char* name = type.parts; *name; ++name) {
        separate();
        ((out += '"') += *name) += "\":";
        WriteFloat(*parts++, out);
      }
      out += '}';
      return;
    }
    case TypeKind::Time:
      return WriteJsonText(ToIso(*static_cast<const UtcTime*>(value)), out);
    case TypeKind::Text: {
      const Text& text = *static_cast<const Text*>(value);
      if (text.IsAbsent())
        out += "null";
      else
        WriteJsonText(text, out);
      return;
    }
    case TypeKind::Value:
      return WriteJson(*static_cast<const Value*>(value), out);
    case TypeKind::Optional:
      return WriteJson(type.element(), type.at(source, 0), out);
    case TypeKind::List:
    case TypeKind::Set:
      out += '[';
      for (int i = 0; i < type.count(value); ++i) {
        separate();
        WriteJson(type.element(), type.at ? type.at(source, i) : type.keyAt(value, i), out);
      }
      out += ']';
      return;
    case TypeKind::Map:
      out += '{';
      for (int i = 0; i < type.count(value); ++i) {
        separate();
        WriteKey(type.key(), type.keyAt(value, i), out);
        out += ':';
        WriteJson(type.element(), type.at(source, i), out);
      }
      out += '}';
      return;
    case TypeKind::Record: {
      const ClassInfo& info = type.record();
      // A record's own writer replaces the whole output, braces included.
      if (info.writeJson) return info.writeJson(value, out);
      out += '{';
      for (const Member& member : info.members) {
        separate();
        ((out += '"') += member.name) += "\":";
        WriteJson(*member.type, member.In(value), out);
      }
      out += '}';
      return;
    }
    case TypeKind::Ref:
      out += "null";  // an object of this run means nothing elsewhere
      return;
    default: {
      int64_t number = ReadInteger(type, value);
      // A value without a name, or of an enumeration whose names aren't meant for JSON, is written
      // as its number.
      const char* name = type.names && type.names->inJson ? type.names->NameOf(number) : nullptr;
      if (name)
        WriteJsonText(name, out);
      else
        WriteNumber(number, out);
    }
  }
}

// The path grows while a member is read.
class JsonReader::Step {
 public:
  Step(JsonReader& reader, std::string_view name) : m_Path(reader.m_Path), m_Length(m_Path.size()) {
    if (!m_Path.empty()) m_Path += '.';
    m_Path += name;
  }
  // Also runs while a fault unwinds, so the path is right again for the next member. The message
  // was built earlier and keeps the full path, such as "heroes.3.name".
  ~Step() { m_Path.resize(m_Length); }

 private:
  // Must be declared before m_Length, whose initial value is read through this reference.
  std::string& m_Path;
  size_t m_Length;
};

void JsonReader::Fail(std::string_view wanted, const Value& found) const {
  throw FormatFault((m_Path.empty() ? "" : m_Path + ": ") + "wanted " + std::string(wanted) + ", found " +
                    found.KindName() + ".");
}

void JsonReader::ReadMembers(const ClassInfo& info, void* record, const Value& tree) {
  if (info.readJson) return info.readJson(record, tree, *this);
  ReadPlainly(info, record, tree);
}

// Reads the members that the tree names; the others keep what they had or what beforeJson gave
// them.
void JsonReader::ReadPlainly(const ClassInfo& info, void* record, const Value& tree) {
  const Value::Object* object = tree.AsObject();
  if (!object) Fail("an object", tree);
  if (info.beforeJson) info.beforeJson(record);
  for (const auto& [name, value] : *object) {
    Step step(*this, name);
    if (!m_Content) {
      ReadMember(info, record, name, value);
      continue;
    }
    // With content to report to, a format fault costs one member and reading goes on. Without it,
    // the first fault ends the whole read. Other exceptions pass through in both cases.
    try {
      ReadMember(info, record, name, value);
    } catch (const FormatFault& fault) { m_Content->OnProblem(fault.what()); }
  }
}

// An unknown name is reported when there is content and skipped silently otherwise.
void JsonReader::ReadMember(const ClassInfo& info, void* record, const Text& name, const Value& value) {
  if (const Member* member = info.FindMember(name)) return ReadValue(*member->type, member->In(record), value);
  if (m_Content) m_Content->OnProblem(m_Path + ": " + info.name + " has no such member.");
}

void JsonReader::ReadNumber(const Type& type, void* value, const Value& tree) {
  // Text is accepted for types with named values alone; for a plain number it fails below.
  if (const Text* text = tree.AsText(); text && type.names) {
    std::optional<int64_t> named = NamedValue(*type.names, *text);
    if (!named) throw FormatFault(m_Path + ": there is no value named \"" + text->Str() + "\".");
    StoreInteger(type, value, *named);
    return;
  }
  if (!tree.IsNumber()) Fail("a number", tree);
  if (type.kind == TypeKind::Float) {
    *static_cast<float*>(value) = float(tree.ToNumber());
  } else if (type.kind == TypeKind::Double) {
    *static_cast<double*>(value) = tree.ToNumber();
  } else if (const uint64_t* large = tree.As<uint64_t>(); large && type.kind == TypeKind::UInt64) {
    *static_cast<uint64_t*>(value) = *large;
  } else {
    double number = tree.ToNumber();
    // 2.0 passes for an integer and 2.5 doesn't. A tree number still held as uint64_t is refused
    // because the branch above has already taken the type that could hold it.
    if (number != std::trunc(number) || std::abs(number) > 9.3e18 || tree.Is<uint64_t>() ||
        !StoreInteger(type, value, tree.ToInt()))
      throw FormatFault(m_Path + ": the number doesn't fit.");
  }
}

void JsonReader::ReadFloats(const Type& type, float* value, const Value& tree) {
  int count = int(std::strlen(type.parts));
  if (const Text* text = tree.AsText(); text && std::string_view(type.parts) == "rgba") {
    std::optional<Color> color = ParseColor(*text);
    if (!color) Fail("a colour", tree);
    // Relies on Color being laid out as the same floats in the order r, g, b, a.
    std::memcpy(value, &*color, sizeof(Color));
    return;
  }
  const Value::Array* array = tree.AsArray();
  if (!array && !tree.AsObject()) Fail("a list of numbers", tree);
  // The length must match, except that a colour may come as three numbers.
  if (array && array->Count() != count && !(array->Count() == 3 && count == 4 && type.parts[0] == 'r'))
    throw FormatFault(m_Path + ": wanted " + std::to_string(count) + " numbers.");
  for (int i = 0; i < count; ++i) {
    // For the colour [1, 0.5, 0] the fourth round has i = 3; the min keeps the index inside the
    // list, and alpha becomes 1. In an object a null part leaves the float as it was, while in a
    // list it fails.
    const Value& part = array ? (*array)[std::min(i, array->Count() - 1)] : tree[std::string_view(type.parts + i, 1)];
    if (array && i >= array->Count())
      value[i] = 1;  // a colour without alpha
    else if (part.IsNumber())
      value[i] = float(part.ToNumber());
    else if (array || !part.IsNull())
      Fail("a number", part);
  }
}

void JsonReader::ReadValue(const Type& type, void* value, const Value& tree) {
  // Comes before the test for null, because null is itself a valid Value to store.
  if (type.kind == TypeKind::Value) {
    *static_cast<Value*>(value) = tree;
    return;
  }
  if (tree.IsNull()) {
    // Null clears what can be absent. For other types, such as a bool or an integer, it leaves the
    // present value in place.
    if (type.setAbsent || type.kind == TypeKind::Text || type.kind == TypeKind::Ref) ResetValue(type, value);
    return;
  }
  switch (type.kind) {
    case TypeKind::Bool:
      if (!tree.Is<bool>()) Fail("a bool", tree);
      *static_cast<bool*>(value) = tree.ToBool();
      return;
    case TypeKind::Floats:
      return ReadFloats(type, static_cast<float*>(value), tree);
    case TypeKind::Time: {
      std::optional<UtcTime> time;
      if (const Text* text = tree.AsText()) time = FromIso(*text);
      // A bare integer is taken as milliseconds since 1970, without conversion.
      if (tree.Is<int64_t>()) time = UtcTime{tree.ToInt()};
      if (!time) Fail("a time such as 2027-01-31T18:00:00Z", tree);
      *static_cast<UtcTime*>(value) = *time;
      return;
    }
    case TypeKind::Text:
      if (!tree.AsText()) Fail("a text", tree);
      *static_cast<Text*>(value) = *tree.AsText();
      return;
    case TypeKind::Optional:
      return ReadValue(type.element(), type.make(value, 1), tree);
    case TypeKind::List:
    case TypeKind::Set: {
      const Value::Array* array = tree.AsArray();
      if (!array) Fail("a list", tree);
      char* place = static_cast<char*>(type.make(value, array->Count()));
      for (int i = 0; i < array->Count(); ++i) {
        Step step(*this, std::to_string(i));
        // Types with `add` get their elements through a callback that reads into the memory it is
        // handed. The others are filled in place, element i lying i element sizes after the start.
        if (type.add)
          type.add(value, [&](void* key) { ReadValue(type.element(), key, (*array)[i]); });
        else
          ReadValue(type.element(), place + size_t(i) * type.element().size, (*array)[i]);
      }
      return;
    }
    case TypeKind::Map: {
      const Value::Object* object = tree.AsObject();
      if (!object) Fail("an object", tree);
      type.make(value, 0);
      for (const auto& [name, entry] : *object) {
        Step step(*this, name);
        const Type& keyType = type.key();
        // The key is read inside the callback, the entry afterwards into the place that `add`
        // returned. That place is used before the next `add`, so it needn't outlast a change of
        // the map.
        void* place = type.add(value, [&, &name = name](void* key) {
          bool isNumber =
              keyType.IsInteger() && !name.IsEmpty() && (std::isdigit(name.Str()[0]) || name.Str()[0] == '-');
          // An integer key such as "12" is parsed into a number first. A name stays text, which
          // ReadNumber looks up among the type's named values.
          ReadValue(keyType, key, isNumber ? ParseJson(name) : Value(name));
        });
        ReadValue(type.element(), place, entry);
      }
      return;
    }
    case TypeKind::Record:
      if (type.renew) type.renew(value);
      return ReadMembers(type.record(), value, tree);
    case TypeKind::Ref:
      if (!m_Content) return;
      try {
        // Resolve isn't given the path, so its fault is thrown again with the path in front.
        m_Content->Resolve(type, value, tree);
      } catch (const FormatFault& fault) { throw FormatFault(m_Path + ": " + fault.what()); }
      return;
    default:
      return ReadNumber(type, value, tree);
  }
}

Text ToIso(UtcTime time) {
  // Rounds down, also before 1970: -1 ms gives second -1 and a rest of 999. Plain division would
  // give second 0 and a rest of -1.
  int64_t seconds = time.ms >= 0 ? time.ms / 1000 : -((999 - time.ms) / 1000);
  int rest = int(time.ms - seconds * 1000);
  std::time_t moment = seconds;
  std::tm parts{};
  gmtime_r(&moment, &parts);
  char text[64];
  size_t length = std::strftime(text, sizeof(text), "%Y-%m-%dT%H:%M:%S", &parts);
  if (rest) length += size_t(std::snprintf(text + length, sizeof(text) - length, ".%03d", rest));
  return std::string(text, length) + "Z";
}

std::optional<UtcTime> FromIso(std::string_view text) {
  constexpr int kFarthestZone = 14;  // hours
  std::tm parts{};
  int read = 0;
  std::string copy(text);
  // %n stores how many characters were read and doesn't count among the six results; the fraction
  // and zone are looked for from there.
  if (std::sscanf(copy.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d%n", &parts.tm_year, &parts.tm_mon, &parts.tm_mday,
                  &parts.tm_hour, &parts.tm_min, &parts.tm_sec, &read) != 6)
    return {};
  parts.tm_year -= 1900;
  parts.tm_mon -= 1;
  const std::tm written = parts;
  // timegm rewrites `parts` into a real date, so 2027-02-30 comes back as 2 March and differs from
  // `written`. A minute of 75 carries into the hour and is refused too.
  int64_t ms = int64_t(timegm(&parts)) * 1000;
  const bool isDate = parts.tm_mon == written.tm_mon && parts.tm_mday == written.tm_mday;
  if (!isDate || parts.tm_hour != written.tm_hour) return {};  // else month 31 would be one in two years
  const char* rest = copy.c_str() + read;
  if (*rest == '.') {
    const char* end = rest + 1 + std::strspn(rest + 1, "0123456789");
    double fraction = 0;
    std::from_chars(rest, end, fraction);
    // The half rounds to the nearest millisecond: ".25" adds 250, and ".9999" adds 1000, moving on
    // to the next second.
    ms += int64_t(fraction * 1000 + 0.5);
    rest = end;
  }
  // A time without a zone counts as UTC.
  if (!*rest || std::string_view(rest) == "Z") return UtcTime{ms};
  int hours = 0, minutes = 0;  // +01:00, +0100, +01 or +1:00
  // "+0100" fails the first pattern for want of a colon, and the second reads 01 and 00. "+01"
  // gives one number and leaves the minutes at 0.
  const bool isZone = (*rest == '+' || *rest == '-') && (std::sscanf(rest + 1, "%2d:%2d", &hours, &minutes) == 2 ||
                                                         std::sscanf(rest + 1, "%2d%2d", &hours, &minutes) >= 1);
  const bool isUnclear = std::strspn(rest + 1, "0123456789") == 3;  // +130
  if (!isZone || isUnclear || hours > kFarthestZone) return {};
  // A zone ahead of UTC is subtracted: 18:00+01:00 loses 3,600,000 ms and becomes 17:00 UTC.
  return UtcTime{ms - (*rest == '+' ? 1 : -1) * (hours * 60 + minutes) * 60'000};
}

}  // namespace engine
