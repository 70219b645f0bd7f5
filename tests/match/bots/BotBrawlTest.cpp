#include "BotMatch.h"
#include "match/bots/AI_Actions.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"

namespace game {
namespace {

struct BotBrawlTest : BotMatch {};

TEST_F(BotBrawlTest, DISABLED_Carry) {
  Begin(getenv("SEED") ? atoi(getenv("SEED")) : 1);
  std::map<AI_Controller*, int> last;
  for (int i = 0; i < 6000; ++i) {
    Watch(0.02);
    host->In([&] {
      for (AI_Controller& bot : *AI_Controller::Spawned) {
        if (!bot.hero) continue;
        bool kills = bot.Attack->State() == AI_Attack::AttackState::Kill;
        int now = kills ? 1 + int(bot.Relocate->State) * 2 + bot.Relocate->HoldsTarget() : 0;
        if (now == last[&bot] && (i % 25 || !now)) continue;
        last[&bot] = now;
        Vector3 v = bot.Attack->Target ? bot.Attack->Target->Body->Breast.Position() : Vector3();
        Vector3 p = bot.Movement->Position, d = bot.Relocate->Destinition;
        printf("%6.2f %-12s state %d holds %d at %.1f %.1f %.1f victim %.1f %.1f %.1f to %.1f %.1f stuck %.1f\n", i * 0.02,
               bot.player->PlayerName().Str().c_str(), int(bot.Relocate->State), bot.Relocate->HoldsTarget(), p.x, p.y,
               p.z, v.x, v.y, v.z, d.x, d.z, bot.Movement->StuckTimeElapsed());
      }
    });
  }
}

TEST_F(BotBrawlTest, DISABLED_Falls) {
  Begin(getenv("SEED") ? atoi(getenv("SEED")) : 1);
  std::map<Hero*, bool> fell;
  std::map<Hero*, std::deque<std::string>> trace;
  for (int i = 0; i < 6000; ++i) {
    Watch(0.02);
    host->In([&] {
      for (AI_Controller& bot : *AI_Controller::Spawned) {
        if (!bot.hero) continue;
        Hero& h = *bot.hero;
        Vector3 p = bot.hero->Body->AnchorSphere.Position();
        double hurt = Clock::Now() - h.Status->LastHealthDamageTimestamp;
        Vector3 n = bot.Movement->Agent.NextPosition;
        char line[400];
        snprintf(line, 400, "%7.2f %-12s D%d at %.1f %.1f %.1f health %d state %d att %d act %d rel %d hurt %.2f dest %d (%.1f %.1f) next %.1f %.1f mesh %d path %d in %.1f %.1f J%d D%d H%d L%d lifted %d stuck %.1f", i * 0.02,
               bot.player->PlayerName().Str().c_str(), int(bot.Difficulty()), p.x, p.y, p.z, int(h.Character()->HealthState()), int(h.Movement->ragdoll->State()),
               int(bot.Attack->State()), int(bot.Actions->State), int(bot.Relocate->State), hurt,
               bot.Movement->HasDestination, bot.Movement->Destination.x, bot.Movement->Destination.z, n.x, n.z, bot.Movement->Agent.IsOnNavMesh(), int(bot.Movement->Agent.Path.navPath.status),
               h.Input->Horizontal, h.Input->Vertical, h.Input->Jump.State, h.Input->Dive.State, h.Input->Hit.State, h.Input->Lift.State, h.Body->HoldsSomething(), bot.Movement->StuckTimeElapsed());
        auto& lines = trace[&h];
        if (i % 5 == 0) lines.push_back(line);
        if (lines.size() > 8) lines.pop_front();
        bool down = p.y < -0.4f;
        if (down && !fell[&h] && !getenv("STUCK")) {
          printf("--- FALL hurt %.2f\n", hurt);
          for (auto& l : lines) puts(l.c_str());
        }
        if (getenv("STUCK") && bot.Movement->StuckTimeElapsed() > 2 && i % 10 == 0) puts(line);
        fell[&h] = down;
      }
    });
  }
}

TEST_F(BotBrawlTest, DISABLED_Look) {
  Begin(getenv("SEED") ? atoi(getenv("SEED")) : 1);
  host->In([] {
    int i = 0;
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.SetFixedDifficulty(Difficulty(i++ % 3));
  });
  for (int i = 0; i < 13; ++i) {
    Watch(10);
    if (i != 12 && !getenv("ALL")) continue;
    host->In([&] {
      printf("--- %d status %d\n", i * 10 + 10, int(ModeManagerBase::Inst()->MatchStatus()));
      for (AI_Controller& bot : *AI_Controller::Spawned) {
        PlayerData* record = bot.player.Get();
        Deeds& own = deeds[record];
        printf("D%d %-14s team %d score %2.0f walked %5.1f hits %3d ko %d kill %d | kod %d rev %d died %d carried %.1f stuck %.1f\n",
               int(bot.Difficulty()), record->PlayerName().Str().c_str(), record->TeamID(), record->Score(), own.walked,
               own.hits, own.knockOuts, own.kills, own.knockedOut, own.revived, own.died, own.carried, own.longestStuck);
      }
    });
  }
}

TEST_F(BotBrawlTest, DISABLED_Compare) {
  Begin(getenv("SEED") ? atoi(getenv("SEED")) : 1);
  host->In([] {
    int i = 0;
    for (AI_Controller& bot : *AI_Controller::Spawned) bot.SetFixedDifficulty(Difficulty(i++ % 3));
  });
  Watch(128);
  host->In([&] {
    for (AI_Controller& bot : *AI_Controller::Spawned) {
      Deeds& own = deeds[bot.player.Get()];
      printf("D%d %2.0f %f %d %d %d %d %d %d %.1f %.1f\n", int(bot.Difficulty()), bot.player->Score(), own.walked, own.hits,
             own.knockOuts, own.kills, own.knockedOut, own.revived, own.died, own.carried, own.longestStuck);
    }
  });
}

}  // namespace
}  // namespace game
