#pragma once

#include <cstdint>
#include <variant>

#include "engine/base/List.h"
#include "engine/base/Map.h"
#include "engine/base/Text.h"

namespace engine {

// A moment in UTC.
struct UtcTime {
  int64_t ms = 0;  // since 1970
  auto operator<=>(const UtcTime&) const = default;
};

inline constexpr int kMostLevels = 128;  // that one value from outside may nest

// Anything that JSON or MessagePack can hold: read a tree without knowing its class.
class Value {
 public:
  using Array = List<Value>;
  using Object = Map<Text, Value>;

  // In the source file, since nearly every file copies some.
  Value();
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();

  Value(std::nullptr_t) : Value() {}
  Value(const char* text) : m_Data(Text(text)) {}
  template <class T>
  requires(!std::is_same_v<std::remove_cvref_t<T>, Value> && !std::is_enum_v<std::remove_cvref_t<T>>) Value(T&& data)
      : m_Data(std::forward<T>(data)) {}

  bool IsNull() const { return m_Data.index() == 0; }
  bool IsNumber() const;
  template <class T>
  bool Is() const {
    return std::holds_alternative<T>(m_Data);
  }
  template <class T>
  T* As() {  // null when it is something else
    return std::get_if<T>(&m_Data);
  }
  template <class T>
  const T* As() const {
    return std::get_if<T>(&m_Data);
  }
  const Text* AsText() const { return As<Text>(); }
  const Array* AsArray() const { return As<Array>(); }
  const Object* AsObject() const { return As<Object>(); }

  // Each gives the fallback when the value is of another kind, or has no such place for it.
  bool ToBool(bool fallback = false) const;
  int64_t ToInt(int64_t fallback = 0) const;
  double ToNumber(double fallback = 0) const;
  Text ToText(const Text& fallback = {}) const;

  // The member of an object or entry of an array; null when there is none.
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](std::string_view key) const;
  const Value& operator[](int index) const;

  const char* KindName() const;  // "a text", "a number"

  template <class Visitor>
  decltype(auto) Visit(Visitor&& visitor) const {
    return std::visit(std::forward<Visitor>(visitor), m_Data);
  }
  friend bool operator==(const Value& a, const Value& b);

 private:
  std::variant<std::monostate, bool, int8_t, int16_t, int32_t, int64_t, uint8_t, uint16_t, uint32_t, uint64_t, float,
               double, Text, Bytes, UtcTime, Array, Object>
      m_Data;
};

}  // namespace engine
