/*
 * Turns match events into short entries about players. Each handler asks Shows whether the mode
 * wants that kind; then ShowDefeat, ShowDeed or ShowBasic decides by team who is told of, and
 * NextOf hands out an entry to fill. Entries come from two pools, but the limit on visible ones
 * counts both. The order of siblings is the only record of age, so other code must not reorder
 * them.
 */
#include "match/presentation/hud/notices/GameplayNotificationsUI.h"

#include "match/players/Players.h"
#include "match/presentation/hud/ShownName.h"
#include "match/rules/GameMode.h"
#include "match/rules/SceneData.h"
#include "match/rules/SpriteConst.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "online/records/GameModeSettings.h"
#include "ui/widgets/SpriteContainer.h"
#include "ui/windows/UINotification.h"

namespace game {

REGISTER(GameplayNotificationsUI);

void GameplayNotificationsUI::OnCreate() {
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &GameplayNotificationsUI::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &GameplayNotificationsUI::OnPlayerKilled);
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &GameplayNotificationsUI::OnCrownOwnerChanged);
  ChickenModeEvents::OnChickenEnteredBase->Add(this, &GameplayNotificationsUI::OnChickenEnteredBase);
  FootballModeEvents::OnFootbalEvent->Add(this, &GameplayNotificationsUI::OnFootbalEvent);
}

// False until there is a local player's record and a mode. ShowDefeat relies on this when it reads
// the mode without a check.
bool GameplayNotificationsUI::Shows(GameplayNotification kind) {
  if (!LocalRecord()) return false;  // to who is only coming everything is new
  Ref<GameMode> mode = SceneData::HasInstanceCheck() ? SceneData::Inst()->Mode() : nullptr;
  return mode && IsFlagSet(mode->Settings()->showNotifications, kind);
}

// ---- What happened

void GameplayNotificationsUI::OnPlayerKnockedOut(const Hit& hit) {
  if (hit.type == DamageType::AgeDecay) return;  // a clone bears its owner's name, and he is well
  if (Shows(GameplayNotification::PlayerKnockOut)) ShowDefeat(hit.attacker, hit.victim, SpriteConst::KNOCK_OUT_ICO);
}
void GameplayNotificationsUI::OnPlayerKilled(const Hit& hit) {
  if (hit.type == DamageType::AgeDecay) return;
  if (Shows(GameplayNotification::PlayerKilled)) ShowDefeat(hit.attacker, hit.victim, SpriteConst::DEATH_ICO);
}

void GameplayNotificationsUI::OnCrownOwnerChanged(Ref<PlayerData> newOwner, Ref<PlayerData>, CrownObject*) {
  if (Shows(GameplayNotification::CrownTaken)) ShowDeed(newOwner, SpriteConst::CROWN_ICO);
}

void GameplayNotificationsUI::OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject>,
                                                   Ref<ChickenArenaBase> chickenBase) {
  if (!Shows(GameplayNotification::ChickenDelivered) || !player || !chickenBase) return;
  if (player->IsControlledLocally()) return;
  // A solo base is announced when team 0 is among friendlyTeams, whoever brought the chicken; any
  // other base must be the player's own, and his team a friendly one.
  bool isTold = chickenBase->ownerType == GameplayType::Solo
                    ? friendlyTeams.Contains(0)
                    : chickenBase->IsOwnedBy(player.Get()) && friendlyTeams.Contains(player->TeamID());
  if (isTold) ShowBasic(*player, SpriteConst::CHICKEN_ICO);
}

void GameplayNotificationsUI::OnFootbalEvent(FootballEventType type, Ref<PlayerData> player) {
  if (type == FootballEventType::Goal && Shows(GameplayNotification::FootballScored))
    ShowDeed(player, SpriteConst::FOOTBALL_ICO);
}

// ---- Entries

// His own deeds in a brawl the local player is told by the banner.
void GameplayNotificationsUI::ShowDefeat(Ref<PlayerData> aggressor, Ref<PlayerData> victim, std::string_view icon) {
  if (!victim) return;
  bool isBrawl = SceneData::Inst()->Mode()->Settings()->mode == GameplayMode::Brawl;
  // With no attacker the victim stands alone, and only if his team is in enemyTeams. With one, the
  // attacker's team decides and the victim's isn't asked.
  if (!aggressor) {
    if (enemyTeams.Contains(victim->TeamID())) ShowBasic(*victim, icon);
  } else if (friendlyTeams.Contains(aggressor->TeamID()) && !(isBrawl && aggressor->IsControlledLocally())) {
    // Image 1 is the punch in both cases; only image 3 tells a knock-out from a death.
    NextOf(detailedNotes)
        .SetLabelText(ShownName(*aggressor), 0)
        .SetLabelText(ShownName(*victim), 1)
        .SetImage(sprites->GetSprite(aggressor->HeroId()), 0)
        .SetImage(sprites->GetSprite(SpriteConst::PUNCH_ICO), 1)
        .SetImage(sprites->GetSprite(victim->HeroId()), 2)
        .SetImage(sprites->GetSprite(icon), 3)
        .Show();
  }
}

// A null player is accepted and gives no entry, so handlers can pass on what they got.
void GameplayNotificationsUI::ShowDeed(const Ref<PlayerData>& player, std::string_view icon) {
  if (player && !player->IsControlledLocally() && friendlyTeams.Contains(player->TeamID())) ShowBasic(*player, icon);
}

void GameplayNotificationsUI::ShowBasic(const PlayerData& player, std::string_view icon) {
  NextOf(basicNotes)
      .SetLabelText(ShownName(player), 0)
      .SetImage(sprites->GetSprite(player.HeroId()), 0)
      .SetImage(sprites->GetSprite(icon), 1)
      .Show();
}

// One that is free, else the oldest. An entry's place among its siblings is its age.
UINotification& GameplayNotificationsUI::NextOf(const List<Ref<UINotification>>& notes) {
  auto isOlder = [](const Ref<UINotification>& note, const Ref<UINotification>& other) {
    return !other || note->GetTransform()->SiblingIndex() < other->GetTransform()->SiblingIndex();
  };
  Ref<UINotification> oldestVisible, next;
  int visible = 0;
  // Ages are compared across both pools here, which works only while their entries have the same
  // parent.
  for (const auto* list : {&basicNotes, &detailedNotes})
    for (const Ref<UINotification>& note : *list) {
      if (!note->Element()->IsVisible()) continue;
      ++visible;
      if (isOlder(note, oldestVisible)) oldestVisible = note;
    }
  // With a limit of 3 and three entries visible, the oldest goes and the new one makes three
  // again. The limit must be at least 1: at 0 there may be no oldest one to hide.
  if (visible >= maxLimitAtAtime) oldestVisible->Hide();

  // The first hidden entry is taken; if there is none, next ends up as the oldest of this pool,
  // whatever the other holds. The pool must not be empty.
  for (const Ref<UINotification>& note : notes) {
    if (note->Element()->State() == ElementState::InVisiable) {
      next = note;
      break;
    }
    if (isOlder(note, next)) next = note;
  }
  next->Hide();
  // Last among siblings means youngest. The caller then fills the entry and shows it.
  next->GetTransform()->MoveToLast();
  return *next;
}

}  // namespace game
