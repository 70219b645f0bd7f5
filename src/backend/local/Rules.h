#pragma once

#include "engine/base/Json.h"
#include "models/BattlePass.h"
#include "models/ItemProperties.h"
#include "models/ShippedData.h"
#include "models/ShopStorefront.h"
#include "models/TitleSettings.h"

namespace game::tessel {

inline constexpr int64_t kDay = 24 * 3'600'000;  // ms

inline int64_t EndOfDay(int64_t utc) { return (utc / kDay + 1) * kDay; }

// A clock may be set back by so much, and nothing is forgotten: what was claimed or bought just before would come
// again.
inline constexpr int64_t kSetBack = 2 * 3'600'000;  // ms

// Whether what lasts until `end` is over. Nothing lasts longer than until `latest`, unless a clock was ahead.
inline bool IsOver(int64_t now, int64_t end, int64_t latest) { return now >= end || end > latest; }

enum class MatchReward { Coins, Gems, Keys, Trophies };  // as the modes' settings number them

// What the backend hands to all players alike, and goes by itself.
struct Rules {
  List<Shared<CatalogItem>> catalog = ShippedData::Catalog();
  Map<Text, Text> titleData = ShippedData::TitleData();

  AdSettings ads = Title<AdSettings>(GD::TitleDataKey::SETTINGS_ADS);
  ProgressSettings progress = Title<ProgressSettings>(GD::TitleDataKey::SETTINGS_PROGRESS);
  OfferSettings offers = Title<OfferSettings>(GD::TitleDataKey::SETTINGS_OFFERS);
  OtherSettings other = Title<OtherSettings>(GD::TitleDataKey::SETTINGS_OTHER);
  LeaderboardSettings leaderboards = Title<LeaderboardSettings>(GD::TitleDataKey::SETTINGS_LEADERBOARDS);
  TrophyRoad trophyRoad = Title<TrophyRoad>(GD::TitleDataKey::TROPHY_ROAD);
  PriceBook prices = Title<PriceBook>(GD::TitleDataKey::PRICE_BOOK);
  List<BattlePass> seasons = Title<List<BattlePass>>(GD::TitleDataKey::BATTLE_PASS_SEASONS);
  Map<Text, List<DropItem>> dropSources = Title<Map<Text, List<DropItem>>>(GD::TitleDataKey::DROP_BUCKET_SOURCES);

  // What one match of any mode can give.
  MinMaxInt matchCoins = RangeOf(MatchReward::Coins), matchGems = RangeOf(MatchReward::Gems),
            matchKeys = RangeOf(MatchReward::Keys), matchTrophies = RangeOf(MatchReward::Trophies);

  // The most of each item that a mission with this tracker gives.
  Map<Text, Map<Text, int>> missionRewards = RewardsOfMissions();

  void AddPingsTo(const Text& endpoint);
  bool IsItem(const Text& id) const;

  // What the catalogue says about an item; nothing for unknown ones.
  template <class TCustomData>
  std::optional<TCustomData> About(const Text& itemId) const {
    auto row = catalog.Find([&](const Shared<CatalogItem>& item) { return item->id == itemId; });
    if (!row) return {};
    return FromJson<TCustomData>((*row)->customData);
  }

  template <class T>
  T Title(std::string_view key) const {
    T value{};
    ShippedData::Read(Text("TitleData/") + key, [&] { value = FromJson<T>(titleData[key]); });
    return value;
  }

 private:
  MinMaxInt RangeOf(MatchReward type) const;
  Map<Text, Map<Text, int>> RewardsOfMissions() const;
};

}  // namespace game::tessel
