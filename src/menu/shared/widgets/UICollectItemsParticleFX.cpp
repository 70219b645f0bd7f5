/*
 * Times a number of pieces on their way to a target, apart from the particles drawn for them. Play
 * fills Scheduled and registers a repeating task; TaskInvoke moves a piece to Playing at its start
 * and to Finished at its end, calling a hook each time. When none is under way, OnFinished leads
 * to End, which clears the count and the task. The slider variant uses the same hooks to let bars
 * lag behind.
 */
#include "menu/shared/widgets/UICollectItemsParticleFX.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "foundation/time/TaskMaster.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(UICollectItemsParticleFX);
REGISTER(UICollectIntoSlidersFX);

namespace {

constexpr float kSpread = 0.4f;  // s, from the first piece to the last

}  // namespace

void UICollectItemsParticleFX::OnFirstFrame() {
  if (Ref<UIElement> screen = GetInParents<UIElement>()) screen->onHideKadraEvents.Add(this, [this] { Stop(); });
}

void UICollectItemsParticleFX::Play(int keyCount, Vector2 worldPosition) {
  if (keyCount < 1) return;
  // Moved first, as Throw aims at the place of attractParticle.
  for (const Ref<ParticleSystem>& system : {attractParticle, finishParticle})
    if (system && overrideEndPosition) system->GetTransform()->SetPosition(overrideEndPosition->Position());
  Vector3 from(worldPosition.x, worldPosition.y, attractParticle->GetTransform()->Position().z);
  float lifetime = distanceBasedLifetime ? Length(Vector2(GetTransform()->ToLocal(from))) / distancePerSecond
                                         : attractParticle->Settings().startLifetime.max;
  // With 4 pieces and a lifetime of 1 s the step is 0.1 and the flight 0.7, so the last piece
  // starts at 0.3 and lands at 1.
  float step = kSpread / float(keyCount), flight = lifetime - (kSpread - step);
  for (int i = 0; i < keyCount; ++i) {
    double start = Clock::Now() + step * float(i);
    Scheduled.Add({start, start + flight, i <= maxParticleEmitCount, Throw(from, flight)});
  }
  ShowCount(from);
  OnPlay();
}

// From around that point, in an arc that ends at the system just as the piece is counted.
Particle UICollectItemsParticleFX::Throw(Vector3 from, float seconds) const {
  constexpr float kShortest = 0.1f;
  seconds = std::max(seconds, kShortest);
  const Transform& goal = *attractParticle->GetTransform();
  const ParticleSettings& settings = attractParticle->Settings();
  Vector3 start = goal.ToLocal(from) + Vector3(Random::InCircle() * settings.radius);
  // The second term cancels the fall: from y -3 in 1 s under gravity 2, the speed is 3 + 1, and -3
  // + 4 - 1 = 0.
  Vector3 velocity = -start / seconds + Vector3(0, settings.gravity * seconds / 2, 0);
  return {.position = goal.ToWorld(start), .velocity = velocity, .lifetime = seconds};
}

void UICollectItemsParticleFX::ShowCount(Vector3 from) {
  if (!countText) return;
  const Transform& own = *GetTransform();
  countText->GetTransform()->SetPosition(own.ToWorld(own.ToLocal(from) + Vector3(countTextDeltaPosition)));
  countText->GetObject()->SetActive(true);
  // Finished counts too, so a second Play adds up: 2 landed, 3 flying and 3 new show 8.
  countText->SetTextValue(LocalizationOrder::FixOrder(Format(countTextFormat, UnderWay() + Finished.Count())));
}

void UICollectItemsParticleFX::TaskInvoke() {
  // Backwards, so that RemoveAt shifts no piece still to be looked at.
  for (int i = Scheduled.Count() - 1; i >= 0; --i) {
    if (Clock::Now() <= Scheduled[i].startTime) continue;
    if (Scheduled[i].emit) attractParticle->Emit(Scheduled[i].emitParams);
    Playing.Add(Scheduled[i]);
    Scheduled.RemoveAt(i);
    OnParticleSpawn();
  }
  for (int i = Playing.Count() - 1; i >= 0; --i) {
    if (Clock::Now() <= Playing[i].endTime) continue;
    Finished.Add(Playing[i]);
    Playing.RemoveAt(i);
    // The piece has left Playing by now, so UnderWay in the hook no longer holds it.
    OnParticleFinished();
  }
  if (UnderWay() == 0) OnFinished();
}

void UICollectItemsParticleFX::Stop() {
  Scheduled.Clear();
  Playing.Clear();
  for (const Ref<ParticleSystem>& system : {attractParticle, finishParticle})
    if (system) system->Stop(true);
  End();
}

void UICollectItemsParticleFX::End() {
  Finished.Clear();
  if (countText) countText->GetObject()->SetActive(false);
  if (taskId != 0) taskId = TaskMaster::Inst()->Listeners.Remove(taskId);
}

void UICollectItemsParticleFX::OnPlay() {
  // A Play during another keeps the running task.
  if (taskId == 0) taskId = TaskMaster::Inst()->Listeners.AddRepeating(this, 0, INT_MAX, 0, true);
}

void UICollectItemsParticleFX::OnFinished() { End(); }

bool UICollectItemsParticleFX::IsDue(double& lastTimestamp) const {
  // The time is stamped just when due: at 0.06, landings 0.03 and 0.07 after a sounded one give
  // silence, then a sound.
  if (Clock::Now() - lastTimestamp <= FXInterval()) return false;
  lastTimestamp = Clock::Now();
  return true;
}

void UICollectItemsParticleFX::OnParticleSpawn() {
  if (IsDue(lastSpawnFXTimestamp)) spawnParticleSfx.Play();
}

void UICollectItemsParticleFX::OnParticleFinished() {
  if (!IsDue(lastFinishFXTimestamp)) return;
  finishParticleSfx.Play();
  if (finishParticle) finishParticle->Emit(Random::Int(2, 4));
}

// ---- Into bars

void UICollectIntoSlidersFX::Stop() {
  UICollectItemsParticleFX::Stop();
  UpdateSliders(0);
}

void UICollectIntoSlidersFX::OnPlay() {
  UICollectItemsParticleFX::OnPlay();
  UpdateSliders(-UnderWay());
  // A first bar that is full from the start, or missing, makes no sound in this round.
  readyToClaimSfxTriggered = FirstFill() > kFull;
}

void UICollectIntoSlidersFX::OnFinished() {
  UICollectItemsParticleFX::OnFinished();
  UpdateSliders(0);
}

void UICollectIntoSlidersFX::OnParticleFinished() {
  UICollectItemsParticleFX::OnParticleFinished();
  UpdateSliders(-UnderWay());
  if (FirstFill() > kFull && !std::exchange(readyToClaimSfxTriggered, true)) readyToClaimSfx.Play();
}

}  // namespace game
