#include "online/data/Title.h"

#include "models/BattlePass.h"
#include "models/DropBucket.h"
#include "models/ShopStorefront.h"
#include "models/TitleSettings.h"
#include "online/data/ServerSettings.h"
#include "online/records/GameModeSettings.h"
#include "online/records/MissionBucket.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(SessionSettings);
REGISTER(ServerSettings);

template <class T, const std::string_view& key>
TitleEntry<T, key>::TitleEntry() : TitleDataContainer<T>(key, Fresh) {}

Title::TSettings::TSettings() = default;
Title::TSettings::~TSettings() = default;

decltype(Title::Settings) Title::Settings;
decltype(Title::BattlePasses) Title::BattlePasses;
decltype(Title::DropSources) Title::DropSources;
decltype(Title::Missions) Title::Missions;
decltype(Title::PriceBook) Title::PriceBook;
decltype(Title::TrophyRoad) Title::TrophyRoad;

template <class Work>
void Title::ForEach(Work work) {
  TSettings& all = *Settings;
  work(all.Ping), work(all.Server), work(all.GameMode), work(all.Scene), work(all.Ads), work(all.Analytics);
  work(all.Leaderboards), work(all.Progress), work(all.Version), work(all.VoiceChat), work(all.Room);
  work(all.Offers), work(all.Other);
  work(*BattlePasses), work(*DropSources), work(*TrophyRoad), work(*Missions), work(*PriceBook);
}

void Title::Update(const Map<Text, Text>& titleData) {
  ForEach([&](auto& entry) {
    Guard("the title data's \"" + entry.Key + "\"", [&] { entry.OnTitleDataUpdated(titleData); });
  });
  *IsFetched = true;
}

void Title::Destroy() {
  *IsFetched = false;
  ForEach([](auto& entry) { entry.Destroy(); });
}

}  // namespace game
