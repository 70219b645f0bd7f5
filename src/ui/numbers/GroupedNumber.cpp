/*
 * Writes a number rounded to a whole one, its digits in groups.
 */
#include "ui/numbers/GroupedNumber.h"

#include "ui/numbers/FormattedNumber.h"

namespace game {

Text GroupedNumber(float value) {
  FormattedNumber number;
  number.format = FormatType::NNN_NNN_NNN;
  return number.PeekResult(value);
}

}  // namespace game
