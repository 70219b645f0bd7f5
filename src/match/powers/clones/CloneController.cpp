/*
 * Looks after a clone's record while heroes come and go on it. A hero's spawn starts the ageing
 * that OnEachFrame deals out as damage; once he has fallen, OnHealthStateChange has his character
 * removed, and that removal passes the score to the owner. The record stays for the next hero
 * until End destroys it, when the match finishes or the owner's record goes.
 */
#include "match/powers/clones/CloneController.h"

#include "engine/graphics/Particles.h"
#include "engine/graphics/Shader.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/clones/CloneLook.h"
#include "match/powers/clones/ClonePower.h"
#include "net/NetworkManager.h"

namespace game {

REGISTER(CloneController);

using net::NetworkManager, net::NetworkServer;

// ClonePower calls this before it activates the object and spawns it over the network, so the
// owner's id is set before other peers get the record.
void CloneController::Init(const ClonePower& power) {
  if (!net::HostOnly()) return;
  props = power.Props;
  originalDataNetId = power.Owner()->NetId();
}

void CloneController::OnCreate() {
  Data = Get<PlayerData>();
  NetworkObject::OnCreate();
  Hero::OnSpawned->Add(this, &CloneController::OnHeroSpawned);
  Hero::OnDestroyed->Add(this, &CloneController::OnHeroDestroyed);
  // The handlers below remove heroes, move scores and end the record, which is left to the host.
  if (!NetworkServer::IsActive()) return;
  ModeEventsBase::OnHealthStateChange->Add(this, &CloneController::OnHealthStateChange);
  ModeEventsBase::OnMatchStatusChange->Add(this, &CloneController::OnMatchStatusChange);
  NetworkCharacter::OnDestroyed->Add(this, &CloneController::OnCharacterDestroy);
  PlayerData::OnDestroyed->Add(this, &CloneController::OnPlayerDestroyed);
}

Ref<PlayerData> CloneController::OriginalData() const {
  // A failed search isn't final: while the owner's record can't be found, each call looks again.
  if (!originalData) originalData = PlayerData::Find(originalDataNetId);
  return originalData;
}

bool CloneController::IsOwn(const NetworkCharacter& character) const { return !IsEnding() && character.Data() == Data; }

// ---- Its hero's life

void CloneController::OnHeroSpawned(Hero* hero) {
  if (!IsOwn(*hero->Character())) return;
  if (hero->IsActive()) nextHealthUpdateTime = Clock::Now() + 1;
  if (!NetworkServer::IsHeadless()) Show(*hero);
}

void CloneController::OnEachFrame() {
  // The time starts at INFINITY, so nothing ages before a first hero has spawned.
  if (Clock::Now() <= nextHealthUpdateTime) return;
  nextHealthUpdateTime = Clock::Now() + 1;
  Ref<NetworkCharacter> character = Data->Character();
  if (!character) return;
  // If Hitpoints() gives 3000 and maxLifetime is 30, this second costs 100.
  float decay = character->Hitpoints() / props.maxLifetime;
  character->Hero()->Status->AddDamage(DamageInfo::Create({}, DamageType::AgeDecay, DamageFlags::None, decay));
}

void CloneController::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  // CloneLook times its last flicker by the same kRemovalDelay, so both have to use one value.
  if (state != HealthState::Healthy && IsOwn(*character))
    TaskMaster::AddDelayed({character, [character] { character->NetworkDestroy(); }}, kRemovalDelay);
}

void CloneController::OnCharacterDestroy(NetworkCharacter* character) {
  if (!NetworkManager::ApplicationIsQuitting() && NetworkServer::IsActive() && IsOwn(*character)) HandScoreOver();
}

// Its own goes first: what its owner gains may end the match, which asks again.
void CloneController::HandScoreOver() {
  const float score = Data->Score();
  Ref<PlayerData> owner = OriginalData();
  // With 3 scored and the owner at 10, the clone goes to 0 and the owner to 13. A nested call then
  // reads 0 and stops here, so nothing is counted twice.
  if (score == 0 || !owner) return;
  Data->SetScore(0);
  owner->SetScore(owner->Score() + score);
}

// ---- Its end

void CloneController::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status != MatchStatus::Finished || IsEnding()) return;
  HandScoreOver();  // before the result is drawn up
  End();
}

// Whoever leaves before the match begins loses his record, and would get new clones at each return.
void CloneController::OnPlayerDestroyed(PlayerData* player) {
  if (player->NetId() == originalDataNetId && NetworkServer::IsActive() && !IsEnding()) End();
}

void CloneController::End() {
  // Off the list first, so that ClonePower no longer finds this record as a free one.
  Spawned->Remove(this);
  Data->NetworkDestroy();  // with its hero
}

// ---- What is seen and heard

void CloneController::Show(Hero& hero) {
  hero.GetObject()->AddComponent<CloneLook>()->SetUp(characterSnapshotEmissive);
  Puff(hero, spawnSfx);
}

void CloneController::OnHeroDestroyed(Hero* hero) {
  // The puff is for a hero who has fallen; one who is removed while healthy goes without it.
  if (!NetworkServer::IsHeadless() && IsOwn(*hero->Character()) &&
      hero->Character()->HealthState() != HealthState::Healthy)
    Puff(*hero, vanishSfx);
}

void CloneController::Puff(Hero& hero, const SoundIdentityReference& sound) const {
  sound.Play(hero.LiveBreastPosition());
  if (!puff) return;
  puff->GetTransform()->SetPosition(hero.LiveBreastPosition());
  puff->Play();
}

}  // namespace game
