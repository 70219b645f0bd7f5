/*
 * Turns a hero's entry into the trigger volume into one event per runner, with a reward by order
 * of arrival. Two records keep that straight: passedPlayers for who has been counted,
 * rewardedPlayers for which rewards are taken.
 */
#include "match/rules/modes/race/RaceCheckpoint.h"

#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceModeEvents.h"

namespace game {

REGISTER(RaceCheckpoint);

Ref<RaceCheckpoint> RaceCheckpoint::FindById(uint8_t id) {
  for (RaceCheckpoint& checkpoint : *Spawned)
    if (checkpoint.checkpointId == id) return &checkpoint;
  return {};
}

void RaceCheckpoint::OnInitialized() {
  rewardedPlayers.Resize(scoreRewards.Count());
  volume2 = Get<Hero_VolumeTrigger>();
  volume2->OnEnter.Add(this, &RaceCheckpoint::OnHeroEntered);
}

void RaceCheckpoint::OnHeroEntered(Hero* hero) {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  Ref<PlayerData> player = hero->Character()->Data();
  // The runner is added last, so crossing before the match is active doesn't use up his one count.
  if (!match || match->MatchStatus() != MatchStatus::Active || !player || !passedPlayers.Add(player->NetId())) return;
  RaceModeEvents::RaisePlayerReachedCheckpoint(player.Get(), this, Reward(*player));
}

int16_t RaceCheckpoint::Reward(PlayerData& player) {
  int slot = rewardedPlayers.IndexOf(0);
  // With rewards 3, 2, 1 the fourth gets 0. A runner without a progress entry takes no slot from
  // the others.
  if (slot < 0 || !PlayerProgress::Get(&player)) return 0;
  rewardedPlayers[slot] = player.NetId();
  return scoreRewards[slot];
}

}  // namespace game
