/*
 * Picks a band of values from a table by trophies: the first entry to begin with, later the one
 * that fits the average of the people present.
 */
#include "match/bots/directors/TargetBand.h"

#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"

namespace game::TargetBand {

MinMaxFloat Default(const Table& table) { return table.IsEmpty() ? MinMaxFloat{1, 1} : table[0].value; }

// The table must rise by trophies: with limits of 300, 600 and 900, an average of 500 takes the
// entry of 600. Bots do not count. Without people, or with an average at or past the last limit,
// the band stays as it is and the result is false.
bool FitToPlayers(MinMaxFloat& band, const Table& table) {
  int64_t trophies = 0, people = 0;
  for (PlayerData& record : *PlayerData::Created)
    if (!record.Backend()->IsAI()) trophies += record.Trophies(), ++people;
  if (people == 0) return false;
  auto* fit = table.Find([&](const auto& entry) { return entry.trophies > trophies / people; });
  return fit && !std::exchange(band, fit->value).Approximately(fit->value);
}

}  // namespace game::TargetBand
