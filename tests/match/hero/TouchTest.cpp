/*
 * Puts one hero on a stage with enemies, team mates and loose props and checks what he aims at,
 * what his hands hold and whom his blows hurt. Hands and aim are driven directly, through
 * AttachJoint and FindTargets, or through the hero's input with time running. Props and body parts
 * are both interactable objects, so they compete as targets and as things to hold. Heroes are told
 * apart by team: the main one is in team 1, and a mate is neither aimed at nor hurt by his throws.
 */
#include "match/hero/AimDriver.h"
#include "match/hero/HostileCollider.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/GrabAction.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "support/TestWorld.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

// What heroes aim at, hold and strike.
struct TouchTest : TestWorld, HeroStage {
  Hero& hero = AddHero({0, 0.01f, 0}, 0, "h_panda", 1);

  Hero& AddOther(Vector3 position, uint8_t team) { return AddHero(position, 180, "h_wolf", team); }
  InteractableObject* AddProp(Vector3 position, Category category = Category::Prop) {
    Object* prop = NewObject("Prop");
    prop->GetTransform()->SetPosition(position);
    prop->AddComponent<BoxCollider>()->size = Vector3(0.4f);
    prop->AddComponent<RigidBody>()->mass = 50;
    auto* interactable = prop->AddComponent<InteractableObject>();
    interactable->category = category;
    return interactable;
  }
  // Says whether the hand ended up with just what was asked for, since AttachJoint may refuse.
  // Without an object the grab stands for a wall: a joint, but nothing held.
  bool Grab(HandSide side, RigidBody* body, InteractableObject* object) {
    // The hands have different types, so the cast gives both branches a common one.
    BodyPart& hand = side == HandSide::Left ? hero.Body->LeftHand : static_cast<BodyPart&>(hero.Body->RightHand);
    hero.Body->AttachJoint(side, hand.trans->GetObject(), body, object);
    const Ref<InteractableObject>& held =
        side == HandSide::Left ? hero.Body->leftGrabObject : hero.Body->rightGrabObject;
    bool holds = side == HandSide::Left ? hero.Body->hasLeftGrabJoint : hero.Body->hasRightGrabJoint;
    return holds && held == object;
  }
  bool Grab(HandSide side, InteractableObject* object) { return Grab(side, object->rigid.Get(), object); }
};

TEST_F(TouchTest, AimsAtEnemiesAndThings) {
  Run(0.1);
  AimDriver& aim = *hero.Targeting;
  Hero &enemy = AddOther({0, 0.01f, 3}, 2), &mate = AddOther({0, 0.01f, 1}, 1);
  Run(0.1);
  aim.FindTargets();
  ASSERT_TRUE(aim.Target());
  // The mate is nearer, at 1 against 3, but is of the hero's own team.
  EXPECT_TRUE(aim.Target() == enemy.Body->Breast.controller);

  enemy.Body->LeftKnee.controller->property = Property::Empty;  // could be aimed at
  enemy.Body->LeftKnee.controller->priotity = Priority::High;
  aim.FindTargets();
  EXPECT_TRUE(aim.Target() == enemy.Body->LeftKnee.controller);

  EXPECT_TRUE(AimDriver::AddToIgnored(&enemy));
  EXPECT_FALSE(AimDriver::AddToIgnored(&enemy));
  aim.FindTargets();
  EXPECT_FALSE(aim.HasTarget);
  InteractableObject* prop = AddProp({0, 1, 2});
  aim.FindTargets();
  EXPECT_TRUE(aim.Target() == prop);
  DestroyNow(prop->GetObject());
  // Dropped with the object itself, without another search.
  EXPECT_FALSE(aim.HasTarget);
  EXPECT_TRUE(AimDriver::RemoveFromIgnored(&enemy));
  EXPECT_FALSE(AimDriver::RemoveFromIgnored(&enemy));

  // The one who lies there is spared for another who stands near.
  aim.SetTarget(enemy.Body->Breast.controller.Get());
  Ref<InteractableObject> target;
  EXPECT_TRUE(aim.FindHitTarget(target) && target == enemy.Body->Breast.controller);
  enemy.Movement->ragdoll->SetState(HeroState::Unconscious);
  EXPECT_FALSE(aim.FindHitTarget(target));
  Hero& second = AddOther({1.5f, 0.01f, 0}, 2);
  Run(0.1);
  EXPECT_TRUE(aim.FindHitTarget(target) && target == second.Body->Head.controller);
  EXPECT_TRUE(mate.IsReady());
}

TEST_F(TouchTest, HandsAgreeOnWhatTheyHold) {
  Hero &enemy = AddOther({0, 0.01f, 1}, 2), &other = AddOther({1, 0.01f, 1}, 3);
  InteractableObject *crate = AddProp({0, 5, 0}), *barrel = AddProp({2, 5, 0});
  barrel->priotity = Priority::High;
  Run(0.1);
  auto part = [](BodyPart& part) { return part.controller.Get(); };
  int attached = 0;
  BodyParts::OnJointAttached->Add([&](Hero*, HandSide, InteractableObject*) { ++attached; });

  EXPECT_TRUE(Grab(HandSide::Left, nullptr, nullptr));  // a wall
  EXPECT_TRUE(Grab(HandSide::Right, crate));            // lets the wall go
  EXPECT_FALSE(hero.Body->hasLeftGrabJoint);
  // A wall counts less than a thing, so it can't take the place of the crate in the other hand.
  EXPECT_FALSE(Grab(HandSide::Left, nullptr, nullptr));
  EXPECT_TRUE(Grab(HandSide::Left, barrel));  // matters more
  EXPECT_FALSE(hero.Body->hasRightGrabJoint);
  EXPECT_FALSE(Grab(HandSide::Right, crate));
  EXPECT_TRUE(Grab(HandSide::Right, part(enemy.Body->LeftArm)));  // an enemy goes before all things
  EXPECT_FALSE(hero.Body->hasLeftGrabJoint);
  EXPECT_FALSE(Grab(HandSide::Left, crate));
  // Both hands may hold parts of the same enemy; neither makes the other let go.
  EXPECT_TRUE(Grab(HandSide::Left, part(enemy.Body->RightArm)));
  EXPECT_TRUE(enemy.Status->LiftedBy.CurrentlyPickedUpBy == &hero);
  EXPECT_TRUE(hero.Body->leftGrabComponent == enemy.Body->RightArm.controller.Get());
  // Five grabs succeeded above, but the event came only four times.
  EXPECT_EQ(attached, 4);

  enemy.Movement->ragdoll->SetState(HeroState::Unconscious);
  hero.Body->DetachJoint(HandSide::Left);
  // The right hand still has him, so he counts as lifted until that one opens too.
  EXPECT_TRUE(enemy.Status->LiftedBy.CurrentlyPickedUpBy == &hero);
  hero.Body->DetachJoint(HandSide::Right);
  EXPECT_TRUE(enemy.Status->LiftedBy.PreviouslyDroppedUpBy == &hero);
  EXPECT_FALSE(enemy.Status->LiftedBy.CurrentlyPickedUpBy);
  Frame();
  EXPECT_GT(enemy.Body->Breast.rigid->Velocity().z, 3);  // thrown away
  EXPECT_TRUE(other.IsReady());
}

TEST_F(TouchTest, OfSeveralLiftersTheLastToLetGoCounts) {
  Hero &first = AddOther({0, 0.01f, 1}, 2), &second = AddOther({1, 0.01f, 1}, 3);
  using enum HandSide;
  LiftedByInfo lifted;
  lifted.SetPickedUpBy(&first, Left);
  lifted.SetPickedUpBy(&second, Right);
  EXPECT_TRUE(lifted.CurrentlyPickedUpBy == &second);
  // The first hero has held on all the time, so he is current again and nobody is noted as the one
  // who dropped it.
  lifted.SetDroppedBy(&second, Right);
  EXPECT_TRUE(lifted.CurrentlyPickedUpBy == &first) << "who only tugged at it takes nothing from him";
  EXPECT_FALSE(lifted.PreviouslyDroppedUpBy);
  lifted.SetPickedUpBy(&second, Left);
  // Now the earlier holder leaves and the later one stays current; only the last release fills
  // PreviouslyDroppedUpBy.
  lifted.SetDroppedBy(&first, Left);
  EXPECT_TRUE(lifted.CurrentlyPickedUpBy == &second);
  lifted.SetDroppedBy(&second, Left);
  EXPECT_TRUE(lifted.PreviouslyDroppedUpBy == &second);
  EXPECT_FALSE(lifted.CurrentlyPickedUpBy);
}

TEST_F(TouchTest, LiftsWhatItReachesForAndDropsIt) {
  // The box is 0.4 high, so its centre at 0.21 leaves it 0.01 above the ground.
  InteractableObject* crate = AddProp({0, 0.21f, 0.8f});
  Run(2);  // until it aims, which begins at a random time
  EXPECT_FALSE(hero.Body->HoldsSomething());
  hero.Input->Lift.Set(true);
  Run(1.2);
  EXPECT_TRUE(hero.Body->leftGrabObject == crate && hero.Body->rightGrabObject == crate);
  Stick(hero, 0, -1);
  Run(1);
  EXPECT_TRUE(hero.Body->leftGrabObject == crate && hero.Body->rightGrabObject == crate);
  EXPECT_GT(crate->GetTransform()->Position().y, 0.45f);
  // From z = 0.8 to beyond -1: the crate is carried along as he walks the other way.
  EXPECT_LT(crate->GetTransform()->Position().z, -1);
  hero.Input->Lift.Set(false);
  Frame();
  EXPECT_FALSE(hero.Body->HoldsSomething());

  // Without anything to reach for, hands hold on to the wall that they touch.
  Stick(hero, 0, 0);
  Run(0.5);
  DestroyNow(crate->GetObject());
  // The wall is 0.5 thick and centred 0.75 from him towards -z, so its near face is 0.5 away.
  AddGround(At(hero) + Vector3(0, 2, -0.75f), {4, 4, 0.5f});
  Stick(hero, 0, -1);  // it may stand a little away from it, or askew
  hero.Input->Lift.Set(true);
  Run(1);
  EXPECT_TRUE(hero.Body->HoldsSomething());
  EXPECT_FALSE(hero.Body->leftGrabObject || hero.Body->rightGrabObject);
}

TEST_F(TouchTest, HandsLetGoOfWhatIsGone) {
  InteractableObject* crate = AddProp({0, 5, 0.8f});
  Run(0.1);
  EXPECT_TRUE(Grab(HandSide::Left, crate));
  // Lift stays pressed, so it can only be the loss of the crate that opens the hand.
  hero.Input->Lift.Set(true);
  DestroyNow(crate->GetObject());
  Run(0.12);
  EXPECT_FALSE(hero.Body->hasLeftGrabJoint);
}

TEST_F(TouchTest, StrikesWithHarmfulPartsOnly) {
  Hero& enemy = AddOther({0, 0.01f, 0.75f}, 2);
  Run(1);
  auto strike = [&] {
    // Four frames back, then 14 forward. The way is worked out anew each frame because both bodies
    // move.
    for (int i = -4; i < 14; ++i) {  // the fist goes back first
      Vector3 way = Normalized(enemy.Body->Breast.Position() - hero.Body->RightHand.Position());
      hero.Body->RightHand.Push(way * (i < 0 ? -10 : 10));
      Frame();
    }
    return hero.Body->RightHand.controller->lastDamageTimestamp;
  };
  // The stamp stays 0: the same fist does no damage until its part is marked Harmfull.
  EXPECT_EQ(strike(), 0);
  Run(1);
  hero.Body->RightHand.controller->Set(Property::Harmfull, true);
  double first = strike();
  EXPECT_GT(first, 0);
  EXPECT_LT(enemy.Movement->ragdoll->appliedForce, 1);  // it is shaken
}

TEST_F(TouchTest, BlowsKnockBackByTheirKind) {
  Hero& enemy = AddOther({0, 0.01f, 1.5f}, 2);
  Run(1);
  struct Case {
    DamageType type;
    float impulse;  // forwards
  };
  for (Case c : {Case{DamageType::LeftPunch, 150}, {DamageType::Headbutt, 200}, {DamageType::ThrownObject, 190}}) {
    float before = Velocity(enemy).z;
    // A punch of 150 should add 150 * 2.8 / 180 = 2.33 to the speed; the check below turns the
    // gain back into an impulse.
    enemy.Body->Breast.controller->ReceiveDamage(
        DamageInfo::Create(&hero, c.type, DamageFlags::None, 0, hero.Body->LeftHand.controller));
    Frame();
    // The part, the head and the breast get it, the pelvis half of it backwards: 2.8 times for 180 kg.
    EXPECT_NEAR((Velocity(enemy).z - before) * 180 / 2.8f, c.impulse, 20) << EnumText(c.type);
    Run(2);
  }
}

TEST_F(TouchTest, ThrownThingsHurtEnemiesNowAndThen) {
  Hero &enemy = AddOther({0, 0.01f, 3}, 2), &mate = AddOther({3, 0.01f, 0}, 1);
  Run(1);
  InteractableObject* crate = AddProp({0, 5, 0});
  HostileCollider* hostile = HostileCollider::Create(&hero, crate, DamageType::ThrownObject, 4, 2);
  int hits = 0;
  HostileCollider::OnTookDamage->Add([&](HostileCollider*, const DamageInfo&) { ++hits; });
  auto throwAt = [&](Hero& victim) {
    Vector3 breast = victim.Body->Breast.Position();
    // It starts 1.2 in front of the breast and flies at 20, so it arrives after about 0.06 of the
    // 0.2 seconds.
    crate->GetTransform()->SetPosition(breast - Vector3(0, 0, 1.2f));
    crate->rigid->SetVelocity({0, 1, 20});
    Run(0.2);
    return std::exchange(hits, 0);
  };
  EXPECT_EQ(throwAt(mate), 0);
  EXPECT_EQ(throwAt(enemy), 1);
  EXPECT_EQ(throwAt(enemy), 0);  // once in two seconds
  Ref<HostileCollider> kept = hostile;
  Run(2);
  // Made 3 * 0.2 + 2 = 2.6 seconds ago, it has gone by itself; nothing here destroys it.
  EXPECT_FALSE(kept);
}

TEST_F(TouchTest, InteractablesAreFoundByTheirTransform) {
  int things = 0, all = 0;
  for ([[maybe_unused]] InteractableObject& thing : InteractableObject::SpawnedObjectsOnly->ItemsList) ++things;
  for ([[maybe_unused]] InteractableObject& thing : InteractableObject::Spawned->ItemsList) ++all;
  EXPECT_EQ(things, 0);
  // The hero's 18 body parts; they are interactable but not listed among the plain objects.
  EXPECT_EQ(all, 18);
  InteractableObject *near = AddProp({1, 0, 0}), *far = AddProp({5, 0, 0});
  EXPECT_TRUE(InteractableObject::Spawned->Items.Get(near->GetTransform()->Id()) == near);
  EXPECT_EQ(near->groupId, near->GetTransform()->Id());
  EXPECT_EQ(InteractableObject::FindNearest(InteractableObject::SpawnedObjectsOnly->ItemsList, {4, 0, 0}), far);
  DestroyNow(hero.GetObject());
  // The parts leave the lists as the hero is destroyed, though the two props are still there.
  EXPECT_TRUE(BodyPartController::Spawned->ItemsList.IsEmpty());
  EXPECT_TRUE(DamagableObject::Spawned->ItemsList.IsEmpty());
}

}  // namespace
}  // namespace game
