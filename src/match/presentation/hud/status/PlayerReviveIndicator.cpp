/*
 * Shows a marker with a revive bar over an unconscious hero, to himself and to teammates who can
 * revive him. OnCreate and CheckState settle whether it is of use to the local player; if not, it
 * is destroyed or kept from starting. It sleeps until the hero falls, then each frame fades,
 * scales and fills the marker, and it goes back to sleep once the hero is up and the marker has
 * faded.
 */
#include "match/presentation/hud/status/PlayerReviveIndicator.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/rules/ModeManagerBase.h"
#include "models/GD.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(PlayerReviveIndicator);

namespace {

bool CanRevive(const PlayerData& player) {
  return player.ragdollActions.Contains(GD::RagdollActions::ACTION_REVIVE_TEAMMATES);
}

bool CanAnyoneRevive(uint8_t teamId) {
  for (PlayerData& player : *PlayerData::Spawned)
    if (player.TeamID() == teamId && CanRevive(player)) return true;
  return false;
}

}  // namespace

void PlayerReviveIndicator::OnCreate() {
  // Nobody has teammates in a solo match.
  if (!ModeManagerBase::HasInstance() || ModeManagerBase::Inst()->Settings()->gameplayType == GameplayType::Solo)
    return Destroy();
  hero = GetInParents<Hero>();
  SetEnabled(false);  // until the hero is down
}

void PlayerReviveIndicator::Destroy() {
  // The member hides the engine's function of the same name, hence the qualified calls. The marker
  // is an object of its own and goes separately.
  if (unhealthyCanvasGroup) engine::Destroy(Ref(unhealthyCanvasGroup->GetObject()));
  engine::Destroy(Ref<Component>(this));
}

void PlayerReviveIndicator::OnHeroReady() {
  // Records that come or go later can change the answer, so it is worked out again each time, and
  // once right away.
  for (auto* event : {&*PlayerData::OnSpawned, &*PlayerData::OnDestroyed})
    event->Add(this, [this](PlayerData*) { CheckState(); });
  CheckState();
}

void PlayerReviveIndicator::CheckState() {
  Ref<PlayerData> local = LocalRecord(), own = hero->Character()->Data();
  // Team 0 counts as not known yet; a later call decides.
  if (!local || !own || local->TeamID() == 0 || own->TeamID() == 0) return;
  if (own == local)
    isDisabled = !CanAnyoneRevive(local->TeamID());
  else if (own->TeamID() != local->TeamID() || !CanRevive(*local))
    Destroy();
}

void PlayerReviveIndicator::OnHealthStateChanded(HealthState state) {
  if (state != HealthState::Unconscious) return;
  CheckState();  // teams and abilities may have come after their records
  if (isDisabled) return;
  SetEnabled(true);
  isThereAnEnamyNearby = true;  // the fall itself is seen without it
  // For the first two seconds the flag stays true, which keeps the marker hidden; after that it is
  // looked up four times a second.
  nextCheckTime = Clock::Now() + 2;
}

void PlayerReviveIndicator::OnEachFrame() {
  if (Clock::Now() > nextCheckTime) {
    nextCheckTime = Clock::Now() + 0.25;
    isThereAnEnamyNearby = IsOpponentNear();
  }
  const NetworkCharacter& character = *hero->Character();
  bool isOut = character.HealthState() == HealthState::Unconscious;
  float share = Clock::Share(0.35f), &alpha = unhealthyCanvasGroup->alpha;
  // Each frame covers a share of the way that is left, so the alpha nears its goal ever more
  // slowly.
  alpha = Lerp(alpha, isOut && !isThereAnEnamyNearby ? 1.0f : 0.0f, share);
  Transform& marker = *unhealthyCanvasGroup->GetTransform();
  marker.SetLocalScale(Lerp(marker.LocalScale(), character.IsBeingRevived() ? onBeingRevivedScale : Vector3(1), share));
  // Hitpoints of zero would be divided by, so the bar is empty then.
  reviveSlider->fillAmount = character.Hitpoints() > 0 ? Clamp01(character.Health() / character.Hitpoints()) : 0;
  if (character.IsBeingRevived() && Clock::Now() > nextRevivePopSfxTime) Pop();
  // The fade only creeps towards zero, so a small rest counts as gone. Stopping earlier would
  // leave the marker half visible.
  if (!isOut && alpha < 0.005f) SetEnabled(false);
}

void PlayerReviveIndicator::Pop() {
  // Limits the sound to about six a second while the revival lasts.
  nextRevivePopSfxTime = Clock::Now() + 0.16;
  Ref<Hero> helper = FindNearest();
  // Heard only by the one who is being revived and by the teammate nearest to him, who is taken
  // for the helper.
  if (hero->Character()->IsControlledLocally() || (helper && helper->Character()->IsControlledLocally()))
    revivePopSfx.Play(hero->BreastPosition());
}

bool PlayerReviveIndicator::IsOpponentNear() const {
  for (Hero& other : *Hero::Spawned) {
    const NetworkCharacter& character = *other.Character();
    if (character.TeamID() != hero->Character()->TeamID() && character.HealthState() == HealthState::Healthy &&
        LengthSquared(other.LiveBreastPosition() - hero->LiveBreastPosition()) < 1.5f * 1.5f)
      return true;
  }
  return false;
}

Ref<Hero> PlayerReviveIndicator::FindNearest() const {
  return Nearest(*Hero::Spawned, hero->BreastPosition(), [this](Hero& other) -> std::optional<Vector3> {
    // The hero himself would be the nearest of all, so he is left out along with other teams.
    if (hero == &other || other.Character()->TeamID() != hero->Character()->TeamID()) return {};
    return other.BreastPosition();
  });
}

}  // namespace game
