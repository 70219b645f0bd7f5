#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

// Whole numbers as text over any alphabet. Negative ones count as what their bits are without a sign.
namespace Convert {

inline constexpr std::string_view ALPHABET_36 = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
inline constexpr std::string_view ALPHABET_62 = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

Text LongToBaseX(int64_t input, std::string_view alphabet);
int64_t BaseXToLong(const Text& input, std::string_view alphabet);  // foreign characters count as -1

}  // namespace Convert

namespace SharedUtility::Convert {

inline constexpr std::string_view ALPHABET = game::Convert::ALPHABET_36;

Text LongToHex(int64_t input);
int64_t HexToLong(const Text& hex);  // throws FormatFault or OverflowFault
Text LongToBase36(int64_t input);
int64_t Base36ToLong(const Text& input);
Text HexToBase36(const Text& input);
Text Base36ToHex(const Text& input);

inline float PercentageToDecibel(float value) { return 10 * std::log10(value); }
inline float DecibelToPercentage(float value) { return std::pow(10.0f, value / 10); }

}  // namespace SharedUtility::Convert
}  // namespace game
