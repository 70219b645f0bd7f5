/*
 * Helpers for numbers, text, addresses and dates that keep no state between calls. Text is worked
 * on as UTF-8 bytes, so the character tests know ASCII and let through any byte with the high bit
 * set. The checks of addresses and e-mails judge only the form and look nothing up.
 */
#include "foundation/core/Tools.h"

#include "engine/base/Log.h"

namespace game::Tools {
namespace {

bool IsOneOf(char c, std::string_view characters) { return characters.find(c) != std::string_view::npos; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
// Setting bit 32 turns an ASCII capital into its small letter: 'A' is 65 and becomes 97.
bool IsLetter(char c) { return (c | 32) >= 'a' && (c | 32) <= 'z'; }
bool IsHexDigit(char c) { return IsDigit(c) || ((c | 32) >= 'a' && (c | 32) <= 'f'); }
// Letters of other scripts may stand in addresses, too.
bool IsWordCharacter(char c) { return IsDigit(c) || IsLetter(c) || (c & 0x80); }

// "http" of "http://..."; empty for a relative address.
std::string_view SchemeOf(std::string_view url) {
  // A scheme starts with a letter; digits and "+-." count only after it. Without a colon right
  // behind, the length is 0, so "a/b:c" has none.
  size_t end = 0;
  while (end < url.size() && (IsLetter(url[end]) || (end && (IsDigit(url[end]) || IsOneOf(url[end], "+-."))))) ++end;
  return url.substr(0, end < url.size() && url[end] == ':' ? end : 0);
}

// Words that dots join: "ann.lee".
bool IsDotted(std::string_view text) {
  // Starting with a dot as the previous character makes a leading dot fail just as a double one
  // does.
  for (char previous = '.'; char c : text) {
    if (c == '.' ? previous == '.' : !IsWordCharacter(c) && !IsOneOf(c, "!#$%&'*+-/=?^_`{|}~")) return false;
    previous = c;
  }
  return !text.empty() && text.back() != '.';
}

}  // namespace

// Shifts the wanted digits before the point and back: 1.234 with 2 digits goes through 123.4 and
// 123 to 1.23. The work is done in double, and digits outside 0 to 15 throw.
float Round(float value, int digits) {
  if (digits < 0 || digits > 15) throw ArgumentRangeFault("digits");
  double power = std::pow(10.0, digits);
  return float(RoundEven(double(value) * power) / power);
}

Vector3 Round(Vector3 value, int digits) {
  return Vector3::Each([digits](float component) { return Round(component, digits); }, value);
}

float Equalize(float number) { return std::abs(std::fmod(number, 1.0f)) > 1e-6f ? number : RoundEven(number); }

Text ConvertToRomanNumber(int number) {
  // Must stay in falling order, with pairs such as CM among the single letters, since the largest
  // value that fits is taken first: 1994 gives M, CM, XC, IV.
  static constexpr std::pair<int, const char*> kLetters[] = {
      {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
      {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
  // This only logs; the conversion goes on, so 4000 gives "MMMM" and a negative number an empty
  // text.
  if (number < 0 || number > 3999) Log::Error("Insert value betwheen 1 and 3999");
  Text roman = "";
  for (auto [value, letters] : kLetters)
    for (; number >= value; number -= value) roman += letters;
  return roman;
}

bool ContainsIgnoreCase(const Text& source, const Text& part) {
  return !source.IsAbsent() && source.FoldCase().Contains(part.FoldCase());
}

bool EqualsIgnoreCase(const Text& a, const Text& b) { return a.FoldCase() == b.FoldCase(); }

Text RemovePrefix(const Text& text, std::string_view prefix) {
  return text.StartsWith(prefix) ? Text(text.View().substr(prefix.size())) : text;
}

Text RemovePostfix(const Text& text, std::string_view postfix) {
  return text.EndsWith(postfix) ? Text(text.View().substr(0, text.View().size() - postfix.size())) : text;
}

Text Reverse(const Text& text) {
  if (text.Size() < 2) return text;
  std::string reversed = text.Str();
  std::reverse(reversed.begin(), reversed.end());
  // The bytes of one character lie backwards now, its first one last.
  for (auto from = reversed.begin(); from != reversed.end();) {
    // "aé" is 61 C3 A9 and now reads A9 C3 61. The run starting at A9 ends with the lead byte C3
    // and is turned back into C3 A9.
    auto to = from;
    while (to + 1 != reversed.end() && (*to & 0xC0) == 0x80) ++to;
    std::reverse(from, ++to);
    from = to;
  }
  return reversed;
}

// `digits` counts significant digits, not decimals: 1234.5 with 3 gives "1.23e+03". The point does
// not depend on the locale.
Text NumberText(double number, int digits) {
  char text[64];
  return std::string(text, std::to_chars(text, std::end(text), number, std::chars_format::general, digits).ptr);
}

// Exactly one slash joins the two, whatever they bring: "a/" and "/b" give "a/b". If one is empty,
// the other comes back untouched.
Text UrlCombine(const Text& url1, const Text& url2) {
  if (url1.IsEmpty()) return url2;
  if (url2.IsEmpty()) return url1;
  std::string_view start = url1, end = url2;
  while (!start.empty() && IsOneOf(start.back(), "/\\")) start.remove_suffix(1);
  while (!end.empty() && IsOneOf(end.front(), "/\\")) end.remove_prefix(1);
  return Text(start) + "/" + end;
}

bool IsValidUrl(const Text& url, UriKind kind) {
  if (url.IsAbsent()) return false;
  std::string_view text = url, scheme = SchemeOf(text);
  bool isWeb = scheme == "http" || scheme == "https";
  // Absolute accepts only http and https, Relative accepts no scheme at all, and the remaining
  // kind lets both pass.
  if (kind == UriKind::Absolute ? !isWeb : kind == UriKind::Relative && !scheme.empty()) return false;
  if (isWeb) {
    std::string_view host = text.substr(scheme.size() + 1);
    // The size test must come before host[2], the first character after the slashes.
    if (!host.starts_with("//") || host.size() == 2 || IsOneOf(host[2], "/?#:")) return false;
  }
  for (size_t i = 0; i < text.size(); ++i) {
    // A percent sign needs two hex digits behind it, so "%4" at the end fails.
    if (text[i] == '%' ? i + 2 >= text.size() || !IsHexDigit(text[i + 1]) || !IsHexDigit(text[i + 2])
                       : !IsWordCharacter(text[i]) && !IsOneOf(text[i], "-._~:/?#[]@!$&'()*+,;="))
      return false;
  }
  return true;
}

// Splits at the first '@'; a second one fails in IsDotted. The part behind it needs no dot, so
// "ann@host" passes.
bool IsValidEmail(const Text& email) {
  Text trimmed = email.Trim();
  size_t at = trimmed.View().find('@');
  return at != std::string_view::npos && IsDotted(trimmed.View().substr(0, at)) &&
         IsDotted(trimmed.View().substr(at + 1));
}

Text GenerateRandomString(int length, std::string_view alphabet) {
  std::string text(size_t(std::max(length, 0)), ' ');
  for (char& c : text) c = alphabet[size_t(Random::Int(0, int(alphabet.size())))];
  return text;
}

int64_t StartOfWeek(int64_t ms, std::chrono::weekday first) {
  using namespace std::chrono;
  // Days are counted in UTC, and floor keeps times before 1970 in their own day. The weekday
  // difference is 0 to 6: ms 0 is a Thursday, so with Monday first the result lies 3 days earlier,
  // at -259200000.
  auto day = floor<days>(sys_time<milliseconds>(milliseconds(ms)));
  return milliseconds((day - (weekday(day) - first)).time_since_epoch()).count();
}

}  // namespace game::Tools
