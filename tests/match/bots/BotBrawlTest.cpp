#include "BotMatch.h"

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

}  // namespace
}  // namespace game
