#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "match/hero/BodyParts.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/ThrowAction.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "support/match/HeroStage.h"
#include "support/match/PowerMatch.h"

namespace game {
namespace {

struct Way {
  const char* name;
  bool usesKeys;
  net::TestLine::Faults line = {};
};
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }

// What ann does on her device, as the host sees it.
struct ByThumbOrKey : PowerMatch, testing::WithParamInterface<Way> {
  void Begin(float distance) {
    PowerMatch::Begin("h_panda", Dedicated, distance);
    host->In([] { PlayerData::FindById("ann")->ragdollActions.Add("throw_objects"); });
    Respawn();
    line.Way(annsPeer->world) = GetParam().line;
    Hold("Stick", true);
  }

  void Hold(const char* control, bool isDown) {
    static const std::map<std::string_view, Key> kKeys{{"Stick", Key('d')}, {"Lift", Key('k')}, {"Hit", Key('j')}};
    if (!GetParam().usesKeys)
      return control == std::string_view("Stick") ? Steer({isDown ? 1.0f : 0, 0}) : Touch(control, isDown);
    annsPeer->In([&] { isDown ? Input::PressKey(kKeys.at(control)) : Input::ReleaseKey(kKeys.at(control)); });
  }

  float FastestOf(RigidBody& load) {
    float fastest = 0;
    for (int step = 0; step < 40; ++step, Frame()) fastest = std::max(fastest, Length(load.Velocity()));
    return fastest;
  }

  void LiftAndHit() {
    Hold("Stick", false);
    Hold("Lift", true);
    ASSERT_TRUE(RunUntil([&] { return ann->Body->leftGrabObject && ann->Body->rightGrabObject; }, 2));
    Run(0.5);
    Hold("Stick", true);
    Run(0.3);
    Hold("Hit", true);
    Run(0.08);
    Hold("Hit", false);
  }
};

TEST_P(ByThumbOrKey, SheThrowsACrate) {
  Begin(6);
  RigidBody& crate = *host->In([] {
    Object* object =
        Clone(Resources::Load<Object>("Prefabs/Props/Crate"), kMiddle + Vector3(0.9f, 0.27f, 0), Quaternion());
    net::NetworkServer::Spawn(object);
    return object->GetInChildren<RigidBody>();
  });
  LiftAndHit();
  EXPECT_GT(FastestOf(crate), 15);
  Run(1);
  EXPECT_FALSE(ann->Input->Lift.State) << "that takes another press";
  EXPECT_GT(Length(Vector2(ann->Input->Horizontal, ann->Input->Vertical)), 0.9f) << "she runs on";
}

TEST_P(ByThumbOrKey, SheThrowsAChicken) {
  Begin(6);
  RigidBody& crate = *host->In([] {
    Object* object =
        Clone(Resources::Load<Object>("Prefabs/Modes/Chicken/Chicken"), kMiddle + Vector3(0.7f, 0.3f, 0), Quaternion());
    net::NetworkServer::Spawn(object);
    return object->GetInChildren<RigidBody>();
  });
  LiftAndHit();
  EXPECT_GT(FastestOf(crate), 15);
}

TEST_P(ByThumbOrKey, SheThrowsWhoIsKnockedOut) {
  Begin(0.9f);
  KnockOut(bob);
  Run(1);
  LiftAndHit();
  EXPECT_TRUE(RunUntil([&] { return bool(ann->Movement->GetAction<ThrowAction>()->IsThrowing); }, 0.3));
}

constexpr net::TestLine::Faults kMobile{.loss = 0.03f, .delay = 0.06f, .jitter = 0.02f};
INSTANTIATE_TEST_SUITE_P(All, ByThumbOrKey,
                         testing::Values(Way{"thumbs", false}, Way{"mobile thumbs", false, kMobile},
                                         Way{"keys", true}));

}  // namespace
}  // namespace game
