#include "engine/world/TimeZone.h"

#include <ctime>

#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"

namespace engine {

int64_t TimeZone::OffsetMsAt(int64_t utcMs) {
  if (WorldSettings::Current->driven) return utcMs < Next->utcMs ? Clock::LocalOffsetMs() : Next->offsetMs;
  const std::time_t seconds = utcMs / 1000;
  std::tm local{};
  tzset();  // else it stays where the program was started, however far the device has travelled
  localtime_r(&seconds, &local);
  return int64_t(local.tm_gmtoff) * 1000;
}

}  // namespace engine
