/*
 * Works out bounds from the title data: the range of what one match can give, and the most of each
 * item for a mission's tracker. RangeOf and RewardsOfMissions run while the fields of Rules are
 * initialised, which goes by the order of declaration, so titleData and progress must stay above
 * the fields that call them.
 */
#include "backend/local/Rules.h"

namespace game::tessel {
namespace {

float LargestFactor(const ProgressSettings& progress) {
  // Starts at 1, so where all bands shrink a reward, the plain amount still lies within the range.
  float largest = 1;
  for (const TrophyBasedRewardMultiplier& band : progress.trophyMultipliers)
    for (const FloatRange& range : {band.winnerMultiplier, band.loserMultiplier, band.drawMultiplier})
      largest = std::max({largest, range.from, range.to});
  return largest;
}

// What is no list counts as an empty one, so callers can loop without a check.
Value::Array ItemsOf(const Value& list) { return list.AsArray() ? *list.AsArray() : Value::Array(); }

// The modes' settings are the match's record, which lies above the backend. So do those of the missions.
int AmountOf(const Value& rewards, MatchReward type) {
  int amount = 0;
  for (const Value& reward : ItemsOf(rewards))
    if (reward["type"].ToInt() == int(type)) amount += int(reward["amount"].ToInt());
  return amount;
}

}  // namespace

bool Rules::IsItem(const Text& id) const {
  return GD::IDs::CURRENCY_IDS.Contains(id) ||
         catalog.Find([&](const Shared<CatalogItem>& item) { return item->id == id; });
}

MinMaxInt Rules::RangeOf(MatchReward type) const {
  float factor = type == MatchReward::Trophies ? LargestFactor(progress) : 1;
  auto scaled = [&](const Value& rewards) {
    float amount = float(AmountOf(rewards, type)) * factor;
    // Rounded away from zero, so that the range isn't too narrow: with a factor of 1.5, 7 becomes
    // 11 and -7 becomes -11.
    return int(amount < 0 ? std::floor(amount) : std::ceil(amount));
  };
  MinMaxInt range;
  for (const Value& mode : Title<List<Value>>(GD::TitleDataKey::MODE_SETTINGS))
    for (const char* kind : {"rewards", "friendlyRewards"})
      for (const char* grade : {"winnerReward", "drawReward", "loserReward"}) {
        int plain = scaled(mode[kind][grade]), best = plain + scaled(mode[kind]["mvpBonus"]);
        range = {std::min({range.min, plain, best}), std::max({range.max, plain, best})};
      }
  return range;
}

Map<Text, Map<Text, int>> Rules::RewardsOfMissions() const {
  Map<Text, Map<Text, int>> most;
  for (const auto& [name, bucket] : Title<Map<Text, Value>>(GD::TitleDataKey::MISSIONS))
    for (const char* kind : {"generators", "impossibleGenerators"})
      for (const Value& mission : ItemsOf(bucket[kind]))
        for (const Value& reward : ItemsOf(mission["rewards"])) {
          int& known = most.GetOrAdd(mission["tracker"].ToText()).GetOrAdd(reward["id"].ToText());
          // Missions with the same tracker and item leave the larger amount: 20 and 50 give 50,
          // not 70.
          known = std::max(known, int(reward["amount"].ToInt()));
        }
  return most;
}

void Rules::AddPingsTo(const Text& endpoint) {
  titleData.Set(GD::TitleDataKey::PING_SETTINGS,
                ToJson(List<PingSetting>{{.region = "local", .endpoints = {endpoint}}}));
}

}  // namespace game::tessel
