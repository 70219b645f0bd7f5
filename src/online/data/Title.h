#pragma once

#include "models/GD.h"
#include "online/data/TitleDataContainer.h"

namespace game {

struct AdSettings;
struct AnalyticsSettings;
struct BattlePass;
struct DropItem;
struct GameModeSettings;
struct LeaderboardSettings;
struct MissionBucket;
struct OfferSettings;
struct OtherSettings;
struct PingSetting;
struct PriceBook;
struct ProgressSettings;
struct RoomSettings;
struct SceneSettings;
struct ServerSettings;
struct TrophyRoad;
struct VersionSettings;
struct VoiceChatSettings;

// An entry that is there from the start, as its record's constructor makes it.
template <class T, const std::string_view& key>
struct TitleEntry : TitleDataContainer<T> {
  TitleEntry();
};

// What the backend tells all players alike, by the keys of GD::TitleDataKey.
//   Title::Settings->Ads.Value->adToGemsRate
class Title {
 public:
  struct TSettings {
    TSettings();
    ~TSettings();

    TitleEntry<List<Shared<PingSetting>>, GD::TitleDataKey::PING_SETTINGS> Ping;
    TitleEntry<Shared<ServerSettings>, GD::TitleDataKey::SERVER_SETTINGS> Server;
    TitleEntry<List<Shared<GameModeSettings>>, GD::TitleDataKey::MODE_SETTINGS> GameMode;
    TitleEntry<List<Shared<SceneSettings>>, GD::TitleDataKey::SCENE_SETTINGS> Scene;
    TitleEntry<Shared<AdSettings>, GD::TitleDataKey::SETTINGS_ADS> Ads;
    TitleEntry<Shared<AnalyticsSettings>, GD::TitleDataKey::SETTINGS_ANALYTICS> Analytics;
    TitleEntry<Shared<LeaderboardSettings>, GD::TitleDataKey::SETTINGS_LEADERBOARDS> Leaderboards;
    TitleEntry<Shared<ProgressSettings>, GD::TitleDataKey::SETTINGS_PROGRESS> Progress;
    TitleEntry<Shared<VersionSettings>, GD::TitleDataKey::SETTINGS_VERSION> Version;
    TitleEntry<Shared<VoiceChatSettings>, GD::TitleDataKey::SETTINGS_VOICE_CHAT> VoiceChat;
    TitleEntry<Shared<RoomSettings>, GD::TitleDataKey::SETTINGS_ROOM> Room;
    TitleEntry<Shared<OfferSettings>, GD::TitleDataKey::SETTINGS_OFFERS> Offers;
    TitleEntry<Shared<OtherSettings>, GD::TitleDataKey::SETTINGS_OTHER> Other;
  };
  static PerWorld<TSettings> Settings;
  static PerWorld<TitleEntry<List<Shared<BattlePass>>, GD::TitleDataKey::BATTLE_PASS_SEASONS>> BattlePasses;
  static PerWorld<TitleEntry<Shared<Map<Text, List<DropItem>>>, GD::TitleDataKey::DROP_BUCKET_SOURCES>> DropSources;
  static PerWorld<TitleEntry<Map<Text, Shared<MissionBucket>>, GD::TitleDataKey::MISSIONS>> Missions;
  static PerWorld<TitleEntry<Shared<game::PriceBook>, GD::TitleDataKey::PRICE_BOOK>> PriceBook;
  static PerWorld<TitleEntry<Shared<game::TrophyRoad>, GD::TitleDataKey::TROPHY_ROAD>> TrophyRoad;

  static inline PerWorld<bool> IsFetched;

  static void Update(const Map<Text, Text>& titleData);  // JSON by key; what is missing stays as it was
  static void Destroy();                                 // back to the defaults, without listeners

 private:
  template <class Work>
  static void ForEach(Work work);
};

}  // namespace game
