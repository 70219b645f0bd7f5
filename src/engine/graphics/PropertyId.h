/*
 * Turns a shader property's name into a 32-bit hash, which the compiler can work out for constant
 * names, so that finding one compares numbers and not text.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/base/Text.h"

namespace engine {

// A shader property's name as a number, the same in every run.
class PropertyId {
 public:
  constexpr PropertyId() = default;
  constexpr PropertyId(std::string_view name) {
    m_Hash = 2166136261u;
    // The cast makes bytes above 127 hash alike whether char is signed or not.
    for (char c : name) m_Hash = (m_Hash ^ uint8_t(c)) * 16777619u;
  }
  constexpr PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
  PropertyId(const Text& name) : PropertyId(name.View()) {}

  constexpr uint32_t Hash() const { return m_Hash; }
  friend constexpr bool operator==(PropertyId, PropertyId) = default;

 private:
  uint32_t m_Hash = 0;
};

inline constexpr PropertyId kMainColor = "_Color";
inline constexpr PropertyId kMainTexture = "_MainTex";

}  // namespace engine
