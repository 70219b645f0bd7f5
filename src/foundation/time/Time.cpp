/*
 * Turns a UTC date and time into milliseconds since 1970. Hours, minutes and seconds are simply
 * added, so hour 24 is the next day's midnight; 1970-01-02 00:00:01 gives 86401000.
 */
#include "foundation/time/Time.h"

#include <chrono>

namespace game {

int64_t Time::ToUtc(int year, int month, int day, int hour, int minute, int second) {
  using namespace std::chrono;
  sys_days date = std::chrono::year(year) / month / day;
  return milliseconds(date.time_since_epoch() + hours(hour) + minutes(minute) + seconds(second)).count();
}

}  // namespace game
