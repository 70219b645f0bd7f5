/*
 * Keeps a pool of afterimages for one hero, built when its team is first known and tinted anew on
 * each team change. Play takes a copy from Idle, poses the shared dummy, bakes it into that copy
 * and starts its fade. A copy that has faded returns to Idle through its completion event.
 */
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"

#include "match/hero/Hero.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/afterimages/HeroBonesSnapshot.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"

namespace game {

REGISTER(HeroSnapshotPlayer);

void HeroSnapshotPlayer::OnCreate() {
  if (EndsOnHeadless(this)) return;
  m_hero = GetInParents<Hero>();
  GetInParents<NetworkPlayerEventTrigger>()->TeamChangeListeners.Add(this);
}

void HeroSnapshotPlayer::Init() {
  if (Inited()) return;
  dummy = MakeCopy(0);
  for (int i = 1; i <= maxSnapshots; ++i) Idle.push_back(MakeCopy(i));
  Playing.reserve(Idle.size());
}

// Index 0 becomes the skinned dummy and the indices above it plain mesh afterimages, as index > 0
// is what Init receives.
HeroBonesSnapshot* HeroSnapshotPlayer::MakeCopy(int index) {
  HeroBonesSnapshot* copy = CloneInactive(snapshotTemplate, GetTransform());
  copy->GetObject()->SetName(Format("snapshot_{0}", index));
  copy->OnCompleted.Add(this, &HeroSnapshotPlayer::OnSnapshotCompleted);
  copy->Init(*m_hero, index > 0);
  return copy;
}

Color HeroSnapshotPlayer::GetSnapshotColor() const {
  return LocalTeamColorManager::IsBlue(m_hero->Character()->TeamID()) ? bluePlayer : redPlayer;
}

void HeroSnapshotPlayer::OnTeamChanged(uint8_t) {
  // Init does nothing after the first time. Each Stop below moves its copy to Idle by way of
  // OnSnapshotCompleted, which is what ends the loop and lets the tint reach all copies.
  Init();
  while (!Playing.empty()) Playing.front()->Stop();
  for (const Ref<HeroBonesSnapshot>& copy : Idle) copy->Tint(*snapshotTemplate, GetSnapshotColor());
}

Ref<HeroBonesSnapshot> HeroSnapshotPlayer::Play(bool force) {
  return Play(CachedSnapshot::CopyFrom(*m_hero->Syncher()), force);
}

Ref<HeroBonesSnapshot> HeroSnapshotPlayer::Play(const CachedSnapshot& pose, bool force) {
  if (disabled && !force) return {};
  if (!Inited()) {
    Log::Error("Snapshot player is not inited yet");
    return {};
  }
  // When none is idle, the afterimage that has played longest is reused: with five playing, a
  // sixth takes the front of Playing. It is erased before it is pushed, so it stands in the list
  // once.
  auto& source = Idle.empty() ? Playing : Idle;
  Ref<HeroBonesSnapshot> copy = source.front();
  source.erase(source.begin());
  Playing.push_back(copy);
  // The one dummy serves all copies, so it must be posed right before the bake.
  dummy->Apply(pose);
  copy->Apply(*dummy);
  copy->Restart();
  if (m_hero->Character()->IsControlledLocally()) snapshotSfx.PlayRandom(m_hero->BreastPosition());
  return copy;
}

void HeroSnapshotPlayer::OnSnapshotCompleted(HeroBonesSnapshot* copy) {
  // Only a copy found in Playing goes back, so one that completes twice isn't listed as idle
  // twice.
  if (std::erase(Playing, Ref(copy)) > 0) Idle.push_back(copy);
}

}  // namespace game
