/*
 * Plays a short effect for knockouts, kills, a new crown owner and goals: tracked renderers,
 * canvases and shadows are hidden except below chosen transforms, while a coloured panel, speed
 * lines, a camera swing and another light intensity take over. The event handlers choose what
 * stays visible and call Play or PlayDirected, which lead through EnableEffect to EndAfter, where
 * it is all undone. While isPlaying is set, further triggers are ignored. Objects that spawn later
 * are tracked through events, and hidden at once if the effect is running.
 */
#include "match/presentation/camera/SuperCoolEffect.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Random.h"
#include "foundation/core/Tools.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/rig/Skin.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/presentation/afterimages/HeroBonesSnapshot.h"
#include "match/presentation/camera/AnchoredVirtualCamera.h"
#include "match/presentation/camera/CameraShaker.h"
#include "match/presentation/camera/CameraTargetManager.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "net/NetworkIdentity.h"

namespace game {

REGISTER(SuperCoolEffect);
REGISTER(SuperCoolEffectOptions);
REGISTER(SuperCoolEffectOverride);

namespace {

constexpr float kWidestSwing = 70;  // degrees

bool IsModeAmong(const List<GameplayMode>& modes) {
  return ModeManagerBase::HasInstance() && modes.Contains(ModeManagerBase::Inst()->GameplayMode());
}

// The result may be null and is put into the shown lists like that; Hide skips null parents.
Transform* RootOf(const Ref<PlayerData>& player) {
  Hero* hero = HeroOf(player);
  return hero ? hero->GetTransform() : nullptr;
}

// A marker with ignored set keeps a spawned object from being tracked here, so it is not hidden by
// this path.
void DefineSpawned(net::NetworkIdentity* identity) {
  Ref<SuperCoolEffectOverride> marker = identity->Get<SuperCoolEffectOverride>();
  if (!marker || !marker->ignored) SuperCoolEffect::DefineStates(identity->GetObject());
}

void DefineSkin(Skin* skin) {  // its pieces hang on bones by now
  for (const Ref<SkinElement>& element : skin->elements)
    if (element) SuperCoolEffect::DefineStates(element->GetObject());
}

}  // namespace

void SuperCoolEffect::OnCreate() {
  if (EndsOnHeadless(this)) return;
  FindInstance();
  states.reserve(256);
  coolCameraAnchor = GetInChildren<CameraAnchor>();
  m_UsualDistance = coolCameraAnchor->minDistance;
  // Two yoyo loops lead out to the side and back, so one run lasts twice the tween's duration. The
  // rotation and the 1 are placeholders that SwingTo replaces before each run.
  coolCameraTween =
      Tweens::Value(coolCameraAnchor->GetTransform(), &Transform::Rotation, &Transform::SetRotation, Quaternion(), 1)
          .Loops(2, LoopType::Yoyo);
}

void SuperCoolEffect::OnFirstFrame() {
  // Init tracks what the scene holds by now; the last three subscriptions below catch what spawns
  // or is set up later.
  Init();
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &SuperCoolEffect::OnPlayerKnockedOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &SuperCoolEffect::OnPlayerKilled);
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &SuperCoolEffect::OnCrownOwnerChanged);
  FootballModeEvents::OnFootbalEvent->Add(this, &SuperCoolEffect::OnFootbalEvent);
  net::NetworkIdentity::OnSpawned->Add(this, [](net::NetworkIdentity* identity) { DefineSpawned(identity); });
  Skin::OnSetUp->Add(this, [](Skin* skin) { DefineSkin(skin); });
  HeroBonesSnapshot::OnSpawned->Add(this, [](HeroBonesSnapshot* copy) { DefineStates(copy->GetObject()); });
}

void SuperCoolEffect::Init() {
  // Of several unbaked directional lights the last one is kept. Its intensity at this moment is
  // what DisableEffect returns to.
  for (Light& light : *Light::Active)
    if (light.kind == LightKind::Directional && !light.isBaked) dynamicLight = &light;
  if (dynamicLight) defaultLightIntensity = dynamicLight->intensity;
  for (const Ref<Object>& root : Scenes::Roots()) DefineStates(root.Get());
  effectCanvas->camera = Camera::MainOrAny();
  effectCanvas->GetObject()->SetActive(true);
  coolCameraAnchor->GetObject()->SetActive(true);
  // On the first run virtualCamera is not found yet, so this skips the camera and just brings the
  // panels, lines and light to rest.
  DisableEffect();
  virtualCamera = Scenes::Find<AnchoredVirtualCamera>();
}

// ---- What it hides

void SuperCoolEffect::DefineStates(Object* root) {
  if (!HasInstanceCheck()) return;
  SuperCoolEffect& effect = *Inst();
  effect.DropDeadStates();
  for (const Ref<Renderer>& renderer : root->GetAllInChildren<Renderer>()) effect.Track(renderer.Get());
  for (const Ref<Canvas>& canvas : root->GetAllInChildren<Canvas>()) effect.Track(canvas.Get());
  for (const auto& shadow : root->GetAllInChildren<FastShadowProjector>()) effect.Track(shadow.Get());
}

void SuperCoolEffect::Track(Component* target) {
  // The same target can arrive by more than one event, yet gets one state. What lies below this
  // object is left out, so that the effect does not hide its own parts there.
  bool isKnown = std::ranges::any_of(states, [=](const auto& state) { return state->target == target; });
  if (isKnown || target->GetTransform()->IsBelow(GetTransform())) return;
  states.push_back(IRendererState::For(target));
  if (isPlaying) Hide(*states.back());
}

// Once: what is hidden already would count as unseen.
void SuperCoolEffect::Hide(IRendererState& state) const {
  auto isAbove = [&](const Ref<Transform>& parent) { return parent && state.IsChildOf(parent.Get()); };
  if (state.SavedState || std::ranges::any_of(m_Shown, isAbove)) return;
  // Something invisible at this point saves false, and RestoreStates will not switch it on.
  state.SaveState();
  state.SetState(false);
}

void SuperCoolEffect::DropDeadStates() {
  std::erase_if(states, [](const auto& state) { return !state->IsValid(); });
}

void SuperCoolEffect::DisableStates() {
  DropDeadStates();
  for (const auto& state : states) Hide(*state);
}

// Only what was hidden this time: the rest may have been switched off for good since.
void SuperCoolEffect::RestoreStates() {
  DropDeadStates();
  // The exchange clears the mark, so the next run can hide the same target again and a repeated
  // call changes nothing.
  for (const auto& state : states)
    if (std::exchange(state->SavedState, false)) state->SetState(true);
}

// ---- Its course

void SuperCoolEffect::SetIsPlaying(bool value) {
  // OnPlay and OnStop are raised on a change only, which lets DisableEffect run while nothing
  // plays, as it does in Init.
  if (value == isPlaying) return;
  isPlaying = value;
  (value ? OnPlay : OnStop)->RaiseGuarded();
}

void SuperCoolEffect::Play(bool isBlue, float duration, bool shakeCamera, const Parents& skipParents) {
  if (isPlaying) return;
  speedLines->GetObject()->SetActive(true);
  EnableEffect(isBlue, duration, shakeCamera, skipParents);
}

void SuperCoolEffect::PlayDirected(bool isBlue, float duration, Vector3 direction, bool shakeCamera,
                                   const Parents& skipParents) {
  if (isPlaying) return;
  // Directed effects no longer start once the match is finished; Play has no such check.
  if (ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Finished) return;
  directedSpeedLines->GetTransform()->SetRotation(Look(direction));
  directedSpeedLines->GetObject()->SetActive(true);
  EnableEffect(isBlue, duration, shakeCamera, skipParents);
}

void SuperCoolEffect::EnableEffect(bool isBlue, float duration, bool shakeCamera, const Parents& skipParents) {
  // The list must be set before SetIsPlaying: from then on Track hides whatever newly appears, and
  // Hide spares things by this list. DisableStates afterwards deals with what was tracked before.
  m_Shown = skipParents;
  SetIsPlaying(true);
  DisableStates();
  effectCanvas->SetEnabled(true);
  (isBlue ? bluePanel : redPanel)->SetActive(true);
  if (shakeCamera && CameraShaker::HasInstanceCheck()) CameraShaker::Inst()->PlayContinuous(Vector3(1), duration);
  if (dynamicLight) dynamicLight->intensity = effectLightIntensity;
  if (virtualCamera) Swing(duration);
  Start(EndAfter(duration));
}

void SuperCoolEffect::Swing(float duration) {
  const Ref<CameraAnchor>& usual = virtualCamera->defaultAnchor;
  // The swing sets out from the usual anchor's rotation, or from the camera's own if there is no
  // such anchor.
  SwingTo((usual ? usual->GetTransform() : virtualCamera->GetTransform())->Rotation(), kWidestSwing, duration);
}

void SuperCoolEffect::SwingTo(Quaternion start, float widest, float duration) {
  // Turning about the up axis before the start rotation changes the heading and leaves the
  // downward tilt alone.
  Quaternion aside = AngleAxis(Random::Float(-widest, widest), Vector3::Up()) * start;
  // Each way gets half the time: of 2 seconds, one leads out and one back, so the swing is over
  // when EndAfter wakes.
  coolCameraTween.SetFrom(start).SetTo(aside).SetDuration(duration / 2).Restart();
  virtualCamera->SetOverrideToAnchor(coolCameraAnchor);
}

Routine SuperCoolEffect::EndAfter(float duration) {
  co_await Seconds(duration);
  // Hidden things come back before DisableEffect raises OnStop, so its listeners find them
  // restored.
  RestoreStates();
  DisableEffect();
}

// Init uses this too, so each step has to work when no effect has run.
void SuperCoolEffect::DisableEffect() {
  effectCanvas->SetEnabled(false);
  for (Object* part : {bluePanel.Get(), redPanel.Get(), speedLines->GetObject(), directedSpeedLines->GetObject()})
    part->SetActive(false);
  SetIsPlaying(false);
  if (CameraTargetManager::HasInstanceCheck()) CameraTargetManager::Inst()->Sight = nullptr;
  // LookAtGoal may have set both to goalDistance.
  coolCameraAnchor->minDistance = coolCameraAnchor->maxDistance = m_UsualDistance;
  if (virtualCamera) {
    virtualCamera->CVTransposer->damping = virtualCamera->defaultDamping;  // the swing keeps close to its heroes
    virtualCamera->SetOverrideToAnchor(nullptr);
    virtualCamera->CVTransposer->Cut();  // the way back would show only grass, or the water below
  }
  if (dynamicLight) dynamicLight->intensity = defaultLightIntensity;
}

// ---- What starts it

void SuperCoolEffect::ShowDefeat(const Hit& hit, Parents shown) {
  // The hero is used without a check, so callers must make sure that the victim has one, as both
  // handlers below do.
  Hero& victim = *HeroOf(hit.victim);
  Vector3 place = victim.BreastPosition();
  shown.Add(victim.GetTransform());
  shown.Add(RootOf(hit.attacker));
  // The nearest spawned object to the victim is taken for the thrown one and stays visible.
  if (hit.type == DamageType::ThrownObject)
    if (auto* thrown = InteractableObject::FindNearest(InteractableObject::SpawnedObjectsOnly->ItemsList, place))
      shown.Add(thrown->GetTransform());
  Hero* attacker = HeroOf(hit.attacker);
  // The speed lines are turned from the victim toward the attacker, or toward the camera if the
  // attacker has no hero.
  Vector3 source = attacker ? attacker->BreastPosition() : effectCanvas->GetCamera()->GetTransform()->Position();
  PlayDirected(IsLocal(hit.attacker), effectDuration, source - place, true, shown);
  (IsLocal(hit.attacker) ? positiveSwooshSfx : negativeSwooshSfx).PlayRandom(place);
}

void SuperCoolEffect::OnPlayerKnockedOut(const Hit& hit) {
  if (isPlaying || hit.type == DamageType::AgeDecay || !hit.attacker || !HeroOf(hit.victim)) return;
  // It is enough that either side is the local player, but the mode must be listed in both cases.
  if (!IsModeAmong(whenToPlayKoEffect) || (!IsLocal(hit.attacker) && !IsLocal(hit.victim))) return;
  Parents shown;
  // Listeners get a pointer to the list and can add to what stays visible. This has to precede
  // ShowDefeat, which takes the list by value.
  if (hit.type == DamageType::Projectile) OnProjectileShown->RaiseGuarded(hit.attacker.Get(), &shown);
  ShowDefeat(hit, shown);
}

void SuperCoolEffect::OnPlayerKilled(const Hit& hit) {
  if (isPlaying || hit.type == DamageType::AgeDecay || !HeroOf(hit.victim)) return;
  // The local player's own death needs no listed mode, while his kills do.
  if (IsLocal(hit.victim) || (IsLocal(hit.attacker) && IsModeAmong(whenToPlayKillEffect))) ShowDefeat(hit, {});
}

void SuperCoolEffect::OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData>, CrownObject* crown) {
  if (isPlaying || !IsLocal(owner)) return;
  Play(true, effectDuration, true, {RootOf(owner), crown->GetTransform()});
  positiveSwooshSfx.PlayRandom(crown->GetTransform()->Position());
}

void SuperCoolEffect::OnFootbalEvent(FootballEventType type, Ref<PlayerData> scorer) {
  if (isPlaying || type != FootballEventType::Goal) return;
  if (!scorer) return Log::Error("Goal scorer is not found");
  Parents shown{RootOf(LocalRecord()), RootOf(scorer)};
  if (BallTransform::HasInstanceCheck()) {
    Transform* ball = BallTransform::Inst()->GetTransform();
    shown.Add(ball);
    // Listeners can extend the list here, before Play hands it on to be kept in m_Shown.
    OnGoalShown->RaiseGuarded(ball->Position(), &shown);
  }
  // The colour tells whether the local player's team scored, whoever the scorer was.
  Play(scorer->TeamID() == Teams::LocalTeam(), effectDuration, true, shown);
  Hero* hero = HeroOf(scorer);
  // Has to follow Play, which has just begun the wide swing: LookAtGoal restarts the same tween
  // with a small one.
  if (hero && BallTransform::HasInstanceCheck())
    LookAtGoal(hero->BreastPosition(), BallTransform::Inst()->GetTransform()->Position());
}

// Over the scorer's shoulder, wherever the player's own hero is.
void SuperCoolEffect::LookAtGoal(Vector3 scorer, Vector3 ball) {
  constexpr float kDownwards = 24, kSmallSwing = 12;  // degrees
  if (!virtualCamera || !CameraTargetManager::HasInstanceCheck()) return;
  // Without its height the direction is level, and the tilt comes from kDownwards alone.
  const Vector3 way = Tools::SetY(ball - scorer, 0);
  if (!m_Sight) m_Sight = NewObject("Sight", this)->GetTransform();
  // Aims a little short of the ball, by a quarter of the way but 1 unit at most: 0.5 if the scorer
  // is 2 away, and 1 from a distance of 4 on.
  m_Sight->SetPosition(ball - ClampLength(way / 4, 1));
  // The manager follows this point instead of its group until DisableEffect clears it.
  CameraTargetManager::Inst()->Sight = m_Sight;
  coolCameraAnchor->minDistance = coolCameraAnchor->maxDistance = goalDistance;
  const Quaternion start = Look(way) * Euler(kDownwards, 0, 0);
  // The camera is turned at once and then cut, so that the view jumps behind the scorer instead of
  // gliding there.
  virtualCamera->GetTransform()->SetRotation(start);
  virtualCamera->CVTransposer->Cut();
  // The duration is the one given to Play, so swing and effect end together.
  SwingTo(start, kSmallSwing, effectDuration);
}

// ---- The bars over heroes

void SuperCoolEffectOptions::OnFirstFrame() {
  SuperCoolEffect::OnPlay->Add(this, [this] { ShowHeroCanvases(false); });
  SuperCoolEffect::OnStop->Add(this, [this] { ShowHeroCanvases(true); });
}

void SuperCoolEffectOptions::ShowHeroCanvases(bool visible) {
  // Reaches the heroes that are spawned at the time of the call, and switches their canvases
  // directly, apart from the saved states.
  for (Hero& hero : *Hero::Spawned)
    if (hero.Refs->statusCanvas) hero.Refs->statusCanvas->SetEnabled(visible);
}

}  // namespace game
