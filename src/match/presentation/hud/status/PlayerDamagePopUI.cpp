/*
 * Shows damage numbers over one hero, for hits that the local player deals or takes. SetUp waits
 * for the hero, fills two pools with cloned labels and then listens for damage. A hit picks a pool
 * by its strength, the pool picks a label, and the label's tweens run and switch it off again.
 * Nothing is created per hit, so a burst reuses labels that are still showing.
 */
#include "match/presentation/hud/status/PlayerDamagePopUI.h"

#include "engine/base/Format.h"
#include "engine/canvas/Label.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/hero/Hero.h"
#include "match/hero/NetworkPlayerEventTrigger.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/GameMode.h"
#include "match/rules/SceneData.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(PlayerDamagePopUI);

Routine PlayerDamagePopUI::SetUp() {
  trigger = GetInParents<NetworkPlayerEventTrigger>();
  // Creating the labels needs the character, to tell whose colours to use.
  co_await Until([this] { return trigger->Hero()->IsReady(); });
  Ref<GameMode> mode = SceneData::Inst()->Mode();
  if (mode && !mode->Settings()->dsiplayHealthDamagePop) {
    // Only this component goes, not the hero's object. Without a mode the numbers stay on.
    Destroy(Ref<Component>(this));
    co_return;
  }
  popPool = Create(3, 2.8f);
  bigPopPool = Create(2, 4.5f);
  // Last, so that the pools are filled before a hit can ask for a label.
  ModeEventsBase::OnPlayerTookDamage->Add(this, &PlayerDamagePopUI::OnPlayerTookDamage);
}

PlayerDamagePopUI::HealthPopTweenPool PlayerDamagePopUI::Create(int count, float startScaleValue) {
  // Colours are settled here once and are not looked at again per hit.
  bool isLocal = trigger->Target()->IsControlledLocally();
  HealthPopTweenPool pool;
  for (int i = 0; i < count; ++i) {
    Ref<Label> label = Clone(hitpointPopEtalon, hitpointPopEtalon->GetTransform()->Parent());
    label->overlay = true;
    label->color = isLocal ? localText : enemyText;
    label->outlineColor = isLocal ? localOutline : enemyOutline;
    pool.tweens.emplace_back(label, startScaleValue);
  }
  return pool;
}

void PlayerDamagePopUI::OnPlayerTookDamage(const Hit& hit) {
  NetworkCharacter& character = *trigger->Target();
  bool isLocal = character.IsControlledLocally();
  // Hits between two others are dropped. Above 1.2 times the attacker's AttackValue the big pool
  // is used: with 100, a hit of 121 is big and one of 120 isn't. The local player's own losses are
  // shown as negative.
  if (character.Data() != hit.victim || !(isLocal || hit.attacker->IsControlledLocally())) return;
  (hit.amount > 1.2f * hit.attacker->AttackValue ? bigPopPool : popPool).Pop(isLocal ? -hit.amount : hit.amount, hit);
}

// The last idle one; else the one that has shown longest is cut short.
void PlayerDamagePopUI::HealthPopTweenPool::Pop(int value, const Hit& hit) {
  // Searched from the back: of three idle labels the third is used first, then the second, then
  // the first. A fourth hit restarts the oldest. The pool must not be empty, or there would be
  // nothing to fall back on.
  auto idle = std::find_if(tweens.rbegin(), tweens.rend(), [](const HealthPopTween& pop) { return pop.IsIdle(); });
  HealthPopTween& chosen =
      idle != tweens.rend() ? *idle : *std::ranges::max_element(tweens, {}, &HealthPopTween::Elapsed);
  chosen.Pop(value, hit);
}

PlayerDamagePopUI::HealthPopTween::HealthPopTween(const Ref<Label>& label, float startScaleValue)
    : text(label), randomSign(Random::Float(-1, 1) >= 0 ? 1 : -1) {
  Transform* place = label->GetTransform();
  // Read before any tween touches the scale, because the shrinking starts from it.
  Vector3 normal = place->LocalScale();
  scaleTween = Tweens::Sequence(label.Get())
                   .Append(Tweens::Scale(place, Vector3(1), 0.25f).From(Vector3(startScaleValue)).Ease(Ease::OutQuad))
                   .Interval(0.4f)
                   .Append(Tweens::Scale(place, Vector3(0), 0.2f).From(normal).Ease(Ease::InBack));
  rotateTween = Tweens::LocalRotate(place, {}, 0.2f).Ease(Ease::OutQuad);
  scaleTween.OnDone(label.Get(), [label] { label->GetObject()->SetActive(false); });  // it is the longer one
  label->GetObject()->SetActive(false);
}

void PlayerDamagePopUI::HealthPopTween::Pop(int value, const Hit& hit) {
  Transform* place = text->GetTransform();
  // Drawn over the older numbers.
  place->MoveToLast();
  randomSign = -randomSign;
  Vector3 position = place->LocalPosition();
  // The sign flips with each use, so x falls within 0 to 40 and then within -40 to 0. The tilt
  // takes the same sign.
  position.x = Random::Float(0, 40) * float(randomSign);
  place->SetLocalPosition(position);
  Vector3 tilt(0, 0, Random::Float(10, 20) * float(randomSign));
  place->SetLocalEulerAngles(tilt);
  // The tween was made once, so it has to be told the new angle from which it straightens up.
  rotateTween.SetFrom(tilt);
  // One word at most: a critical hit goes before a power punch, and that before a kick.
  const char* word = IsFlagSet(hit.flags, DamageFlags::Critical)     ? "CRIT!"
                     : IsFlagSet(hit.flags, DamageFlags::PowerPunch) ? "POWER!"
                     : IsKick(hit.type)                              ? "KICK!"
                                                                     : nullptr;
  // The size stands in the text and leaves fontSize alone, so it doesn't grow with each use: 30
  // gives 36 every time.
  text->text = word ? Format("<size={0}>{1}<br>{2}</size>", text->fontSize * 1.2f, value, word) : ToText(value);
  text->GetObject()->SetActive(true);
  scaleTween.Restart();
  rotateTween.Restart();
}

}  // namespace game
