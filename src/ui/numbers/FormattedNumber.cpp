/*
 * Turns a float into text for the player: clamped, rounded, written in the chosen format, with the
 * signs of the language, and last put into a sentence if one is set. UpdateValue keeps the result
 * for callers that ask often, while PeekResult does the work and stores nothing. Times are split
 * into whole units first, and their unit names come from the language packs.
 */
#include "ui/numbers/FormattedNumber.h"

#include <charconv>

#include "engine/base/Format.h"
#include "foundation/core/Tools.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

REGISTER(FormattedNumber);

namespace {

const LocalizedKey time_d = "#time_d", time_h = "#time_h", time_m = "#time_m", time_s = "#time_s",
                   time_days = "#time_days";

struct TimeSpan {
  int64_t days = 0, hours = 0, minutes = 0, seconds = 0;

  explicit TimeSpan(float value) {
    // Negative times count as 0, and the upper bound keeps llround within range. Rounding to
    // milliseconds before dropping the fraction makes 59.9999 count as 60 seconds, while 59.999
    // stays 59.
    int64_t all = std::llround(std::clamp(double(value), 0.0, 1e12) * 1000) / 1000;
    // For example, 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds.
    days = all / 86400;
    hours = all / 3600 % 24;
    minutes = all / 60 % 60;
    seconds = all % 60;
  }
};

// Nothing for a part of the time that is zero.
Text TimeTryAppend(int64_t value, const LocalizedKey& unit, const char* end = "") {
  return value < 1 ? Text("") : Text(std::to_string(value)) + unit.Value() + end;
}

Text Days(int64_t count) {
  if (!count) return "";
  Text unit = time_days.Value();  // a missing one is logged
  return Format("{0} {1} ", count, unit.IsAbsent() ? unit : Localization::Count(time_days.key, count));
}

// Rounds to the largest unit by the next one down, upwards only past the half: 1 day 13 hours
// gives 2 days, but 1 day 12 hours gives 1. There is no carry, so 59 minutes 31 seconds gives 60
// minutes. Less than a minute gives an empty text.
Text Singular(const TimeSpan& time) {
  if (time.days) return TimeTryAppend(time.days + (time.hours > 12), time_d);
  if (time.hours) return TimeTryAppend(time.hours + (time.minutes > 30), time_h);
  return TimeTryAppend(time.minutes ? time.minutes + (time.seconds > 30) : 0, time_m);
}

// As the player's language writes numbers.
Text WithSigns(std::string text) {
  Ref<LanguagePreset> language = Localization::Language();
  if (!language) return text;
  std::string out;
  // Both signs are swapped in one pass, since they may trade places: "1,234.5" can become
  // "1.234,5".
  for (char c : text)
    if (c == '.')
      out += language->decimalSign;
    else if (c == ',')
      out += language->groupSign;
    else
      out += c;
  return out;
}

}  // namespace

const Text& FormattedNumber::UpdateValue(float value) {
  m_Value = Tools::Round(value, deciminalPlaces);
  // Signs and unit names depend on the language, so a change of it calls for a new text even if
  // the number stays.
  if (!Approximately(m_Value, previousResultValue) || m_Language != Localization::Language()) {
    m_Language = Localization::Language();
    previousResultValue = value;
    m_Result = PeekResult(value);
  }
  return m_Result;
}

Text FormattedNumber::PeekResult(float value) {
  value = Tools::Equalize(value);
  // Limits are tested before rounding, and an EmptyString limit drops the surrounding sentence
  // too.
  if (minClamp == ClampType::EmptyString && value < minValue) return "";
  if (minClamp == ClampType::Clamp) value = std::max(value, minValue);
  if (maxClamp == ClampType::EmptyString && value > maxValue) return "";
  if (maxClamp == ClampType::Clamp) value = std::min(value, maxValue);
  Text text = Write(Tools::Round(value, deciminalPlaces));
  // A stringFormat takes precedence over the localised one.
  if (!stringFormat.IsEmpty()) return Format(stringFormat, text);
  return localizedStringFormat.IsEmpty() ? text : Format(Localization::Translate(localizedStringFormat), text);
}

Text FormattedNumber::Write(float value) const {
  // A negative number brings its own minus, and zero gets no sign.
  const char* sign = value > 0 ? "+" : "";
  TimeSpan time(value);
  switch (format) {
    case FormatType::None:
      return ToString(value);
    case FormatType::signNN:
      return sign + ToString(value);
    case FormatType::xNN:
      return "x" + ToString(value);
    case FormatType::plusNN:
      return "+" + ToString(value);
    case FormatType::NNPercent:
      // PeekResult has already rounded the fraction, so 0.05 needs two deciminalPlaces to give 5%;
      // with none it gives 0%.
      return ToString(value * 100) + "%";
    case FormatType::NN_100:
      return ToString(value) + "/100";
    case FormatType::NNN_NNN_NNN:
      return Grouped(value);
    case FormatType::sign_NNN_NNN_NNN:
      return sign + Grouped(value);
    case FormatType::TimeShort_MM_SS:
      // Hours and days are counted into the minutes: 1 day, 1 hour, 1 minute and 5 seconds give
      // 1501:05.
      return Format(time.seconds < 10 ? "{0}:0{1}" : "{0}:{1}", time.minutes + 60 * (time.hours + 24 * time.days),
                    time.seconds);
    case FormatType::TimeShort_DAYS_HH:
      return Days(time.days) + TimeTryAppend(time.hours, time_h);
    case FormatType::TimeDD_HH_MM_Singular:
      return Singular(time);
    case FormatType::TimeDD_HH_MM:
    case FormatType::TimeDD_HH_MM_SS: {
      Text text = TimeTryAppend(time.days, time_d, " ") + TimeTryAppend(time.hours, time_h, " ");
      if (format == FormatType::TimeDD_HH_MM) return text + TimeTryAppend(time.minutes, time_m);
      return text + TimeTryAppend(time.minutes, time_m, " ") + TimeTryAppend(time.seconds, time_s);
    }
  }
  return "";
}

Text FormattedNumber::ToString(float value) const {
  std::string text = NumberText(Tools::Round(value, deciminalPlaces) + 0.0f).Str();  // no "-0"
  if (fixedDecimalCount && deciminalPlaces > 0) {
    size_t point = text.find('.');
    if (point == std::string::npos) point = text.size(), text += '.';
    // Pads with zeros after the point: with two places "1.5" becomes "1.50" and "2" becomes
    // "2.00".
    text.resize(point + 1 + size_t(deciminalPlaces), '0');
  }
  return WithSigns(text);
}

Text FormattedNumber::Grouped(float value) const {
  // 39 digits, a minus, a point and 15 places come to 56.
  char digits[64];  // enough for the largest float
  auto end = std::to_chars(digits, std::end(digits), value + 0.0f, std::chars_format::fixed, deciminalPlaces).ptr;
  std::string text(digits, end);
  size_t point = std::min(text.find('.'), text.size());
  // A fraction of zeros alone is dropped, whatever fixedDecimalCount says: "1500.00" becomes
  // "1500", but "1500.50" stays.
  if (text.find_first_not_of(".0", point) == std::string::npos) text.resize(point);
  // Works leftwards from the point: "1234567" becomes "1234,567", then "1,234,567". A minus raises
  // the bound by one, so "-123456" doesn't get a comma right after its sign.
  for (size_t i = point; i > 3 + (text[0] == '-');) text.insert(i -= 3, 1, ',');
  return WithSigns(text);
}

}  // namespace game
