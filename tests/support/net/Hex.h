/*
 * Writes bytes as upper-case hex pairs with blanks between; no bytes give an empty text.
 */
#pragma once

#include <cstdint>
#include <cstdio>
#include <span>
#include <string>

inline std::string Hex(std::span<const uint8_t> bytes) {  // "03 F1 3C"
  std::string text;
  // Two digits, the blank and the terminator.
  char digits[4];
  for (uint8_t byte : bytes) text += (std::snprintf(digits, sizeof(digits), "%02X ", byte), digits);
  if (!text.empty()) text.pop_back();
  return text;
}
