/*
 * Turns Bullet's contact manifolds into begin, stay and end hooks on components. Update merges the
 * pairs touching now with those of its former call, then Tell walks the result and calls the hooks
 * for both sides. Hooks may change the world meanwhile, so Forget only marks touches, and Call
 * looks at the mark before each component. Update must not run inside a hook, since it replaces
 * the list Tell is walking.
 */
#include "engine/physics/Touches.h"

#include <btBulletCollisionCommon.h>

#include "engine/physics/Contacts.h"
#include "engine/physics/Convert.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/HookList.h"
#include "engine/world/Life.h"
#include "engine/world/Object.h"

namespace engine {
namespace {

// Bullet also keeps points that are still a little apart; a positive distance is a gap.
constexpr float kTouchingGap = 0.01f;

Transform& PlaceOf(const Collider& collider, const RigidBody* body) {
  return *(body ? body->GetTransform() : collider.GetTransform());
}

}  // namespace

template <class Argument>
struct Touches::Hook {
  Component::HookKind hook;
  const char* name;
  void (Component::*call)(Argument);
};
// Indexed by Touch::state, so the order must match that enum. Gone has no entry and has to be
// ruled out before.
const Touches::Hook<const Contact&> Touches::kContactHooks[] = {
    {Component::ContactBegin, "OnContactBegin", &Component::OnContactBegin},
    {Component::ContactStay, "OnContactStay", &Component::OnContactStay},
    {Component::ContactEnd, "OnContactEnd", &Component::OnContactEnd}};
const Touches::Hook<Collider&> Touches::kTriggerHooks[] = {
    {Component::TriggerBegin, "OnTriggerBegin", &Component::OnTriggerBegin},
    {Component::TriggerStay, "OnTriggerStay", &Component::OnTriggerStay},
    {Component::TriggerEnd, "OnTriggerEnd", &Component::OnTriggerEnd}};

// Contacts come before triggers, then ids decide, so the order of hooks does not hang on the order
// of Bullet's manifolds.
bool Touches::Touch::IsBefore(const Touch& other) const {
  if (isTrigger != other.isTrigger) return other.isTrigger;
  return ids[0] != other.ids[0] ? ids[0] < other.ids[0] : ids[1] < other.ids[1];
}

void Touches::Update(btDispatcher& dispatcher) {
  m_Found.clear();
  btPersistentManifold* const* manifolds = dispatcher.getInternalManifoldPointer();
  for (int i = 0, count = dispatcher.getNumManifolds(); i < count; ++i) {
    const btPersistentManifold& manifold = *manifolds[i];
    // One touch at most for each manifold. Of the distances 0.02, 0.004 and -0.01 the first is too
    // far and the last wins.
    const btManifoldPoint* deepest = nullptr;
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      if (point.getDistance() < (deepest ? deepest->getDistance() : kTouchingGap)) deepest = &point;
    }
    if (!deepest) continue;
    Collider* a = Contacts::ColliderOf(*manifold.getBody0(), deepest->m_index0);
    Collider* b = Contacts::ColliderOf(*manifold.getBody1(), deepest->m_index1);
    Vector3 normal = FromBullet(deepest->m_normalWorldOnB);
    // The lower id comes first, so that a pair looks the same in each step whichever way round
    // Bullet has it. The normal turns with it and keeps pointing towards a.
    if (a->Id() > b->Id()) {
      std::swap(a, b);
      normal = -normal;
    }
    m_Found.push_back(
        {a, b, {a->Id(), b->Id()}, a->isTrigger || b->isTrigger, FromBullet(deepest->getPositionWorldOnB()), normal});
  }
  std::sort(m_Found.begin(), m_Found.end(), [](const Touch& x, const Touch& y) { return x.IsBefore(y); });

  // Both lists are in the same order.
  m_Merged.clear();
  // Ends have had their telling. A forgotten pair that still touches counts as newly found.
  std::erase_if(m_Touches, [](const Touch& touch) { return touch.state == Touch::Ends || touch.state == Touch::Gone; });
  auto former = m_Touches.begin();
  // The copy keeps its old point and normal, so an end hook gets those of the last time the pair
  // was found.
  auto endFormer = [&] {
    former->state = Touch::Ends;
    m_Merged.push_back(*former++);
  };
  // With 1-2 and 3-4 before and 3-4 and 5-6 now, 1-2 ends, 3-4 stays and 5-6 goes in as found.
  for (Touch& found : m_Found) {
    while (former != m_Touches.end() && former->IsBefore(found)) endFormer();
    if (former != m_Touches.end() && former->IsSamePair(found)) {
      found.state = Touch::Stays;
      ++former;
    }
    m_Merged.push_back(found);
  }
  while (former != m_Touches.end()) endFormer();
  std::swap(m_Touches, m_Merged);
}

// Marks instead of erasing, because Tell and Call may hold references into the list. Such a touch
// gets no end hook.
void Touches::Forget(const Collider& collider) {
  for (Touch& touch : m_Touches)
    if (touch.a == &collider || touch.b == &collider) touch.state = Touch::Gone;
}

void Touches::Tell() {
  const Life& life = *Life::Current;
  for (const Touch& touch : m_Touches) {
    if (touch.state == Touch::Gone) continue;
    if (!life.IsUsed(touch.isTrigger ? kTriggerHooks[touch.state].hook : kContactHooks[touch.state].hook)) continue;
    auto tell = touch.isTrigger ? &Touches::TellTrigger : &Touches::TellContact;
    (this->*tell)(touch, *touch.a, *touch.b);
    (this->*tell)(touch, *touch.b, *touch.a);
  }
}

void Touches::TellContact(const Touch& touch, Collider& own, Collider& other) {
  // Points towards the collider that is being told, so the second side gets it reversed.
  Vector3 normal = &own == touch.a ? touch.normal : -touch.normal;
  Contact contact{&own, &other, other.m_Body, &PlaceOf(other, other.m_Body), touch.point, normal};
  Call<const Contact&>(touch, kContactHooks, PlaceOf(own, own.m_Body), contact);
}

void Touches::TellTrigger(const Touch& touch, Collider& own, Collider& other) {
  Transform& body = PlaceOf(own, own.m_Body);
  Call<Collider&>(touch, kTriggerHooks, *own.GetTransform(), other);
  // A trigger on a child of its body is told on both objects, one on the body's own object just
  // once.
  if (&body != own.GetTransform()) Call<Collider&>(touch, kTriggerHooks, body, other);
}

// Disabled components are told, too. A hook may end or disable anyone: then the touch is gone.
template <class Argument>
void Touches::Call(const Touch& touch, const Hook<Argument>* hooks, Transform& target, Argument argument) {
  // The other side's hooks, or those of the trigger's own object, may have ended the touch
  // already.
  if (touch.state == Touch::Gone) return;
  const Hook<Argument>& hook = hooks[touch.state];
  Object& object = *target.GetObject();
  // The size is read anew each time, as hooks may add or remove components.
  for (size_t i = 0; i < object.Components().size() && touch.state != Touch::Gone;) {
    Component& component = *object.Components()[i];
    if (component.Overrides(hook.hook) && !component.IsEnding()) {
      try {
        (component.*hook.call)(argument);
      } catch (...) { HookList::LogHookFault(hook.name, component); }
    }
    // If another component has moved into this place, i stays, or that one would be skipped. Only
    // addresses are compared.
    if (i < object.Components().size() && object.Components()[i] == &component) ++i;  // unless it has ended itself
  }
}

}  // namespace engine
