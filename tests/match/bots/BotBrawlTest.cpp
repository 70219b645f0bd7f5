#include "BotMatch.h"

namespace game {
namespace {

struct BotBrawlTest : BotMatch {};

TEST_F(BotBrawlTest, DISABLED_Look) {
  Begin(getenv("SEED") ? atoi(getenv("SEED")) : 1);
  for (int i = 0; i < 13; ++i) {
    Watch(10);
    host->In([&] {
      printf("--- %d status %d\n", i * 10 + 10, int(ModeManagerBase::Inst()->MatchStatus()));
      for (auto& [record, own] : deeds)
        printf("%-14s team %d walked %5.1f hits %3d ko %d kill %d | kod %d rev %d died %d carried %.1f stuck %.1f\n",
               record->PlayerName().Str().c_str(), record->TeamID(), own.walked, own.hits, own.knockOuts, own.kills,
               own.knockedOut, own.revived, own.died, own.carried, own.longestStuck);
    });
  }
}

}  // namespace
}  // namespace game
