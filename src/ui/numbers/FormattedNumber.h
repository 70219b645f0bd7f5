#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

class LanguagePreset;

enum class FormatType {
  None = 0,
  signNN = 9,        // +5
  xNN = 10,          // x5
  plusNN = 11,       // +5, also for what isn't positive
  NNPercent = 12,    // 0.05 gives 5%
  NN_100 = 13,       // 5/100
  NNN_NNN_NNN = 17,  // 1,500
  sign_NNN_NNN_NNN = 18,
  TimeShort_MM_SS = 90,        // 1:05. All times are seconds.
  TimeShort_DAYS_HH = 95,      // 1 day 5h
  TimeDD_HH_MM_Singular = 97,  // the largest unit only
  TimeDD_HH_MM = 100,          // 1d 5h 30m
  TimeDD_HH_MM_SS = 101,
};
ENUM_NAMES(FormatType, None, signNN, xNN, plusNN, NNPercent, NN_100, NNN_NNN_NNN, sign_NNN_NNN_NNN, TimeShort_MM_SS,
           TimeShort_DAYS_HH, TimeDD_HH_MM_Singular, TimeDD_HH_MM, TimeDD_HH_MM_SS)

enum class ClampType { None, Clamp, EmptyString };
ENUM_NAMES(ClampType, None, Clamp, EmptyString)

// How a number is written for the player. What was written last is kept, since timers and counters ask each frame.
class FormattedNumber {
  DESCRIBED(FormattedNumber)

 public:
  FIELD(format, FormatType) = FormatType::None;
  FIELD(localizedStringFormat, Text);      // the key of `stringFormat`, or that itself
  FIELD(deciminalPlaces, int) = 0;         // 0 to 15; halves go to the even neighbour
  FIELD(fixedDecimalCount, bool) = false;  // 1.50
  FIELD(minClamp, ClampType) = ClampType::None;
  FIELD(minValue, float) = 0;
  FIELD(maxClamp, ClampType) = ClampType::None;
  FIELD(maxValue, float) = 0;
  FIELD(stringFormat, Text);  // "Level {0}"; empty: the number alone

  const Text& UpdateValue(float value);
  Text PeekResult(float value);      // without keeping it
  Text ToString(float value) const;  // as a plain number

  float Value() const { return m_Value; }  // the last one, rounded
  const Text& Result() const { return m_Result; }

 private:
  Text Write(float value) const;
  Text Grouped(float value) const;

  float m_Value = 0;
  Text m_Result;
  float previousResultValue = std::numeric_limits<float>::lowest();
  Ref<LanguagePreset> m_Language;  // of the result
};

}  // namespace game
