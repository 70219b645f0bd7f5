/*
 * Builds a hero and drives it through its life. InitFields, run by whichever call needs it first,
 * decides whether the hero is simulated here and finds its network components. OnCreate sets up
 * body, status and aiming where it is simulated, and movement everywhere. StartUp then waits, when
 * online, for the player records before it adds skins and superpower. Each physics step goes from
 * input to body, status and movement.
 */
#include "match/hero/Hero.h"

#include "engine/world/Object.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/RagdollExtraActions.h"
#include "match/hero/movement/ReviveTeammatesAction.h"
#include "match/hero/power/SuperpowerMaker.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/RagdollMaker.h"
#include "match/hero/rig/Skin.h"
#include "match/hero/rig/SkinTarget.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(Hero);

using net::NetworkClient, net::NetworkServer;

namespace {

// A controller id of 0 counts as not yet assigned, so StartUp keeps waiting on such a record.
bool IsComplete(const Ref<PlayerData>& record) { return record && record->IsReady() && record->ControllerID() != 0; }

}  // namespace

Hero::Hero()
    : Body(std::make_shared<BodyParts>()),
      Movement(std::make_unique<game::Movement>()),
      Status(std::make_unique<StatusHandler>()),
      Input(std::make_unique<InputState>()),
      Refs(std::make_unique<HeroComponentReferences>()) {}
Hero::~Hero() = default;

void Hero::InitFields() {
  // The flag is set before the work is done, so a call that comes back here from within SetUp
  // returns at once instead of starting over.
  if (std::exchange(m_FieldsInited, true)) return;
  bool isOffline = !NetworkServer::IsActive() && !NetworkClient::IsActive();
  // On a client that isn't also the server this stays false, and the hero only shows what it is
  // sent.
  m_IsActive = NetworkServer::IsActive() || (isOffline && IsSimulatedOffline);
  m_Character = Get<NetworkCharacter>();
  m_Syncher = Get<HeroTransformSyncher>();
  m_Syncher->SetUp(this);
}

NetworkCharacter* Hero::Character() {
  InitFields();
  return m_Character.Get();
}

HeroTransformSyncher* Hero::Syncher() {
  InitFields();
  return m_Syncher.Get();
}

Vector3 Hero::BreastPosition() { return Syncher()->RenderRig->breast->Position(); }

Vector3 Hero::LiveBreastPosition() { return Syncher()->Bones[HeroRig::Breast]->Position(); }

// It is registered only once its start is over.
void Hero::OnCreate() {
  // This has to come before IsActive is asked below, which answers false until the fields are set.
  InitFields();
  if (!NetworkServer::IsHeadless())
    if (Ref<IHeroLook> look = GetInChildren<IHeroLook>()) *Refs = look->FindParts(*this);
  if (IsActive()) {
    Targeting = NewObject()->AddComponent<AimDriver>();
    Body->Setup(this, Get<RagdollMaker>()->PhysicsRoot.Get());
    Status->Setup(this);
    Targeting->SetUp(this);
  }
  // Movement is set up on clients too, but OnPhysicsStep updates it only where the hero is
  // simulated.
  Movement->SetUp(this);
  ModeEventsBase::OnIsBeingRevivedChange->Add(this, &Hero::OnIsBeingRevivedChange);
}

void Hero::OnFirstFrame() {
  Status->OnDamageReceived.Add(this, &Hero::OnDamageReceived);
  Start(StartUp());
}

Routine Hero::StartUp() {
  // Offline there is no record to wait for, which is why the steps below check it before use.
  if (NetworkClient::IsActive() || NetworkServer::IsActive()) {
    co_await Until([this] { return IsComplete(Character()->Data()); });
    if (NetworkClient::IsActive())
      co_await Until([] { return NetworkPlayer::HasLocal() && IsComplete((*NetworkPlayer::Local)->Data()); });
  }
  Ref<PlayerData> record = Character()->Data();
  if (NetworkServer::IsActive() && record) RagdollExtraActions::Create(this, record->ragdollActions);
  if (!NetworkServer::IsHeadless() && record && record->skins.Count() > 0)
    if (Ref<SkinTarget> target = Get<SkinTarget>()) {
      Skin::Spawn(target.Get(), record->skins);
      target->RefreshVisability();  // it may wear a crown already
    }
  co_await NextFrame();

  // Set before the superpower and Initialize, so that whatever they call already sees a ready
  // hero.
  m_IsReady = true;
  if (SpawnSuperpower && IsActive()) SuperpowerMaker::TrySpawn(this);
  Initialize();
}

void Hero::OnDamageReceived(Hero* aggressor, const DamageInfo& damage) {
  // Without an aggressor, or if it has no record, nobody is told of the hit.
  if (Ref<PlayerData> attacker = aggressor ? aggressor->Character()->Data() : nullptr)
    Character()->TellDamage(*attacker, damage);
}

void Hero::OnIsBeingRevivedChange(NetworkCharacter* character, bool isBeingRevived) {
  // The event is shared by all characters, so the hero first picks out its own. A revival that
  // stops counts only if it left the hero healthy, not if it was broken off.
  const bool isRevived = character == m_Character && !isBeingRevived && character->HasData() &&
                         character->HealthState() == HealthState::Healthy;
  if (!isRevived || !ModeEventsBase::OnTeammateRevived->HasListeners()) return;
  if (Ref<Hero> reviver = ReviveTeammatesAction::FindReviver(*this))
    ModeEventsBase::OnTeammateRevived->RaiseGuarded(reviver.Get(), this);
}

void Hero::OnPhysicsStep() {
  if (!IsActive()) return;
  Input->Update();
  Body->Update();
  Status->Update();
  Movement->Update();
}

void Hero::OnDestroying() {
  MonoSpawnable::OnDestroying();
  Status->OnDestroy();
  Body->DetachJoints();
  Movement->Destroy();
  if (IsActive() && Status->superpower) SuperpowerMaker::UnSpawn(this);
}

}  // namespace game
