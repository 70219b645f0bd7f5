#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

struct EnumNames {
  struct Entry {
    const char* name;
    int64_t value;
  };
  std::span<const Entry> entries;
  bool inJson;  // JSON holds the name instead of the number

  const char* NameOf(int64_t value) const;         // null for a value without name
  const Entry* Find(std::string_view name) const;  // whatever the case
};

template <class E>
concept NamedEnum = requires(const E* tag) {
  EnumNames_(tag);
};

// The name of a value, or its number.
template <class E>
std::string EnumText(E value) {
  if constexpr (NamedEnum<E>)
    if (const char* name = EnumNames_(static_cast<const E*>(nullptr)).NameOf(int64_t(value))) return name;
  return std::to_string(int64_t(value));
}

}  // namespace engine

// Calls macro(context, argument) for each further argument.
#define ENGINE_EXPAND(...) ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_PARENS ()
#define ENGINE_FOR_EACH(macro, context, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH(macro, context, __VA_ARGS__)))
#define ENGINE_EACH(macro, context, first, ...) \
  macro(context, first) __VA_OPT__(ENGINE_EACH_AGAIN ENGINE_PARENS(macro, context, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH

// Names for logs and content; with ENUM_BY_NAME in JSON, too. After the enumeration, in its namespace.
//   ENUM_NAMES(Rarity, None, Common, Rare)
#define ENUM_NAMES(Enum, ...) ENGINE_ENUM(Enum, false, __VA_ARGS__)
#define ENUM_BY_NAME(Enum, ...) ENGINE_ENUM(Enum, true, __VA_ARGS__)
#define ENGINE_ENUM(Enum, byName, ...)                                                                             \
  [[maybe_unused]] inline const engine::EnumNames& EnumNames_(const Enum*) {                                       \
    static constexpr engine::EnumNames::Entry entries[] = {ENGINE_FOR_EACH(ENGINE_ENUM_ENTRY, Enum, __VA_ARGS__)}; \
    static constexpr engine::EnumNames names{entries, byName};                                                     \
    return names;                                                                                                  \
  }
#define ENGINE_ENUM_ENTRY(Enum, name) {#name, int64_t(Enum::name)},
