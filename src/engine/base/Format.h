#pragma once

#include <span>

#include "engine/base/Names.h"
#include "engine/base/Text.h"

namespace engine {

// As people read it, the same on every device: 2.5, True, the name of an enumeration's value.
Text NumberText(double number);
Text NumberText(float number);

template <class T>
Text ToText(const T& value) {
  if constexpr (std::is_same_v<T, bool>)
    return value ? "True" : "False";
  else if constexpr (std::is_enum_v<T>)
    return EnumText(value);
  else if constexpr (std::is_floating_point_v<T>)
    return NumberText(value);
  else if constexpr (std::is_integral_v<T>)
    return std::to_string(value);
  else if constexpr (std::is_constructible_v<std::string_view, const T&>)
    return Text(std::string_view(value));
  else
    return value.ToText();
}

Text FormatTexts(std::string_view pattern, std::span<const Text> arguments);

// "{0} of {1}". A bad placeholder stays as it stands: patterns come from language packs.
template <class... Args>
Text Format(std::string_view pattern, const Args&... args) {
  const Text texts[] = {Text(), ToText(args)...};
  return FormatTexts(pattern, std::span(texts).subspan(1));
}

}  // namespace engine
