/*
 * Samples the hero's pose at intervals just before a camera culls, and looks back through the
 * samples for places the hero has left quickly enough. Such an old pose is played as an
 * afterimage, then marked as used. The position and time of the last one played keep the
 * afterimages apart.
 */
#include "match/presentation/afterimages/HeroVelocitySnapshotEffect.h"

#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"

namespace game {

REGISTER(HeroVelocitySnapshotEffect);

void HeroVelocitySnapshotEffect::OnCreate() {
  if (EndsOnHeadless(this)) return;
  hero = GetInParents<Hero>();
  player = Get<HeroSnapshotPlayer>();
  ModeEventsBase::OnPlayerTookDamage->Add(this, &HeroVelocitySnapshotEffect::OnPlayerTookDamage);
}

void HeroVelocitySnapshotEffect::OnFirstFrame() {
  // Room for the samples of one window: 0.375 / 0.05 = 7.5, rounded up to 8. The floor of 0.02
  // keeps a tiny or zero interval from asking for a huge buffer or dividing by zero.
  cachedSnapshots.SetCapacity(int(std::ceil(maxTimeBetweenShots / std::max(updateInterval, 0.02f))));
  Camera::BeforeCulling->Add(this, &HeroVelocitySnapshotEffect::OnPreCullCamera);
}

void HeroVelocitySnapshotEffect::OnPlayerTookDamage(const Hit& hit) {
  if (IsLocal(hit.attacker) && hero == HeroOf(hit.victim)) damageReceivedFromLocalPlayerTime = Clock::Now();
}

void HeroVelocitySnapshotEffect::OnPreCullCamera(Camera*) {
  // The event can come several times a frame, once for each camera; the time limit keeps the
  // sampling independent of that.
  if (Clock::Now() <= nextUpdateTime) return;
  nextUpdateTime = Clock::Now() + updateInterval;
  if (player && player->Inited() && IsWatched()) Check(Camera::MainOrAny()->GetTransform()->Forward());
}

bool HeroVelocitySnapshotEffect::IsWatched() const {
  constexpr double kAfterHit = 5, kAfterKnockOut = 7;  // seconds
  const NetworkCharacter& character = *hero->Character();
  // The hit time starts at minus infinity, so before the first hit the difference is infinite and
  // this part is false.
  return character.IsControlledLocally() || Clock::Now() - damageReceivedFromLocalPlayerTime <= kAfterHit ||
         (character.HealthState() == HealthState::Unconscious &&
          Clock::Now() - character.HealthStateTimestamp < kAfterKnockOut);
}

void HeroVelocitySnapshotEffect::Check(Vector3 view) {
  cachedSnapshots.PushBack(CachedSnapshot::CopyFrom(*hero->Syncher()));
  double now = Clock::Now();
  bool isOut = hero->Character()->HealthState() == HealthState::Unconscious;
  float window = isOut ? knockedOutMaxTimeBetweenShots : maxTimeBetweenShots;
  // Compared with squared lengths: 1.8 * 1.8 = 3.24 at scale 1. Covering 1.8 within 0.375 seconds
  // takes a speed of about 4.8 a second. The scale multiplies the square, so at scale 2 the
  // distance is about 2.55.
  float threshold = minSnapshotDistance * minSnapshotDistance * hero->Syncher()->Scale();
  // Along the view they would only cover each other.
  Vector3 weights = Vector3::Each([](float part) { return 1 - std::abs(part); }, view);
  // Runs from the sample before the one just added towards older ones. The first that is used or
  // too old ends the search, since those behind it are older still. Playing one doesn't end it,
  // but the next must then lie far enough from it.
  for (int i = cachedSnapshots.Size() - 2; i >= 0; --i) {
    CachedSnapshot& pose = cachedSnapshots[i];
    if (pose.timestamp == 0 || now - pose.timestamp > window) return;
    if (LengthSquared(cachedSnapshots.Back().pelvisPos - pose.pelvisPos) < threshold) continue;
    bool isLastRecent = now - lastSnapshotPlayTime < 3 * maxTimeBetweenShots;
    // With a view along (0, 0, 1) the weights are (1, 1, 0), so distance in depth counts for
    // nothing. This holds only for 3 * 0.375 = 1.125 seconds after the last afterimage; later ones
    // needn't keep away from it.
    if (isLastRecent && LengthSquared((pose.pelvisPos - lastSnapshotPlayPos) * weights) < threshold) continue;
    lastSnapshotPlayPos = pose.pelvisPos;
    lastSnapshotPlayTime = now;
    // Marks the pose as used; a later check stops on reaching it.
    pose.timestamp = 0;
    player->Play(pose, false);
  }
}

}  // namespace game
