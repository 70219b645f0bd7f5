#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"

class btDispatcher;

namespace engine {

// Which colliders touch, and the hooks that tell of it.
class Touches {
 public:
  void Update(btDispatcher& dispatcher);  // after the simulation
  void Tell();
  void Forget(const Collider& collider);

 private:
  struct Touch {
    Collider* a;  // the older one
    Collider* b;
    int ids[2];  // theirs
    bool isTrigger;
    Vector3 point, normal;  // towards a
    enum State { Begins, Stays, Ends, Gone } state = Begins;

    bool IsBefore(const Touch& other) const;
    bool IsSamePair(const Touch& other) const { return a == other.a && b == other.b && isTrigger == other.isTrigger; }
  };

  template <class Argument>
  struct Hook;
  static const Hook<const Contact&> kContactHooks[];  // by state
  static const Hook<Collider&> kTriggerHooks[];

  void TellContact(const Touch& touch, Collider& own, Collider& other);
  void TellTrigger(const Touch& touch, Collider& own, Collider& other);
  template <class Argument>
  void Call(const Touch& touch, const Hook<Argument>* hooks, Transform& target, Argument argument);

  std::vector<Touch> m_Touches, m_Found, m_Merged;  // solid ones first, then by age
};

}  // namespace engine
