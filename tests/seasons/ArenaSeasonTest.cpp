// Takes minutes: build/play/seasons_tests --gtest_also_run_disabled_tests --gtest_filter=*ArenaSeason*/Rooftop_crown
#include <deque>

#include "match/arenas/ArenaMatch.h"
#include "match/arenas/Arenas.h"
#include "match/bots/AI_Actions.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/WalkAction.h"

namespace game {
namespace {

// What ended heroes' lives.
struct Deaths {
  // A counted death raises exactly one of these five, so All() is their sum. Knock-outs are
  // counted apart, since a hero may recover from one or suffer several in a life.
  int afterFight = 0, afterTrap = 0;      // by what had knocked them out
  int struck = 0, thrown = 0, alone = 0;  // on their feet
  int knockOuts = 0, byTraps = 0;         // all, and those that nobody dealt by hand

  int OnFeet() const { return struck + thrown + alone; }
  int All() const { return afterFight + afterTrap + OnFeet(); }
};

// What a bot did at one moment.
struct Step {
  double time = 0;
  Vector3 place, speed, stick;
  bool isOnGround = false;
  std::string deed;
};

// The deaths belong to the caller and add up over all matches, while the steps and the knocked-out
// players start empty with each one.
struct Season : ArenaMatch {
  Deaths& deaths;
  std::map<Text, std::deque<Step>> steps;  // the last seconds of each

  explicit Season(Deaths& deaths) : deaths(deaths) {}

  // Call it after Begin, since the handlers are added in the host's world, and before play, or
  // early knock-outs are missed.
  void Count() {
    host->In([&] {
      ModeEventsBase::OnPlayerKnockedOut->Add([&](const Hit& hit) {
        if (hit.victim->IsIgnored()) return;
        const bool isTrap = hit.type == DamageType::KnockOutCollider;
        // A second knock-out overwrites the first, so a death is put down to the latest cause.
        m_IsDownByTrap[hit.victim->PlayerID()] = isTrap;
        ++deaths.knockOuts;
        deaths.byTraps += isTrap;
      });
      ModeEventsBase::OnHealthStateChange->Add([&](NetworkCharacter* hero, HealthState state) {
        // Whoever is healthy again is forgotten here; otherwise a later death on his feet would
        // count as the end of an old knock-out.
        if (state == HealthState::Healthy && hero->HasData()) m_IsDownByTrap.erase(hero->Data()->PlayerID());
      });
      ModeEventsBase::OnPlayerKilled->Add([&](const Hit& hit) {
        if (!hit.victim->IsIgnored()) CountDeath(hit);
      });
    });
  }

  void CountDeath(const Hit& hit) {
    const Text& id = hit.victim->PlayerID();
    // Taking the entry out reads the cause and clears it in one step, so it cannot be applied to
    // his next life.
    if (auto down = m_IsDownByTrap.extract(id)) {
      ++(down.mapped() ? deaths.afterTrap : deaths.afterFight);
      return;
    }
    // A throw is asked about before the attacker: who was dropped 2 s ago and then dies by
    // somebody's blow counts as thrown, not struck. Only a death with neither is his own doing and
    // has its steps printed.
    const LiftedByInfo& lifted = hit.victim->Character()->Hero()->Status->LiftedBy;
    if (lifted.PreviouslyDroppedUpBy && lifted.ElapsedSinceDroped() < 3) {
      ++deaths.thrown;
    } else if (hit.attacker) {
      ++deaths.struck;
    } else {
      ++deaths.alone;
      TellOf(steps[id]);
    }
  }

  // How he came to leave the ground.
  void TellOf(const std::deque<Step>& own) {
    // Ends up one past the last step on the ground, or 0 if there is none. With index 49 as the
    // last of 60, it is 50 and steps 43 to 57 are printed: seven up to the take-off and eight
    // after it.
    size_t last = own.size();
    while (last > 0 && !own[last - 1].isOnGround) --last;
    printf("    lost by himself at %.1f s:\n", own.empty() ? 0 : own.back().time);
    for (size_t i = last > 7 ? last - 7 : 0; i < std::min(own.size(), last + 8); ++i) {
      const Step& step = own[i];
      printf("      %s %5.1f %4.1f %5.1f  speed %4.1f %4.1f  stick %4.1f %4.1f  %s\n", step.isOnGround ? "on" : "  ",
             step.place.x, step.place.y, step.place.z, step.speed.x, step.speed.z, step.stick.x, step.stick.z,
             step.deed.c_str());
    }
  }

  void Remember() {
    for (AI_Controller& bot : *AI_Controller::Spawned) {
      if (bot.player->IsIgnored() || !bot.hero) continue;
      std::deque<Step>& own = steps[bot.player->PlayerID()];
      const InputState& input = *bot.hero->Input;
      own.push_back({Clock::Now(),
                     bot.hero->Body->AnchorSphere.Position(),
                     bot.hero->Body->Pelvis.rigid->Velocity(),
                     {input.Horizontal, 0, input.Vertical},
                     bot.hero->Movement->walking->isOnGround,
                     DeedOf(bot)});
      // One step is taken every fifth frame, so 60 of them cover the last 300 frames of a bot.
      if (own.size() > 60) own.pop_front();
    }
  }

  static std::string DeedOf(AI_Controller& bot) {
    const InputState& input = *bot.hero->Input;
    // The cast gives null for a behaviour of another kind or none at all, and the state's name is
    // then left out. The numbers that follow are plain enum values.
    auto* mind = dynamic_cast<AI_Behaviour*>(bot.Behaviour.get());
    AI_State* state = mind ? mind->State() : nullptr;
    std::string deed = state ? typeid(*state).name() : "";
    deed += " attack " + std::to_string(int(bot.Attack->State())) + " relocate " +
            std::to_string(int(bot.Relocate->State)) + " action " + std::to_string(int(bot.Actions->State));
    const std::pair<const DigitalState*, const char*> buttons[] = {{&input.Jump, " jump"},
                                                                   {&input.Dive, " dive"},
                                                                   {&input.Hit, " hit"},
                                                                   {&input.Lift, " lift"},
                                                                   {&input.Super, " super"}};
    for (auto [button, name] : buttons)
      if (button->State) deed += name;
    return deed;
  }

  void PlayToTheEnd() {
    // The 20 s beyond the match's duration are a limit, so a match that never ends fails the check
    // below instead of running on for ever.
    for (int frame = 0; frame * kStep < duration + 20 && IsActive(); ++frame) {
      PlayWithoutSticking(kStep);
      if (frame % 5 == 0) host->In([&] { Remember(); });
    }
    EXPECT_FALSE(IsActive());
  }

 private:
  std::map<Text, bool> m_IsDownByTrap;  // those who lie knocked out
};

struct ArenaSeasonTest : testing::TestWithParam<std::tuple<std::string, std::string>> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaSeasonTest,
                         testing::Combine(testing::ValuesIn(Arenas("brawl")),
                                          testing::Values("brawl", "crown", "chicken")),
                         [](const auto& season) { return get<0>(season.param) + "_" + get<1>(season.param); });

TEST_P(ArenaSeasonTest, DISABLED_TwentyMatches) {
  using enum Difficulty;
  // Picked by seed % 5, so seed 1 plays Hard against Hard and seed 5 Medium against Medium. Twenty
  // seeds use each pair four times, and the uneven pair occurs with its sides swapped as well.
  constexpr Difficulty kPairs[][2] = {{Medium, Medium}, {Hard, Hard}, {Hard, Medium}, {Easy, Easy}, {Medium, Hard}};
  Deaths deaths;
  for (int seed = 1; seed <= 20; ++seed) {
    SCOPED_TRACE(seed);
    Season game(deaths);
    std::tie(game.arena, game.mode) = GetParam();
    if (game.mode == "brawl")
      game.Begin(seed, kPairs[seed % 5][0], kPairs[seed % 5][1]);
    else  // only hard bots go after a crown's wearer or raid a pen: fixed sides would tell nothing of a real match
      game.Begin(seed, std::nullopt, std::nullopt);
    game.Count();
    game.PlayToTheEnd();
    printf(
        "%2d: %3.0f s, %.0f to %.0f; so far %d knock-outs, %d by traps; %d deaths after a fight, %d after a trap, "
        "on their feet %d struck, %d thrown, %d by themselves\n",
        seed, game.host->In([] { return Clock::Now(); }), game.Score(Team::BLUE), game.Score(Team::RED),
        deaths.knockOuts, deaths.byTraps, deaths.afterFight, deaths.afterTrap, deaths.struck, deaths.thrown,
        deaths.alone);
    fflush(stdout);
  }
  // The other modes and Rooftop only print their numbers. The half is rounded down: of 41 deaths,
  // at most 19 may be on their feet.
  if (auto [arena, mode] = GetParam(); mode == "brawl" && arena != "Rooftop")
    EXPECT_LT(deaths.OnFeet(), deaths.All() / 2) << "fists decide more than holes";
}

}  // namespace
}  // namespace game
