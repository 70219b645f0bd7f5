#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/DamageInfo.h"
#include "online/records/MatchTypes.h"

namespace game {

class ChickenArenaBase;
class ChickenObject;
class CrownObject;
class PlayerData;
class SpriteContainer;
class UINotification;
enum class FootballEventType : uint8_t;

// Who knocked out whom, took the crown, brought a chicken home: a short stack that forgets its oldest entry.
class GameplayNotificationsUI : public Component {
  DESCRIBED(GameplayNotificationsUI, Component)

 public:
  FIELD(sprites, Ref<SpriteContainer>);             // heroes and actions by id
  FIELD(basicNotes, List<Ref<UINotification>>);     // of one player
  FIELD(detailedNotes, List<Ref<UINotification>>);  // of two
  FIELD(maxLimitAtAtime, int) = 3;
  FIELD(friendlyTeams, List<uint8_t>) = List<uint8_t>::Empty();  // whose deeds are told
  FIELD(enemyTeams, List<uint8_t>) = List<uint8_t>::Empty();     // whose mishaps are told

  void OnCreate() override;

 private:
  static bool Shows(GameplayNotification kind);
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void OnCrownOwnerChanged(Ref<PlayerData> newOwner, Ref<PlayerData> oldOwner, CrownObject* crown);
  void OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken, Ref<ChickenArenaBase> chickenBase);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);

  void ShowDefeat(Ref<PlayerData> aggressor, Ref<PlayerData> victim, std::string_view icon);
  void ShowDeed(const Ref<PlayerData>& player, std::string_view icon);
  void ShowBasic(const PlayerData& player, std::string_view icon);
  UINotification& NextOf(const List<Ref<UINotification>>& notes);
};

}  // namespace game
