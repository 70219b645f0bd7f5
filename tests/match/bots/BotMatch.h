/*
 * Runs a match of six bots and keeps a record of each, for tests that judge how bots play. Begin
 * starts the host, fills the empty places with bots and hooks up the listeners; Play then advances
 * the match step by step. Hits, knock-outs and deaths come from the events, while distance,
 * carrying and being stuck are measured by Watch after each step. Both write to deeds, which the
 * tests read at the end. The mode, arena and duration must be set before Begin.
 */
#pragma once

#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/bots/brawl/AI_BrawlBehaviour.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "support/match/RoofMatch.h"

namespace game {

// Six bots in an arena, and what each of them does.
struct BotMatch : RoofMatch {
  struct Deeds {
    uint8_t team = 0;
    float score = 0, walked = 0;
    int hits = 0, knockOuts = 0, kills = 0;     // dealt
    int knockedOut = 0, revived = 0, died = 0;  // suffered
    double carried = 0, stuck = 0;              // seconds; the longest time that it was stuck
    // Set by a knock-out and cleared by death or recovery, so that a recovery can be told from
    // other changes to Healthy.
    bool isDown = false;
    double lastDown = 0;  // game time
    Vector3 place;
  };

  Text mode = "brawl";
  double duration = 120;
  Peer* host = nullptr;
  std::map<Text, Deeds> deeds;  // by player
  Deeds ofClones;               // who are none

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = 6;
    rules.MaxDuration = duration;
  }

  // A side without a difficulty is left to the directors, as in a player's match.
  void Begin(uint64_t seed, std::optional<Difficulty> blue = Difficulty::Medium,
             std::optional<Difficulty> red = Difficulty::Medium) {
    host = &Host("");
    host->In([&] {
      // Restarted before the match and its bots are made, so that their random choices follow from
      // the seed.
      Random::Restart(seed);
      SceneData::Inst()->selectedGameMode = mode;
      GameplayManager::Inst()->StartDefaultMode();
      ModeManagerBase::Inst()->FillEmptyPlayerSlotsWithAI();
      for (AI_Controller& bot : *AI_Controller::Spawned)
        if (auto fixed = bot.player->TeamID() == Team::BLUE ? blue : red) bot.SetFixedDifficulty(*fixed);
      Listen();
    });
  }

  void Listen() {
    // Returns a reference to the record to count in, creating it at first use. The listeners copy
    // this lambda and with it the pointer to the match, so the match has to outlive the events.
    auto of = [this](const Ref<PlayerData>& player) -> Deeds& {
      return player->IsIgnored() ? ofClones : deeds[player->PlayerID()];
    };
    ModeEventsBase::OnPlayerTookDamage->Add([=](const Hit& hit) {
      // Damage may have no attacker, for example when the arena itself does it; then only the
      // victim's side is counted.
      if (hit.attacker) ++of(hit.attacker).hits;
    });
    ModeEventsBase::OnPlayerKnockedOut->Add([=](const Hit& hit) {
      if (hit.attacker) ++of(hit.attacker).knockOuts;
      ++of(hit.victim).knockedOut;
      of(hit.victim).isDown = true;
    });
    ModeEventsBase::OnPlayerKilled->Add([=](const Hit& hit) {
      if (hit.attacker) ++of(hit.attacker).kills;
      ++of(hit.victim).died;
      of(hit.victim).isDown = false;
    });
    ModeEventsBase::OnHealthStateChange->Add([=](NetworkCharacter* hero, HealthState state) {
      // The exchange clears the flag while reading it, so one knock-out gives at most one revival.
      // Who becomes healthy without having been down, as at the start or after a death, isn't
      // counted.
      if (state == HealthState::Healthy && std::exchange(of(hero->Data().Get()).isDown, false))
        ++of(hero->Data().Get()).revived;
    });
  }

  bool IsActive() {
    return host->In([] { return ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
  }
  void Play(double seconds) {
    // Stops early when the match is over, so callers can pass more time than the match lasts.
    for (double left = seconds; left > 0 && IsActive(); left -= kStep) {
      Frame();
      host->In([&] {
        for (AI_Controller& bot : *AI_Controller::Spawned) Watch(bot);
      });
    }
  }

  void Watch(AI_Controller& bot) {
    if (bot.player->IsIgnored()) return;
    Deeds& own = deeds[bot.player->PlayerID()];
    own.team = bot.player->TeamID();
    own.score = bot.player->Score();
    // Without a hero there is nothing to measure; the last place is kept until there is one again.
    if (!bot.hero) return;
    Vector3 place = bot.hero->Body->Breast.Position();
    // One check for three values: a sum with an infinite or undefined part isn't finite either.
    ASSERT_TRUE(std::isfinite(Length(place) + bot.hero->Input->Horizontal + bot.hero->Input->Vertical));
    // A metre or more in a single step isn't walking but a jump to another place, such as a new
    // start, and is left out.
    if (float way = Length(place - own.place); way < 1) own.walked += way;
    own.place = place;
    if (bot.Attack->State() == AI_Attack::AttackState::Kill && bot.Relocate->HoldsTarget()) own.carried += kStep;
    if (!bot.IsHealthy()) own.lastDown = Clock::Now();
    // Whom a power holds is not stuck, nor who was given a goal while he lay knocked out.
    double free = Clock::Now() - std::max(bot.hero->Movement->disableUntil, own.lastDown);
    own.stuck = std::max(own.stuck, std::min(bot.Movement->StuckTimeElapsed(), free));
  }

  double Sum(auto member) const {
    double sum = 0;
    for (const auto& [id, own] : deeds) sum += own.*member;
    return sum;
  }
  float Score(uint8_t team) const {
    float sum = 0;
    for (const auto& [id, own] : deeds) sum += own.team == team ? own.score : 0;
    return sum;
  }
};

}  // namespace game
