/*
 * Keeps a crown either on its owner's head or free above the ground, according to the synced
 * m_ownerId. On the host, a touch or a knockout leads through SetOwner to SetOwnerId, which
 * records the loser, moves the crown and raises the event; a replicated id takes the same path on
 * clients. UpdateOwnerParent then chooses between PutOnHead and Ground, and a free crown that
 * finds no ground is destroyed by the host.
 */
#include "match/rules/modes/crown/CrownObject.h"

#include "engine/graphics/Particles.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "foundation/core/SceneTools.h"
#include "foundation/core/Tools.h"
#include "match/hero/BodyPartController.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/IWornLook.h"
#include "match/net/Hook.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(CrownObject);

using net::NetworkServer;

void CrownObject::OnCreate() {
  NetworkObject::OnCreate();
  Container->Add(this);
  trigger = Get<Collider>();
  trigger->isTrigger = true;
  look = GetInChildren<IWornLook>();
  idleParticles = Tools::FindChild<ParticleSystem>(this, {"idle"});
  // Read before UpdateOwnerParent below, since both ways of placing the crown restore this scale.
  initialScale = GetTransform()->LocalScale();
  if (NetworkServer::IsActive()) {
    ModeEventsBase::OnPlayerKnockedOut->Add(this, &CrownObject::OnPlayerKnockOut);
    ModeEventsBase::OnPlayerKilled->Add(this, &CrownObject::OnPlayerKnockOut);
  }
  UpdateOwnerParent();
}

void CrownObject::OnDestroying() {
  NetworkObject::OnDestroying();
  Container->Remove(this);
  // It may end on a head; and where it is dropped into a pit, clients hear only of its end.
  CrownModeEvents::RaiseOnCrownOwnerChanged(0, m_ownerId != 0 ? m_ownerId.Get() : PrevOwnerId, this);
}

// ---- Whose it is

bool CrownObject::IsWornBy(const Ref<PlayerData>& player) {
  return player && Tools::Exists(*Spawned, [&](const CrownObject& crown) {
           return crown.OwnerId() != 0 && crown.OwnerId() == player->NetId();
         });
}

// Empty also when the owner's record is there but has no character yet.
Ref<Hero> CrownObject::Wearer() const {
  Ref<PlayerData> owner = PlayerData::Find(m_ownerId);
  return owner && owner->HasCharacter() ? owner->Character()->Hero() : nullptr;
}

void CrownObject::OnTriggerBegin(Collider& other) {
  // Tests for a wearer, not for an owner id, so a crown whose owner has no character can still be
  // taken.
  if (!NetworkServer::IsActive() || Wearer()) return;
  Ref<BodyPartController> part = BodyPartController::Spawned->Items.Get(other.GetTransform()->Id());
  if (part && part->hero) SetOwner(part->hero);
}

void CrownObject::OnPlayerKnockOut(const Hit& hit) {
  if (hit.victim && hit.victim->NetId() == m_ownerId) SetOwner(nullptr);
}

void CrownObject::SetOwner(Ref<Hero> hero) {
  if (!net::HostOnly()) return;
  if (!hero) return SetOwnerId(0);
  Ref<PlayerData> record = hero->Character()->Data();
  // A refused hero changes nothing: the crown stays with whoever has it. IsWornBy looks through
  // all spawned crowns, not just this one.
  if (record && hero->Character()->HealthState() == HealthState::Healthy && !IsWornBy(record))
    SetOwnerId(record->NetId());
}

void CrownObject::SetOwnerId(uint32_t id) {
  if (id == m_ownerId || Hook::AssignError()) return;
  // Only a real owner is remembered: going 7, 0, 9 keeps 7 as PrevOwnerId, so the last change is
  // raised as 9 after 7.
  if (m_ownerId != 0) {
    PrevOwnerId = m_ownerId;
    prevOwnerLostTime = Clock::Now();
  }
  m_ownerId = id;
  UpdateOwnerParent();
  CrownModeEvents::RaiseOnCrownOwnerChanged(id, PrevOwnerId, this);
}

void CrownObject::OnOwnerIdChange(uint32_t id) {
  Hook::Apply([&] { SetOwnerId(id); });
}

// ---- Where it is

// Whoever joins late may hear of the crown before its wearer.
void CrownObject::OnEachFrame() {
  // Tries again each frame until the wearer's head is there to hang it on.
  if (m_ownerId != 0 && !GetTransform()->Parent()) UpdateOwnerParent();
}

void CrownObject::UpdateOwnerParent() {
  const bool isFree = m_ownerId == 0;
  // A client does not move a freed crown here; its place comes by RpcSetWorldPosition.
  if (!isFree)
    PutOnHead();
  else if (NetworkServer::IsActive() && !Ground())
    return NetworkDestroy();
  // A worn crown has no active trigger, so other heroes cannot take it by touch. This stays ahead
  // of the headless exit because the host decides pickups.
  trigger->SetEnabled(isFree);
  if (NetworkServer::IsHeadless()) return;
  if (idleParticles) idleParticles->GetObject()->SetActive(isFree);
  if (look) look->Check();
}

bool CrownObject::Ground() {
  const Vector3 place = GetTransform()->Position();
  RayHit hit;
  // The place must pass the walkable volume test and have ground within 10 units below. Ground at
  // height 2 puts the crown at 3.2 with the default idleHeightFromGround.
  if (!VolumeExtension::IsInside(SceneData::Inst()->Settings()->walkable, place, 0.5f) ||
      !Physics::Ray(place, -Vector3::Up(), 10, walkableLayers, &hit))
    return false;
  const Vector3 rest = hit.point + Vector3(0, idleHeightFromGround, 0);
  SetWorldPosition(rest);
  if (NetId() != 0) RpcSetWorldPosition(rest);  // a new one's place goes with its spawning
  return true;
}

void CrownObject::SetWorldPosition(Vector3 worldPos) {
  // Unparented first, so that the scale set below is not relative to a head.
  GetTransform()->SetParent(nullptr);
  GetTransform()->SetPose(worldPos, Quaternion());
  GetTransform()->SetLocalScale(initialScale);
}

void CrownObject::PutOnHead() {
  Ref<Hero> wearer = Wearer();
  // The wearer or his rig may not be ready; a crown without a parent is tried again by
  // OnEachFrame.
  if (!wearer || !wearer->Syncher() || !wearer->Syncher()->RenderRig) return;
  Transform& own = *GetTransform();
  own.SetParent(wearer->Syncher()->RenderRig->head.Get());
  own.SetLocalScale(initialScale);
  own.SetLocalPosition(headLocalPosition);
  own.SetLocalEulerAngles(headLocalRotation);
}

}  // namespace game
