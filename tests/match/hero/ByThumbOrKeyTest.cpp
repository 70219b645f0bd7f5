/*
 * Has Ann lift and throw things through the input of her own device, by touch or by keys, over a
 * good line or a poor one, and checks on the host what comes of it. Begin sets up the match and
 * the line, LiftAndHit goes through the gesture by way of Hold, and the tests look at the speed of
 * the load or at the throw itself. Each test runs once for each Way.
 */
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/ThrowAction.h"
#include "match/presentation/hud/GameUI.h"
#include "support/match/PowerMatch.h"

namespace game {
namespace {

struct Way {
  const char* name;
  bool usesKeys;
  net::TestLine::Faults line = {};
};
// GoogleTest finds this by the type of its argument and uses it to name the parameter in its
// messages.
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }

// What ann does on her device, as the host sees it.
struct ByThumbOrKey : PowerMatch, testing::WithParamInterface<Way> {
  void Begin(float distance) {
    PowerMatch::Begin("h_panda", Dedicated, distance);
    host->In([] { PlayerData::FindById("ann")->ragdollActions.Add("throw_objects"); });
    Respawn();
    // The faults start after the match is set up, so they can't disturb the joining.
    line.Way(annsPeer->world) = GetParam().line;
    Hold("Stick", true);
  }

  void Hold(const char* control, bool isDown) {
    static const std::map<std::string_view, Key> kKeys{{"Stick", Key('d')}, {"Lift", Key('k')}, {"Hit", Key('j')}};
    if (GetParam().usesKeys)
      return annsPeer->In([&] { isDown ? Input::PressKey(kKeys.at(control)) : Input::ReleaseKey(kKeys.at(control)); });
    if (control == std::string_view("Stick")) return Steer({isDown ? 1.0f : 0, 0});
    // One thumb serves both buttons, so letting go of Hit takes it off the screen, and Lift ends
    // with it. With keys, Lift stays down.
    if (control == std::string_view("Lift") || !isDown) return Touch("Lift", isDown);
    annsPeer->In([&] {  // the thumb that lifts slides there
      const auto corners = Tools::FindChild<UiRect>(GameUI::Inst().Get(), {control})->WorldCorners();
      // Halfway between two opposite corners lies the centre of the button.
      Input::MoveTo('L', Vector2((corners[0] + corners[2]) / 2));
    });
  }

  void LiftAndHit() {
    // She stands still while her hands reach for the load, and runs again before she throws.
    Hold("Stick", false);
    Hold("Lift", true);
    // A failed ASSERT leaves this method but not the test that called it.
    ASSERT_TRUE(RunUntil([&] { return ann->Body->leftGrabObject && ann->Body->rightGrabObject; }, 2));
    Run(0.5);
    Hold("Stick", true);
    Run(0.3);
    Hold("Hit", true);
    Run(0.08);
    Hold("Hit", false);
  }

  float SpeedOfThrown(const char* prefab) {
    Begin(6);
    RigidBody& load = *host->In([&] {
      Object* object = Clone(Resources::Load<Object>(prefab), kMiddle + Vector3(0.8f, 0.3f, 0), Quaternion());
      net::NetworkServer::Spawn(object);
      return object->GetInChildren<RigidBody>();
    });
    LiftAndHit();
    float fastest = 0;
    // The load slows down after the throw, so the highest speed within 40 frames counts.
    for (int step = 0; step < 40; ++step, Frame()) fastest = std::max(fastest, Length(load.Velocity()));
    return fastest;
  }
};

TEST_P(ByThumbOrKey, SheThrowsACrate) {
  EXPECT_GT(SpeedOfThrown("Prefabs/Props/Crate"), 15);
  Run(1);
  // With keys the button is still down at this point, and yet it must not lift again by itself.
  EXPECT_FALSE(ann->Input->Lift.State) << "that takes another press";
  EXPECT_GT(Length(Vector2(ann->Input->Horizontal, ann->Input->Vertical)), 0.9f) << "she runs on";
}
TEST_P(ByThumbOrKey, SheThrowsAChicken) { EXPECT_GT(SpeedOfThrown("Prefabs/Modes/Chicken/Chicken"), 15); }

TEST_P(ByThumbOrKey, SheThrowsWhoIsKnockedOut) {
  Begin(0.9f);
  KnockOut(bob);
  Run(1);
  LiftAndHit();
  EXPECT_TRUE(RunUntil([&] { return bool(ann->Movement->GetAction<ThrowAction>()->IsThrowing); }, 0.3));
}

constexpr net::TestLine::Faults kMobile{.loss = 0.03f, .delay = 0.06f, .jitter = 0.02f};
INSTANTIATE_TEST_SUITE_P(All, ByThumbOrKey,
                         testing::Values(Way{"two thumbs", false}, Way{"two thumbs far away", false, kMobile},
                                         Way{"keys", true}));

}  // namespace
}  // namespace game
