/*
 * Stages a fight on the host, renders it in a spectator's hidden window and puts 20 shots together
 * into one picture to look at. Go moves both heroes towards each other frame by frame, and Shoot
 * does the same for a given time, then draws one frame and copies it into the film. The painter is
 * blind between the shots. Buttons are pressed on the host, while the camera follows the client's
 * own copies of the heroes.
 */
#include "FightMatch.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "match/presentation/hud/GameUI.h"
#include "support/PictureWorld.h"

namespace game {
namespace {

// A fight on the roof as a client sees it: build/pictures/film-fight.png.
struct FightFilmTest : FightMatch {
  // There is room for 4 * 5 = 20 shots, as many as the test takes. One more would land outside the
  // film.
  static constexpr int kWidth = 400, kHeight = 300, kInRow = 4, kRows = 5;

  // Members are set up in this order, so the spectator has joined before the heroes spawn.
  Peer& client = AddSpectator();
  Hero& ann = Spawn("ann", {0.4f, 0.01f, 0}, 90, 1, {"power_punch", "jump_kick", "throw_objects"},
                    {"s_sunglasses", "s_backpack"});
  Hero& bob = Spawn("bob", {2.6f, 0.01f, 0}, -90, 2, {}, {"s_top_hat", "s_mustache02"});
  Picture film{kWidth * kInRow, kHeight* kRows};
  int taken = 0;

  FightFilmTest() : FightMatch({1.5f, 0, -4.8f}) {}

  Peer& AddSpectator() {
    WorldSettings settings = TestWorld::Settings();
    settings.content = "content";
    settings.headless = false;
    Peer& peer = peers.emplace_back(settings, line, "Empty", ClassOf<GameNetworkManager>());
    peer.In([&] {
      EXPECT_TRUE(Window::Open({.width = kWidth, .height = kHeight, .isHidden = true}));
      Painter::Current->isBlind = true;
      LocalPlayerInfo::SetPlayerID("cid");
    });
    Connect(peer);
    Run(0.5);
    peer.In([] {
      DestroyNow(GameUI::Inst()->GetObject());
      // Otherwise it could move the camera away from where Shoot puts it.
      Scenes::Find<VirtualCamera>()->SetEnabled(false);
      Scenes::Find<Camera>()->fieldOfView = 24;
    });
    return peer;
  }

  // Each walks towards the other one at its own pace.
  float annsPace = 0, bobsPace = 0;
  void Go(double seconds) {
    // Frames of 0.02 seconds. The limit of 0.01 absorbs rounding, so that Go(0.06) makes 3 frames
    // and not a fourth.
    for (double left = seconds; left > 0.01; left -= 0.02) {
      host.In([&] {
        Vector3 way = HeroStage::At(bob) - HeroStage::At(ann);
        way = Normalized(Vector3(way.x, 0, way.z));
        HeroStage::Stick(ann, way.x * annsPace, way.z * annsPace);
        HeroStage::Stick(bob, -way.x * bobsPace, -way.z * bobsPace);
      });
      Frame();
    }
  }

  void Shoot(double after) {
    // The frame that is drawn belongs to the time too: Shoot(0.08) makes 3 frames here and the
    // fourth below.
    Go(after - 0.02);
    client.In([&] {
      Vector3 a = On(client, ann).Syncher()->RenderRig->pelvis->Position();
      Vector3 b = On(client, bob).Syncher()->RenderRig->pelvis->Position();
      Vector3 centre((a.x + b.x) / 2, ring.y + 0.85f, (a.z + b.z) / 2),
          side = Normalized(Vector3(b.z - a.z, 0, a.x - b.x));
      Transform* camera = Scenes::Find<Camera>()->GetTransform();
      // Turned so that its z isn't above 0, which keeps the camera on the same side when the
      // heroes change places. It backs off as they part: at a distance of 2 it stands 4.6 + 1.8 =
      // 6.4 away, and 2.4 higher.
      camera->SetPosition(centre + (side.z > 0 ? -side : side) * (4.6f + Distance(a, b) * 0.9f) + Vector3(0, 2.4f, 0));
      camera->LookAt(centre);
      Painter::Current->isBlind = false;
    });
    Frame();
    client.In([&] {
      Picture picture = Screen::Capture();
      Painter::Current->isBlind = true;
      // Rows are filled from the top, which has the highest y. Shot 5 goes to left 400 and low (4
      // - 1) * 300 = 900.
      int left = taken % kInRow * kWidth, low = (kRows - 1 - taken / kInRow) * kHeight;
      for (int y = 0; y < kHeight; ++y) std::copy_n(&picture.At(0, y), kWidth, &film.At(left, low + y));
    });
    ++taken;
  }
};

TEST_F(FightFilmTest, ShowsAFight) {
  peers[1].ExpectLine("Client does not have a UI Controller");  // whose buttons would be let go
  Run(2);                                                       // until they aim, which begins at a random time
  annsPace = 1;
  Shoot(0.3);
  Go(0.1);
  Press(ann.Input->Hit);
  Shoot(0.08);
  Shoot(0.08);
  Go(0.15);
  Press(ann.Input->Hit);
  Shoot(0.1);

  annsPace = 0, bobsPace = 1;  // he has had enough of it
  Go(0.3);
  Press(bob.Input->Hit);
  Shoot(0.1);
  Go(0.2);
  Press(bob.Input->Dive, 0.1);
  Shoot(0.1);
  Shoot(0.08);
  Shoot(0.1);

  annsPace = 1, bobsPace = 0;
  Go(0.2);
  Press(ann.Input->Jump);
  Shoot(0.16);
  Press(ann.Input->Hit);
  Shoot(0.08);
  Shoot(0.1);
  annsPace = 0;
  Shoot(0.4);

  host.In([&] {
    // Little enough for the blow that is now being charged to knock him out. Hit stays down for
    // 0.5 + 0.3 seconds.
    bob.Status->SetHealth(40);
    ann.Input->Hit.Set(true);
  });
  Go(0.5);
  annsPace = 1;
  Shoot(0.3);
  host.In([&] { ann.Input->Hit.Set(false); });
  Shoot(0.1);
  Shoot(0.12);
  Shoot(0.3);

  // Lift stays down until the end, so that the next press of Hit throws him.
  host.In([&] { ann.Input->Lift.Set(true); });
  Shoot(1.2);
  annsPace = 0;
  Shoot(0.6);
  Press(ann.Input->Hit);
  Shoot(0.26);
  Shoot(0.2);
  PictureWorld::Save("film-fight", film);
  client.In([&] { EXPECT_EQ(On(client, bob).Character()->HealthState(), HealthState::Unconscious); });
}

}  // namespace
}  // namespace game
