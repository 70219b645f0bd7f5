/*
 * Keeps the round-trip times of a region, averages them and stores them as JSON in the
 * preferences, under a key for each region. PingRegionManager loads them again and decides by age
 * and average whether they still serve.
 */
#include "online/ping/PingResult.h"

#include <numeric>

#include "engine/base/Json.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "foundation/time/Time.h"
#include "models/TitleSettings.h"

namespace game {

REGISTER(PingResult);

namespace {

Text KeyOf(const Text& region) { return "ping_" + region; }

}  // namespace

void PingResult::Reset() {
  Times.Clear();
  Timestamp = 0;
}

// Division drops the fraction toward zero: 119,999 ms make 1 minute, and a timestamp less than a
// minute ahead gives 0, not a negative age.
int64_t PingResult::MinutesElapsedSince() const { return (Time::UtcNow() - Timestamp) / 60'000; }

int PingResult::TimesAverage() const {
  // Without any times the region counts as 1000 ms. The sum is 64 bits wide, and the mean is cut:
  // 40 and 45 give 42.
  return Times.IsEmpty() ? kUnreachable : int(std::accumulate(Times.begin(), Times.end(), int64_t()) / Times.Count());
}

void PingResult::Save() const { SecurePlayerPrefs::SetString(KeyOf(Region), ToJson(*this)); }

Shared<PingResult> PingResult::Load(const PingSetting& setting) {
  Text json = SecurePlayerPrefs::GetString(KeyOf(setting.region));
  return json.IsEmpty() ? nullptr : FromJson<Shared<PingResult>>(json);
}

Shared<PingResult> PingResult::TryLoad(const PingSetting& setting) {
  Shared<PingResult> result;
  // If Load throws, result stays absent, just as when nothing was stored.
  Guard("the preference " + KeyOf(setting.region), [&] { result = Load(setting); });
  return result;
}

}  // namespace game
