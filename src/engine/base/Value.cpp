/*
 * Reads loosely typed values without failing: a question put to the wrong kind gets the caller's
 * fallback, and a lookup that finds nothing gets a shared null. Lookups give references, so they
 * can be chained without checks: value["a"][3]["b"] ends in null when a step is missing. Kinds
 * aren't converted into each other, except numbers among themselves.
 */
#include "engine/base/Value.h"

#include <cmath>

namespace engine {
namespace {
const Value kNull;

// C++ counts bool as arithmetic, so it is taken out: true is no number here.
template <class T>
constexpr bool kIsNumber = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;
}  // namespace

Value::Value() = default;
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;
// The kind counts too: an int32_t 1 and an int64_t 1 are unequal.
bool operator==(const Value& a, const Value& b) { return a.m_Data == b.m_Data; }

bool Value::IsNumber() const {
  return Visit([](const auto& data) { return kIsNumber<std::remove_cvref_t<decltype(data)>>; });
}

bool Value::ToBool(bool fallback) const {
  const bool* data = As<bool>();
  return data ? *data : fallback;
}

int64_t Value::ToInt(int64_t fallback) const {
  return Visit([&](const auto& data) -> int64_t {
    using T = std::remove_cvref_t<decltype(data)>;
    // 9.2e18 lies just below 2^63, from where on the cast would be undefined; a NaN fails the
    // comparison too. Fractions are cut towards zero: -2.7 gives -2.
    if constexpr (std::is_floating_point_v<T>)
      return std::abs(data) < T(9.2e18) ? int64_t(data) : fallback;
    else if constexpr (std::is_same_v<T, uint64_t>)
      return data <= uint64_t(INT64_MAX) ? int64_t(data) : fallback;
    else if constexpr (kIsNumber<T>)
      return int64_t(data);
    else
      return fallback;
  });
}

double Value::ToNumber(double fallback) const {
  return Visit([&](const auto& data) -> double {
    if constexpr (kIsNumber<std::remove_cvref_t<decltype(data)>>)
      return double(data);
    else
      return fallback;
  });
}

Text Value::ToText(const Text& fallback) const {
  const Text* data = As<Text>();
  return data ? *data : fallback;
}

const Value& Value::operator[](std::string_view key) const {
  const Object* object = As<Object>();
  const Value* found = object ? object->Find(Text(key)) : nullptr;
  return found ? *found : kNull;
}

const Value& Value::operator[](int index) const {
  const Array* array = As<Array>();
  return array && index >= 0 && index < array->Count() ? (*array)[index] : kNull;
}

// The last line calls whatever is left an object, so a new kind in the variant needs a line before
// it.
const char* Value::KindName() const {
  if (IsNull()) return "null";
  if (IsNumber()) return "a number";
  if (Is<bool>()) return "a bool";
  if (Is<Text>()) return "a text";
  if (Is<Bytes>()) return "bytes";
  if (Is<UtcTime>()) return "a time";
  return Is<Array>() ? "a list" : "an object";
}

}  // namespace engine
