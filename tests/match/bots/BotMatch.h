#pragma once

#include "match/RoofMatch.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_BrawlBehaviour.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"

namespace game {

// Six bots on the roof, and what each of them does.
struct BotMatch : RoofMatch {
  struct Deeds {
    float walked = 0;
    int hits = 0, knockOuts = 0, kills = 0;         // dealt
    int knockedOut = 0, revived = 0, died = 0;      // suffered
    double carried = 0, stuck = 0, longestStuck = 0;  // seconds
    Vector3 place;
  };

  float duration = 120;
  Peer* host = nullptr;
  std::map<PlayerData*, Deeds> deeds;

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = 6;
    rules.MaxDuration = duration;
  }

  void Begin(uint64_t seed) {
    host = &Host("");
    host->In([&] {
      Random::Restart(seed);
      GameplayManager::Inst()->StartDefaultMode();
      ModeManagerBase::Inst()->FillEmptyPlayerSlotsWithAI();
      ModeEventsBase::OnPlayerTookDamage->Add([this](PlayerData* by, PlayerData*, uint16_t, DamageType, DamageFlags) {
        if (by) ++deeds[by].hits;
      });
      ModeEventsBase::OnPlayerKnockedOut->Add([this](PlayerData* by, PlayerData* whom, DamageType, DamageFlags) {
        if (by) ++deeds[by].knockOuts;
        ++deeds[whom].knockedOut;
      });
      ModeEventsBase::OnPlayerKilled->Add([this](PlayerData* by, PlayerData* whom, DamageType, DamageFlags) {
        if (by) ++deeds[by].kills;
        ++deeds[whom].died;
      });
      ModeEventsBase::OnHealthStateChange->Add([this](NetworkCharacter* hero, HealthState state) {
        Deeds& own = deeds[hero->Data().Get()];
        if (state == HealthState::Healthy && own.revived + own.died < own.knockedOut) ++own.revived;
      });
    });
  }

  void Watch(double seconds) {
    for (int i = 0; i < seconds / kStep; ++i) {
      Frame();
      host->In([&] {
        for (AI_Controller& bot : *AI_Controller::Spawned)
          if (bot.hero) Look(bot);
      });
    }
  }

  void Look(AI_Controller& bot) {
    Deeds& own = deeds[bot.player.Get()];
    Vector3 place = bot.hero->Body->Breast.Position();
    ASSERT_TRUE(std::isfinite(LengthSquared(place)));
    ASSERT_TRUE(std::isfinite(bot.hero->Input->Horizontal + bot.hero->Input->Vertical));
    if (float way = Length(place - own.place); way < 1) own.walked += way;
    own.place = place;
    bool carries = bot.Attack->State() == AI_Attack::AttackState::Kill && bot.Relocate->HoldsTarget();
    if (carries) own.carried += kStep;
    bool isHealthy = bot.hero->Character()->HealthState() == HealthState::Healthy;
    own.stuck = isHealthy && bot.Movement->StuckTimeElapsed() > 0 && !carries ? bot.Movement->StuckTimeElapsed() : 0;
    own.longestStuck = std::max(own.longestStuck, own.stuck);
  }
};

}  // namespace game
