#pragma once

#include <charconv>
#include <chrono>
#include <optional>

#include "engine/base/Color.h"
#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "engine/base/Vector3.h"
#include "engine/world/Random.h"
#include "foundation/core/Engine.h"

// Small helpers that the engine and the standard library lack. Those for objects of the scene are in SceneTools.h.
namespace game::Tools {

// ---- Numbers

float Round(float value, int digits = 0);  // halves go to the even neighbour
Vector3 Round(Vector3 value, int digits = 0);
inline bool Approximately(float a, float b, float threshold) { return std::abs(a - b) <= threshold; }
float Equalize(float number);  // takes away what is hardly more than a whole number
inline bool IsInRange(float value, float min, float max) { return min <= value && value <= max; }

constexpr double Clamp01(double value) { return value < 0 ? 0 : value > 1 ? 1 : value; }
constexpr double Lerp(double a, double b, double t) { return (b - a) * Clamp01(t) + a; }
constexpr double InverseLerp(double a, double b, double value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

inline bool RandomChance(int percent) { return Random::Int(0, 100) < percent; }
// Half the interval is twice the rate: 0.5 less of the one is 1 more of the other.
constexpr float SubToAddPercentage(float part) { return 1 / (1 - part) - 1; }
constexpr float AddToSubPercentage(float part) { return 1 - 1 / (part + 1); }
Text ConvertToRomanNumber(int number);

// ---- Vectors and colours with one part replaced

constexpr Vector3 SetX(Vector3 v, float x) { return {x, v.y, v.z}; }
constexpr Vector3 SetY(Vector3 v, float y) { return {v.x, y, v.z}; }
constexpr Vector3 SetZ(Vector3 v, float z) { return {v.x, v.y, z}; }
constexpr Vector2 ToVectorXZ(Vector3 v) { return {v.x, v.z}; }
constexpr Vector3 FromVectorXZ(Vector2 v) { return {v.x, 0, v.y}; }
constexpr Color SetR(Color c, float r) { return {r, c.g, c.b, c.a}; }
constexpr Color SetG(Color c, float g) { return {c.r, g, c.b, c.a}; }
constexpr Color SetB(Color c, float b) { return {c.r, c.g, b, c.a}; }
constexpr Color SetA(Color c, float a) { return {c.r, c.g, c.b, a}; }

// ---- Text

bool ContainsIgnoreCase(const Text& source, const Text& part);
bool EqualsIgnoreCase(const Text& a, const Text& b);
Text RemovePrefix(const Text& text, std::string_view prefix);
Text RemovePostfix(const Text& text, std::string_view postfix);
Text Reverse(const Text& text);  // the last character first

// Numbers in stored texts, the same in every country.
Text NumberText(double number, int digits);  // at most so many
template <class Number>
std::optional<Number> ParseNumber(const Text& text) {  // none unless all of it is one, blanks around it aside
  Text trimmed = text.Trim();
  std::string_view digits = trimmed;
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
  Number number;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return error == std::errc() && end == digits.data() + digits.size() ? std::optional(number) : std::nullopt;
}

Text UrlCombine(const Text& url1, const Text& url2);  // with one slash between them
enum class UriKind { RelativeOrAbsolute, Absolute, Relative };
bool IsValidUrl(const Text& url, UriKind kind = UriKind::Absolute);  // an absolute one is a web address
bool IsValidEmail(const Text& email);

Text GenerateRandomString(int length,
                          std::string_view alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");

// The midnight that began the week of a moment, both in milliseconds since 1970 and of the same zone.
int64_t StartOfWeek(int64_t ms, std::chrono::weekday first);

// ---- Collections: lists, maps (whose elements have a key and a value), registries

// The first that passes; null when none does.
template <class Items, class Test>
auto TryFind(Items& items, Test test) -> decltype(&*items.begin()) {
  for (auto& item : items)
    if (test(item)) return &item;
  return nullptr;
}
template <class Items, class Test>
bool Exists(const Items& items, Test test) {
  return TryFind(items, test) != nullptr;
}

// Takes out the entries that pass, and returns them.
template <class K, class V, class Test>
auto RemoveWhere(Map<K, V>& map, Test test) {
  auto removed = List<typename Map<K, V>::Entry>::Empty();
  for (const auto& entry : map)
    if (test(entry)) removed.Add(entry);
  for (const auto& entry : removed) map.Remove(entry.key);
  return removed;
}

// Any of `count` elements from `start` on; as its type begins when there is none.
template <class Items>
auto RandomElement(const Items& items, int start = 0, int count = INT_MAX) {
  std::remove_cvref_t<decltype(items[0])> none{};
  int end = int(std::min<int64_t>(int64_t(start) + count, items.Count()));
  return start < end ? items[Random::Int(start, end)] : none;
}

// No element stays in its place.
template <class Items>
void Shuffle(Items& items) {
  auto first = std::begin(items);
  for (int i = int(std::end(items) - first) - 1; i > 0; --i) std::swap(first[i], first[Random::Int(0, i)]);
}

// Calls it unless it is empty; what it throws is logged. For events: RaiseGuarded.
template <class... Parameters, class... Args>
void SafeInvoke(const Callback<Parameters...>& callback, const Args&... args) {
  Guard("a callback", [&] { callback(args...); });
}

}  // namespace game::Tools
