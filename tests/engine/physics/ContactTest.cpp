/*
 * Checks what components are told about contacts and triggers, and which colliders meet at all.
 * Feeler sits on an object and turns the begin and end hooks it receives into a string; a test
 * runs the world for a while and compares that string with the events it expects, in order.
 * Reading it through Told also empties it, so a comparison covers only the time since the last
 * one. Feeler can also run an action from within a begin hook, which is how changes to the scene
 * during event delivery are tried.
 */
#include "PhysicsTest.h"

namespace engine {
namespace {

// Writes down what it is told: "+Ball" begins, "-Ball" ends; triggers in brackets.
class Feeler : public Component {
  DESCRIBED(Feeler, Component)

 public:
  std::string told;
  std::vector<Contact> contacts;
  int stays = 0;
  std::function<void(Collider& other)> act;

  void OnContactBegin(const Contact& contact) override {
    EXPECT_NEAR(Length(contact.normal), 1, 1e-4f);
    contacts.push_back(contact);
    // Noted before act runs, because act may destroy this very component; after act the hook
    // touches no member.
    Note('+' + contact.other->Name().Str());
    if (act) act(*contact.other);
  }
  void OnContactStay(const Contact& contact) override { ++stays; }
  void OnContactEnd(const Contact& contact) override { Note('-' + contact.other->Name().Str()); }
  void OnTriggerBegin(Collider& other) override {
    Note("(+" + other.Name().Str() + ')');
    if (act) act(other);
  }
  void OnTriggerStay(Collider& other) override { ++stays; }
  void OnTriggerEnd(Collider& other) override { Note("(-" + other.Name().Str() + ')'); }

  std::string Told() { return std::exchange(told, ""); }

 private:
  void Note(const std::string& what) { told += (told.empty() ? "" : " ") + what; }
};
REGISTER(Feeler);

struct ContactTest : PhysicsTest {
  // Where the feeler sits matters: on a body's object it hears for all of the body's colliders, on
  // a child collider's object it hears of triggers but not of contacts.
  Feeler* Feel(Component* component) { return component->GetObject()->AddComponent<Feeler>(); }
  SphereCollider* Zone(Vector3 position, float radius, Below parent = {}) {
    auto zone = Put<SphereCollider>("Zone", position, "Default", parent);
    zone->isTrigger = true;
    zone->radius = radius;
    return zone;
  }
};

TEST_F(ContactTest, BothSidesAreTold) {
  Feeler* floor = Feel(Floor());
  RigidBody* ball = Ball({0, 1, 0});
  Feeler* feeler = Feel(ball);
  Run(1);
  EXPECT_EQ(feeler->Told(), "+Box");
  EXPECT_EQ(floor->Told(), "+Ball");
  EXPECT_GT(feeler->stays, 20);

  const Contact &own = feeler->contacts[0], &other = floor->contacts[0];
  // The normal points towards whoever is told: up for the ball, down for the floor.
  EXPECT_EQ(own.normal, Vector3(0, 1, 0));
  EXPECT_EQ(other.normal, Vector3(0, -1, 0));
  EXPECT_NEAR(Length(own.point), 0, 0.01f);
  EXPECT_EQ(own.other, floor->GetObject()->Get<Collider>());
  EXPECT_EQ(own.otherBody, nullptr);
  EXPECT_EQ(other.otherBody, ball);
  EXPECT_EQ(other.otherObject, ball->GetTransform());

  ball->SetVelocity({0, 5, 0});
  Run(0.1);
  EXPECT_EQ(feeler->Told(), "-Box");
}

TEST_F(ContactTest, EveryBounceIsTold) {
  PhysicsMaterial rubber;
  rubber.bounciness = 1;
  Box({0, 0, 0}, {10, 0.2f, 10})->material = &rubber;
  for (Detection detection : {Detection::Discrete, Detection::Continuous})
    for (float speed : {2.0f, 7.0f, 30.0f}) {
      // At 30 a discrete ball moves 0.6 per step and could pass the slab of 0.2 between two steps,
      // so only continuous detection is asked to cope.
      if (speed > 20 && detection == Detection::Discrete) continue;
      for (int i = 0; i < 10; ++i) {
        // The heights vary the moment within a step at which the ball hits. The longest way, 0.917
        // at speed 2, takes 0.46 s, so one second has room for the bounce.
        RigidBody* ball = Ball({0, 1.2f + 0.013f * float(i), 0}, 0.3f);
        ball->GetObject()->Get<Collider>()->material = &rubber;
        ball->collisionDetection = detection;
        ball->useGravity = false;
        ball->SetVelocity({0, -speed, 0});
        Feeler* feeler = Feel(ball);
        Run(1);
        EXPECT_EQ(feeler->Told(), "+Box -Box") << speed;
        EXPECT_NEAR(ball->Velocity().y, speed, 0.01f * speed);
        DestroyNow(ball->GetObject());
      }
    }
}

TEST_F(ContactTest, PartsOfABodySpeakForIt) {
  Floor();
  RigidBody* body = Put<RigidBody>("Table", {0, 1, 0});
  Feeler* table = Feel(body);
  std::vector<Feeler*> legs;
  for (float x : {-1.0f, 1.0f}) {
    auto leg = Put<SphereCollider>("Leg", {x, 1, 0}, "Default", body);
    legs.push_back(Feel(leg));
  }
  RigidBody* ball = Ball({1, 3, 0}, 0.2f);
  Feeler* feeler = Feel(ball);
  Run(0.5);
  // Each leg's landing is told separately, so the floor appears twice. The ball has 1.8 to fall
  // against the legs' 0.5 and comes last.
  EXPECT_EQ(table->Told(), "+Box +Box +Ball");
  EXPECT_EQ(legs[1]->Told(), "");
  ASSERT_FALSE(feeler->contacts.empty());
  // Seen from the ball, other is the leg's own collider, while otherObject is the body it belongs
  // to.
  EXPECT_EQ(feeler->contacts[0].other, legs[1]->GetObject()->Get<Collider>());
  EXPECT_EQ(feeler->contacts[0].otherObject, body->GetTransform());
}

TEST_F(ContactTest, TriggersNoticeWhoIsInside) {
  Floor();
  RigidBody* ball = Ball({0, 0.5f, 0});
  Run(2);
  ASSERT_EQ(ball->Velocity(), Vector3());  // asleep
  Feeler* feeler = Feel(ball);
  // The zone appears around a sleeping ball, so noticing it must not depend on the ball moving.
  Feeler* zone = Feel(Zone({0, 1, 0}, 2));
  Frame();
  EXPECT_EQ(zone->Told(), "(+Ball)");
  EXPECT_EQ(feeler->Told(), "(+Zone)");
  Run(1);
  // One call for each of the 50 steps in a second; the step that began the overlap counts as a
  // begin, not as a stay.
  EXPECT_EQ(zone->stays, 50);

  // Whoever was switched off begins anew and is never said to have ended.
  zone->GetObject()->Get<Collider>()->SetEnabled(false);
  Frame();
  zone->GetObject()->Get<Collider>()->SetEnabled(true);
  Frame();
  EXPECT_EQ(zone->Told(), "(+Ball)");
  ball->GetTransform()->SetPosition({10, 0.5f, 0});
  Frame();
  EXPECT_EQ(zone->Told(), "(-Ball)");
}

TEST_F(ContactTest, TriggersOfABodyTellItToo) {
  RigidBody* body = Put<RigidBody>("Bomb", {0, 5, 0});
  body->SetKinematic(true);
  Feeler* bomb = Feel(body);
  Feeler* zone = Feel(Zone({0, 5, 0}, 1, body));
  Put<SphereCollider>("Wall", {0, 5, 0}, "Environment");
  Zone({0, 5, 0}, 1);  // two triggers don't notice each other
  Put<SphereCollider>("Ghost", {0, 5, 0}, "Water");
  Frame();
  EXPECT_EQ(zone->Told(), "(+Wall)");
  EXPECT_EQ(bomb->Told(), "(+Wall)");
  body->MoveTo({0, 8, 0});
  Run(0.1);
  EXPECT_EQ(zone->Told(), "(-Wall)");
}

// Small shapes anywhere inside a large one, and just outside of it.
TEST_F(ContactTest, TriggersAreReliable) {
  auto box = Put<BoxCollider>("Zone", {0, 0, 0});
  box->size = {6, 4, 8};
  box->isTrigger = true;
  Feeler* zone = Feel(box);
  RigidBody* ball = Ball({0, 0, 0}, 0.1f);
  auto capsule = Put<CapsuleCollider>("Capsule", {0, 0, 0});
  capsule->GetObject()->AddComponent<RigidBody>()->SetKinematic(true);
  capsule->radius = 0.1f;
  ball->SetKinematic(true);
  Frame();
  zone->Told();
  for (int i = 0; i < 2000; ++i) {
    // Spreads i over -1 to 0.998 in steps of 0.002: for i = 1 and 617 it gives 617 / 500 - 1 =
    // 0.234. The factors share no divisor with 1000, so a thousand rounds visit each value once.
    auto at = [&](int prime) { return float(i * prime % 1000) / 500 - 1; };
    ball->GetTransform()->SetPosition({at(617) * 3, at(449) * 2, at(271) * 4});
    capsule->GetTransform()->SetPosition({at(83) * 3, at(911) * 2, at(353) * 4});
    Frame();
  }
  EXPECT_EQ(zone->Told(), "");
  // The ball's near side is now at 3.12 - 0.1 = 3.02, just past the zone's face at 3.
  ball->GetTransform()->SetPosition({3.12f, 0, 0});
  capsule->GetTransform()->SetPosition({0, 0, 4.12f});
  Frame();
  EXPECT_EQ(zone->Told(), "(-Ball) (-Capsule)");
}

TEST_F(ContactTest, HooksMayDoAnything) {
  Floor();
  struct Case {
    const char* name;
    void (*act)(Feeler& own, Collider& other);
  };
  for (Case c : {Case{"end the other", [](Feeler&, Collider&other) { DestroyNow(other.GetObject()); }},
                 {"end itself", [](Feeler&own, Collider&) { DestroyNow(own.GetObject()); }},
                 {"end the component", [](Feeler&own, Collider&) { DestroyNow(Ref<Component>(&own)); }},
                 {"disable", [](Feeler&, Collider&other) { other.SetEnabled(false); }},
                 {"switch off", [](Feeler&own, Collider&) { own.GetObject()->SetActive(false); }},
                 {"teleport",
                  [](Feeler&own, Collider&) {
                    own.GetTransform()->SetPosition({0, 9, 0});
                  }},
                 {"make", [](Feeler&own, Collider&) { Clone(own.GetObject()); }},
                 {"join", [](Feeler&own, Collider&other) {
                    own.GetObject()->AddComponent<FixedJoint>()->Connect(other.Body());
                  }}}) {
    Ref<Object> pile = NewObject("Pile");
    std::vector<Ref<Feeler>> feelers;
    for (int i = 0; i < 6; ++i) {
      // Neighbours are 0.2 apart with radii of 0.2, so the balls overlap from the start and the
      // hooks fire early.
      RigidBody* ball = Ball({0.2f * float(i % 3), 0.5f, 0.2f * float(i / 3)}, 0.2f);
      ball->GetTransform()->SetParent(pile->GetTransform());
      feelers.push_back(Feel(ball));
    }
    for (const Ref<Feeler>& feeler : feelers)
      feeler->act = [&, feeler, acts = 3](Collider& other) mutable {
        // Asking for a body leaves out the floor, which must outlast the cases that act on the
        // other collider, and gives the joint something to connect to. The counter is the feeler's
        // own and ends chains in which one act causes the next contact.
        if (other.Body() && acts-- > 0) c.act(*feeler, other);
      };
    Run(1);
    DestroyNow(pile);
  }
}

TEST_F(ContactTest, WhoMeetsWhom) {
  struct Case {
    const char *layer, *other;
    bool meet;
  };
  for (Case c : {Case{"Hero", "Hero", true},
                 {"Hero", "Ignore Hero", false},
                 {"Ignore Hero", "Environment", true},
                 {"Ignore Hero", "Ignore Hero", false},
                 {"Water", "Default", false},
                 {"Ignore All", "Hero", false},
                 {"Dynamic", "Ignore Hero", true}}) {
    Put<SphereCollider>("Below", {0, 0, 0}, c.layer);
    auto above = Put<SphereCollider>("Above", {0, 1.1f, 0}, c.other)->GetObject()->AddComponent<RigidBody>();
    Run(0.3);
    // If the layers meet, the upper ball closes a gap of 0.1 and rests near 1; if not, 0.3 s of
    // falling takes it to about 0.1.
    EXPECT_EQ(At(above).y > 0.9f, c.meet) << c.layer << ", " << c.other;
    for (const Ref<Object>& root : Scenes::Roots()) DestroyNow(root);
  }
}

TEST_F(ContactTest, IgnoredPairsNeverMeetAgain) {
  BoxCollider* floor = Floor();
  RigidBody* crate = Crate({0, 0.5f, 0});
  Feeler* feeler = Feel(crate);
  Run(2);
  EXPECT_EQ(feeler->Told(), "+Box");
  // The crate rests on the floor by now, so ignoring the pair must end a standing contact, tell of
  // it and let the crate fall.
  Physics::Ignore(*floor, *crate->GetObject()->Get<Collider>());
  Run(0.5);
  EXPECT_EQ(feeler->Told(), "-Box");
  EXPECT_LT(At(crate).y, -1);
  crate->GetObject()->SetActive(false);
  crate->GetTransform()->SetPosition({0, 1, 0});
  crate->GetObject()->SetActive(true);
  Run(1);
  EXPECT_LT(At(crate).y, -1);
}

TEST_F(ContactTest, OnePartMayPassWhereAnotherStands) {
  Floor();
  RigidBody* body = Put<RigidBody>("Body", {0, 1, 0});
  auto ghost = Put<BoxCollider>("Ghost", {0, 0.5f, 0}, "Ignore All", body);
  Put<BoxCollider>("Solid", {0, 1.5f, 0}, "Default", body);
  Run(1);
  // The solid part rests at 0.5, so the ghost, 1 below it, hangs inside the floor.
  EXPECT_NEAR(At(ghost).y, -0.5f, 0.01f);
  ghost->GetObject()->SetLayer(0);
  Run(3);
  // Once its layer meets the floor, the ghost must be pushed out upwards and take the body along.
  EXPECT_GT(At(ghost).y, 0.4f);
}

}  // namespace
}  // namespace engine
