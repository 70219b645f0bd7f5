#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "foundation/core/Flags.h"
#include "foundation/core/ObjectContainer.h"
#include "match/hero/BodyOrgan.h"

namespace game {

enum class Category : int { Unset = 0, Empty = 2, Prop = 4, Body = 8, Other = 16 };
ENUM_NAMES(Category, Unset, Empty, Prop, Body, Other)

enum class Priority : int { Unset = 0, Empty = 2, Low = 4, Medium = 8, High = 16 };
ENUM_NAMES(Priority, Unset, Empty, Low, Medium, High)

enum class Property : int {  // flags
  Unset = 0,
  Empty = 2,
  Harmfull = 4,  // it strikes at present
  CantGrab = 8,
  CantHit = 16,
  TargetingIgnore = 32,  // nobody aims at it
  NotThrowable = 64,
};
ENUM_NAMES(Property, Unset, Empty, Harmfull, CantGrab, CantHit, TargetingIgnore, NotThrowable)
constexpr Property operator|(Property a, Property b) { return Property(int(a) | int(b)); }
constexpr Property operator&(Property a, Property b) { return Property(int(a) & int(b)); }
constexpr Property operator~(Property a) { return Property(~int(a)); }

// Whatever heroes can aim at, grab or hit: the parts of other heroes, props, balls, switches.
class InteractableObject : public Component {
  DESCRIBED(InteractableObject, Component)

 public:
  static inline PerWorld<ObjectContainer<InteractableObject>> Spawned;
  static inline PerWorld<ObjectContainer<InteractableObject>> SpawnedObjectsOnly;  // without parts of bodies
  static inline PerWorld<Event<InteractableObject*>> OnDestroyed;

  FIELD(category, Category) = Category::Empty;
  FIELD(priotity, Priority) = Priority::Empty;
  FIELD(property, Property) = Property::Empty;
  FIELD(radius, float) = 0.1f;
  FIELD(groupId, int) = 0;  // what belongs together, as a hero's parts do; 0: itself alone
  FIELD(organ, BodyOrgan) = BodyOrgan::Empty;

  Ref<Transform> trans, rootTrans;
  Ref<RigidBody> rigid;
  Ref<Collider> coll;  // the first on it or below
  bool hasRigidbody = false, hasCollider = false;
  int InstanceID = 0, RootInstanceID = 0;  // of the two transforms

  bool Has(Property flag) const { return IsFlagSet(property, flag); }
  void Set(Property flag, bool on) { property = on ? property | flag : property & ~flag; }

  template <class Items>
  static auto* FindNearest(const Items& collection, Vector3 worldPosition) {  // the first of equals; null for none
    decltype(&*collection.begin()) nearest = nullptr;
    float least = INFINITY;
    for (auto& item : collection) {
      float distance = LengthSquared(item.GetTransform()->Position() - worldPosition);
      if (distance < least) nearest = &item, least = distance;
    }
    return nearest;
  }

  void OnCreate() override { Initialize(); }
  virtual void Initialize();  // again after its settings have changed
  void OnDestroying() override;
};

}  // namespace game
