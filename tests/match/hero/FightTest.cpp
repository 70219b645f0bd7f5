/*
 * Lets two heroes fight on the host and checks that attacks, health, hazards, throws and poses
 * come out right on every peer. Each peer's world writes the damage, knock-outs and kills that it
 * hears of into its own story, and ExpectStory compares and empties them all. The host is where
 * the tests press buttons, move bodies or deal damage directly, since it decides and the clients
 * follow. Times matter throughout: many checks lie just before or just after a limit.
 */
#include "FightMatch.h"
#include "match/hero/DeadlyCollider.h"
#include "match/hero/movement/PunchAction.h"
#include "match/net/SpawnPoint.h"

namespace game {
namespace {

// One for each world, so a peer that missed an event, or got it twice, shows up by its own text.
PerWorld<std::string> s_Story;

struct FightTest : FightMatch {
  Hero& ann = Spawn("ann", {0, 0.01f, 0}, 0, 1, {"power_punch", "jump_kick", "throw_objects", "revive_teammates"});
  Hero& bob = Spawn("bob", {0, 0.01f, 0.9f}, 180, 2);

  FightTest() {
    // The heroes come to rest first, and what happens until then stays out of the stories.
    Run(1.5);
    for (Peer& peer : peers) peer.In(&Watch);
  }

  static void Watch() {
    auto name = [](const Ref<PlayerData>& record) { return record ? record->PlayerID().Str() : "nobody"; };
    ModeEventsBase::OnPlayerTookDamage->Add([=](const Hit& hit) {
      *s_Story += Format("{0} {1} {2} {3}; ", name(hit.attacker), EnumText(hit.type), int(hit.flags), hit.amount).Str();
    });
    ModeEventsBase::OnPlayerKnockedOut->Add(
        [=](const Hit& hit) { *s_Story += name(hit.attacker) + " knocks out " + name(hit.victim) + "; "; });
    ModeEventsBase::OnPlayerKilled->Add(
        [=](const Hit& hit) { *s_Story += name(hit.attacker) + " kills " + name(hit.victim) + "; "; });
  }
  void ExpectStory(const char* story) {  // on every peer
    Run(0.1);
    // The story is emptied as it's read, so each call covers just what happened since the one
    // before. The wait above gives the events time to reach the clients.
    for (Peer& peer : peers) EXPECT_EQ(peer.In([] { return std::exchange(*s_Story, ""); }), story);
  }

  static DamageInfo By(Hero& hero, DamageType type, float value) {
    return DamageInfo::Create(&hero, type, DamageFlags::None, value);
  }
};

// ---- Attacks, by their buttons

struct Attack {
  const char* name;
  // A pointer to a member lets the table name a button before there is a hero to press it on.
  DigitalState InputState::*button;
  double held;
  // As Watch writes it: attacker, kind, flags and amount of each hit, in the order they came.
  const char* story;
  bool isFromJump, makesDizzy;
  friend void PrintTo(const Attack& attack, std::ostream* out) { *out << attack.name; }
};

struct AttackTest : FightTest, testing::WithParamInterface<Attack> {};
// Holding Hit for 0.7 seconds gives two hits: the plain punch of 20, then the charged one of 40
// with flag 4. The kick is the same short press as the punch, but made in the air.
INSTANTIATE_TEST_SUITE_P(All, AttackTest,
                         testing::Values(Attack{"Punch", &InputState::Hit, 0.02, "ann RightPunch 0 20; ", false, false},
                                         Attack{"PowerPunch", &InputState::Hit, 0.7,
                                                "ann RightPunch 0 20; ann RightPunch 4 40; ", false, true},
                                         Attack{"Headbutt", &InputState::Dive, 0.1, "ann Headbutt 0 26; ", false,
                                                false},
                                         Attack{"Kick", &InputState::Hit, 0.02, "ann RightKick 0 26; ", true, true}),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(AttackTest, HurtsOnEveryPeer) {
  const Attack& attack = GetParam();
  Run(1);  // until she aims, which begins at a random time
  float health = host.In([&] { return bob.Status->Health(); });
  // She walks slowly towards him, as the blows have to reach his body.
  HeroStage::Stick(ann, 0, 0.6f);
  if (attack.isFromJump) {
    Press(ann.Input->Jump);
    Run(0.14);
  }
  Press((*ann.Input).*attack.button, attack.held);
  Run(0.4);
  ExpectStory(attack.story);
  // A dizzy hero can't move until a later time than now.
  host.In([&] { EXPECT_EQ(bob.Movement->disableUntil > Clock::Now(), attack.makesDizzy); });
  for (Peer& peer : peers)
    EXPECT_EQ(peer.In([&] { return On(peer, bob).Character()->Health(); }),
              host.In([&] { return bob.Status->Health(); }));
  EXPECT_LT(host.In([&] { return bob.Status->Health(); }), health);
  EXPECT_GT(host.In([&] { return ann.Status->Energy(); }), 4);
}

TEST_F(FightTest, TiredHeroesDoNotPunch) {
  host.In([&] { ann.Character()->Data()->HeroConfig->staminaConsumption = 60; });
  int punches = 0;
  // The value is true when a punch starts and false when it ends, so adding it up counts the
  // starts.
  ann.Movement->punching->IsPunching.OnUpdated.Add([&](bool starts) { punches += starts; });
  for (int i = 0; i < 3; ++i) {
    Press(ann.Input->Hit);
    Run(0.35);
  }
  // Three presses within about 1.1 seconds, but at 60 a punch her stamina lasts for one.
  EXPECT_EQ(punches, 1);
  Run(2);  // 12 more each half second, once a second has passed
  Press(ann.Input->Hit);
  EXPECT_EQ(punches, 2);
}

TEST_F(FightTest, BlowsNeedSpeedAndSomeAreCritical) {
  auto strike = [&](float speed) {
    host.In([&] {
      // Set relative to his breast, so the blow has the same speed even when he is still moving
      // from the last one.
      ann.Body->RightHand.rigid->SetVelocity(bob.Body->Breast.rigid->Velocity() + Vector3(0, 0, speed));
      bob.Body->Breast.controller->ReceiveDamage(
          DamageInfo::Create(&ann, DamageType::RightPunch, DamageFlags::None, 0, ann.Body->RightHand.controller));
    });
    Run(0.02);
  };
  strike(0.2f);
  host.In([&] { EXPECT_GT(HeroStage::Velocity(bob).z, 1); });  // pushed away all the same
  ExpectStory("");
  host.In([&] { ann.Character()->Data()->HeroConfig->critChance = {1, 1}; });  // every other one
  strike(5);
  ExpectStory("ann RightPunch 0 20; ");
  strike(5);
  // Flag 2 marks the critical blow, which hurts three times as much: 3 * 20 = 60.
  ExpectStory("ann RightPunch 2 60; ");
  host.In([&] { EXPECT_GT(bob.Movement->disableUntil, Clock::Now()); });
}

// ---- Vitals

TEST_F(FightTest, CountsWhatReallyHurts) {
  host.In([&] {
    StatusHandler& status = *bob.Status;
    float whole = status.maxHealth;
    status.AddDamage(By(ann, DamageType::Magic, 0.4f));  // too little to be remembered
    status.AddDamage(By(ann, DamageType::Magic, 10));
    status.AddDamage(By(ann, DamageType::Magic, 10));  // at once by the same one
    // 0.4 + 10. The second 10 is dropped, as the same aggressor had struck at that very moment.
    EXPECT_NEAR(status.Health(), whole - 10.4f, 0.01f);
    status.AddDamage(DamageInfo::Create({}, DamageType::Magic, DamageFlags::None, 5));
    // Has to be thrown away: a health that became NaN would stay so, and comparisons with it would
    // fail.
    status.AddDamage(By(ann, DamageType::Magic, NAN));
    // The 5 without an aggressor count: 10.4 + 5 = 15.4.
    EXPECT_NEAR(status.Health(), whole - 15.4f, 0.01f);
    status.ignoreDamageUntil = Clock::Now() + 1;
    status.AddDamage(DamageInfo::Create({}, DamageType::Magic, DamageFlags::None, 5));
    EXPECT_NEAR(status.Health(), whole - 15.4f, 0.01f);
  });
  // He lost 15.4 in all, but the story has just the 10: neither the 0.4 nor the 5 from nobody is
  // told.
  ExpectStory("ann Magic 0 10; ");
  host.In([&] {
    StatusHandler& status = *bob.Status;
    // He still ignores damage at this time, as just 0.1 of the 1 second has passed.
    status.AddDamage(By(ann, DamageType::KnockOutCollider, 0));  // hazards don't ask
    // A second time changes nothing, so the story below has one knock-out and one kill.
    status.AddDamage(By(ann, DamageType::KnockOutCollider, 0));
    status.AddDamage(By(ann, DamageType::DeadlyCollider, 0));
    status.AddDamage(By(ann, DamageType::DeadlyCollider, 0));
    EXPECT_EQ(status.Health(), 0);
  });
  ExpectStory("ann knocks out bob; ann kills bob; ");
}

TEST_F(FightTest, HealsAfterAWhileWithoutFighting) {
  host.In([&] { bob.Status->AddDamage(By(ann, DamageType::Magic, 100)); });
  auto healed = [&] { return host.In([&] { return (bob.Status->Health() / bob.Status->maxHealth); }); };
  float hurt = healed();
  // Healing must not have begun just before 3 seconds without a fight.
  Run(2.9);
  EXPECT_EQ(healed(), hurt);
  Run(2.2);
  // 5.1 seconds after the blow, about two of them were spent healing. The tolerance is half a
  // second's worth.
  EXPECT_NEAR(healed(), hurt + 0.2f, 0.051f);  // a tenth each second
}

TEST_F(FightTest, WakesByJumpingOrByAMate) {
  host.In([&] { bob.Status->KnockOut(By(ann, DamageType::Magic, 0)); });
  ExpectStory("ann knocks out bob; ");
  for (Peer& peer : peers)
    EXPECT_EQ(peer.In([&] { return On(peer, bob).Character()->HealthState(); }), HealthState::Unconscious);
  // He holds the button to get up by himself, and comes back with half his health.
  host.In([&] { bob.Input->Jump.Set(true); });
  Run(3);
  host.In([&] { EXPECT_NEAR(bob.Status->Health() / bob.Status->maxHealth, 0.5f, 0.05f); });

  // The other one changes sides and helps.
  host.In([&] {
    // Released, so that this time he can't wake by his own effort.
    bob.Input->Jump.Set(false);
    bob.Character()->Data()->SetTeamID(1);
    // Setting the health isn't a knock-out, so the change of state is raised by hand below.
    bob.Status->SetHealth(0);
    HeroStage::Stick(ann, 0, 0.5f);
    ModeEventsBase::RaiseOnHealthStateChange(bob.Character(), HealthState::Unconscious);
  });
  Run(0.5);
  // She stops beside him, as she would otherwise walk on past him.
  host.In([&] { HeroStage::Stick(ann, 0, 0); });
  Run(0.5);
  for (Peer& peer : peers) EXPECT_TRUE(peer.In([&] { return On(peer, bob).Character()->IsBeingRevived(); }));
  // 1.7 seconds more are enough to finish the reviving that every peer has just seen under way.
  Run(1.7);
  for (Peer& peer : peers) {
    EXPECT_EQ(peer.In([&] { return On(peer, bob).Character()->HealthState(); }), HealthState::Healthy);
    EXPECT_FALSE(peer.In([&] { return On(peer, bob).Character()->IsBeingRevived(); }));
  }
  host.In([&] { EXPECT_TRUE(HeroStage::IsUpright(bob)); });
}

// ---- Hazards

struct HazardTest : FightTest {
  // A box with sides of 1 at a place relative to the ring. Whoever touches it suffers the action.
  DeadlyCollider& AddHazard(Vector3 place, HeroStatusAction action) {
    return host.In([&]() -> DeadlyCollider& {
      BoxCollider* box = HeroStage::AddGround(ring + place, Vector3(1));
      auto* hazard = box->GetObject()->AddComponent<DeadlyCollider>();
      hazard->OnPlayerEntered = action;
      return *hazard;
    });
  }
};

TEST_F(HazardTest, CreditsWhoBroughtTheVictimThere) {
  host.In([&] {
    StatusHandler& status = *bob.Status;
    double now = Clock::Now();
    auto credited = [&] { return status.WhoBroughtItIntoDanger(); };
    EXPECT_FALSE(credited());
    status.LastDamage.aggressor = &ann;
    // Who hurt him last gets the credit for 3 seconds: 2.9 is within that, 3.1 is not.
    status.LastHealthDamageTimestamp = now - 2.9;
    EXPECT_TRUE(credited() == &ann);
    status.LastHealthDamageTimestamp = now - 3.1;
    EXPECT_FALSE(credited());
    status.LiftedBy.PreviouslyDroppedUpBy = &ann;
    // Who dropped him gets it for 10 seconds, even when the damage is too long ago.
    status.LiftedBy.PrevDroppedTimestamp = now - 9.9;
    EXPECT_TRUE(credited() == &ann);
    status.IndirectlyAttackedBy.SetAggressor(&bob);
    // An indirect attack comes before the drop. Once it's cleared, the dropper is credited again.
    EXPECT_TRUE(credited() == &bob);
    status.IndirectlyAttackedBy.Aggressor = nullptr;
    EXPECT_TRUE(credited() == &ann);
    // Made fresh, because 9.9 seconds would run out while he walks to the hazards below.
    status.LiftedBy.PrevDroppedTimestamp = now;
  });
  AddHazard({0, 0.3f, 1.8f}, HeroStatusAction::KnockOut);
  host.In([&] { HeroStage::Stick(bob, 0, 1); });
  Run(1);
  ExpectStory("ann knocks out bob; ");
  // Placed around him where he lies now. AddHazard adds the ring, so it's taken off here.
  AddHazard(host.In([&] { return HeroStage::At(bob) - ring + Vector3(0, 0.5f, 0); }), HeroStatusAction::Kill);
  Run(0.2);
  ExpectStory("ann kills bob; ");
}

TEST_F(HazardTest, MayNeedSpeedAndFling) {
  auto* car = host.In([&] {
    BoxCollider* box = HeroStage::AddGround(ring + Vector3(0, 1.2f, 4), Vector3(1));
    auto* body = box->GetObject()->AddComponent<RigidBody>();
    // Gravity and blows don't move a kinematic body, so it goes just where drive puts it.
    body->SetKinematic(true);
    auto* hazard = box->GetObject()->AddComponent<MovingDeadlyCollider>();
    hazard->limitVelocity = true;
    hazard->velocityRange = {5, 10};
    hazard->OnPlayerEntered = HeroStatusAction::KnockOut;
    hazard->forceValue = 10;
    hazard->forceDirection = {1, 0.5f, 0};
    return body;
  });
  auto drive = [&](float speed, double seconds) {
    for (double t = 0; t < seconds; t += 0.02) {
      // At speed 8 each step covers 0.16. In 0.35 seconds 18 steps bring the box from z 4 to about
      // 1.1, right up to bob at 0.9.
      host.In([&] { car->MoveTo(car->GetTransform()->Position() - Vector3(0, 0, speed * 0.02f)); });
      Run(0.02);
    }
  };
  // The length of the velocity counts and not its direction, and the lower limit itself is within
  // the range.
  EXPECT_TRUE(DeadlyCollider::InRangeMagnitude(5, 10, {0, 0, -5}) &&
              !DeadlyCollider::InRangeMagnitude(5, 10, {0, 4.9f, 0}));
  drive(8, 0.35);
  // Nobody had attacked or carried him before, so there is no one to credit.
  ExpectStory("nobody knocks out bob; ");
  // The car comes along z, so a move along x can only stem from the hazard's own force.
  host.In([&] { EXPECT_GT(HeroStage::At(bob).x, 0.5f); });
}

// ---- Carrying and throwing

struct ThrowTest : FightTest {
  void ThrowIt() {
    peers[1].ExpectLine("Client does not have a UI Controller");  // whose buttons would be let go
    host.In([&] { ann.Input->Lift.Set(true); });
    // Long enough for both hands to get hold, as a throw needs something in them.
    Run(1.2);
    host.In([&] { EXPECT_TRUE(ann.Body->leftGrabObject && ann.Body->rightGrabObject); });
    Press(ann.Input->Hit);
    Run(1);
    host.In([&] {
      EXPECT_FALSE(ann.Body->HoldsSomething());
      ann.Input->Lift.Set(false);
    });
  }
};

TEST_F(ThrowTest, CratesFlyAtEnemies) {
  host.In([&] {
    // All parts move by the same amount, so he keeps his pose. The crate takes his place in front
    // of her.
    for (BodyPart* part : bob.Body->All) part->trans->SetPosition(part->Position() + Vector3(2, 0, 5));
    net::NetworkServer::Spawn(
        Clone(Resources::Load<Object>("Prefabs/Props/Crate"), ring + Vector3(0, 0.27f, 0.9f), Quaternion()));
  });
  ThrowIt();
  // He now stands about 19 degrees off the line she faces, so the crate has to be aimed at him to
  // hit.
  ExpectStory("ann ThrownObject 0 40; ");
}

TEST_F(ThrowTest, HandsLetGoOfWhatIsPutBack) {
  NetworkSceneObject* crate = host.In([&] {
    for (BodyPart* part : bob.Body->All) part->trans->SetPosition(part->Position() + Vector3(2, 0, 5));
    auto* prop = Clone(Resources::Load<NetworkSceneObject>("Prefabs/Rooftop/Crate"), ring + Vector3(0, 0.27f, 0.9f),
                       Quaternion());
    net::NetworkServer::Spawn(prop->GetObject());
    ann.Input->Lift.Set(true);
    return prop;
  });
  Run(1.2);
  const Vector3 place = host.In([&] {
    EXPECT_TRUE(ann.Body->HoldsSomething());
    // Far from her hands, so that a grip that outlasts the reset would pull at her.
    crate->SetInitialState({.position = ring + Vector3(10, 0.27f, 0)});
    crate->ResetState();
    EXPECT_FALSE(ann.Body->HoldsSomething());
    return HeroStage::At(ann);
  });
  Run(0.3);
  // If a hand still held on, the crate would have dragged her along.
  host.In([&] { EXPECT_LT(Distance(HeroStage::At(ann), place), 0.5); });
}

TEST_F(ThrowTest, UnconsciousHeroesFlyWhereTheThrowerGoes) {
  host.In([&] { bob.Status->KnockOut(By(ann, DamageType::Magic, 0)); });
  Run(1);
  ThrowIt();
  host.In([&] {
    EXPECT_GT(Distance(HeroStage::At(bob), HeroStage::At(ann)), 2);
    // It's this record that credits her if he lands in a hazard soon after.
    EXPECT_TRUE(bob.Status->LiftedBy.PreviouslyDroppedUpBy == &ann);
  });
}

// ---- Copies and sizes

TEST_F(FightTest, EveryPeerSeesTheSamePose) {
  auto pose = [&](Peer& peer, Hero& hero) {
    return peer.In([&] {
      std::vector<std::pair<Vector3, Quaternion>> bones;
      // The bones that are drawn, in the same order on each peer, so they can be compared one by
      // one.
      for (const Ref<Transform>& bone : On(peer, hero).Syncher()->RenderRig->All)
        bones.push_back({bone->Position(), bone->Rotation()});
      return bones;
    });
  };
  auto expectSame = [&](float distance, float angle) {
    for (Hero* hero : {&ann, &bob})
      for (size_t i = 1; i < peers.size(); ++i) {
        auto here = pose(host, *hero), there = pose(peers[i], *hero);
        for (size_t bone = 0; bone < here.size(); ++bone) {
          EXPECT_LT(Distance(here[bone].first, there[bone].first), distance) << "peer " << i << " bone " << bone;
          EXPECT_LT(Angle(here[bone].second, there[bone].second), angle) << "peer " << i << " bone " << bone;
        }
      }
  };
  // Both stand still here, so the clients have caught up and the limits can be tight.
  expectSame(0.03f, 10);
  HeroStage::Stick(ann, -1, 0);
  Run(1);
  expectSame(0.35f, 60);  // a moment late
  Press(ann.Input->Hit);
  Run(0.16);
  float fist = peers[1].In([&] { return On(peers[1], ann).Syncher()->RenderRig->rightHand->LocalScale().x; });
  // In the middle of a punch the fist is drawn 2.5 times as big, and the clients have to show that
  // too.
  EXPECT_NEAR(fist, 2.5f, 0.1f);
}

}  // namespace
}  // namespace game
