/*
 * Photographs the mechanisms of the scene, a few at a time, for a person to look at. Nothing is
 * compared. The order matters: everything is set going first, and the pauses between shots choose
 * the moment in which each is caught.
 */
#include "Works.h"
#include "engine/graphics/Camera.h"
#include "match/HomeMatch.h"
#include "match/rules/arena/doors/SlidingDoorController.h"
#include "match/rules/arena/obstacles/DestructableObstacle.h"
#include "match/rules/arena/rides/ZiplineCarriage.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"

namespace game {
namespace {

struct WorksPictureTest : HomeMatch {
  WorksPictureTest() : HomeMatch(960, 540) {}

  void Shoot(const Text& name, Vector3 middle, float distance = 15) {
    const Quaternion view = Euler(38, 0, 0);
    // Backs away from the middle along the view, which keeps it in the centre. At 15 units that is
    // about 9.2 up and 11.8 back.
    Camera::Main()->GetTransform()->SetPose(middle - view * Vector3(0, 0, distance), view);
    Frame();
    Save(("works-" + name).View());
  }
};

// build/pictures/works-*.png
TEST_F(WorksPictureTest, DISABLED_EveryMechanism) {
  Works::Admit();
  Scenes::Load("Works");
  Run(0.1);
  Host();
  Run(3);
  // The interface and the rig would cover the view.
  for (const char* name : {"Rig", "GameUI"}) Scenes::FindObject(name)->SetActive(false);
  Scenes::Find<ZiplineCarriage>()->Play();
  for (const Ref<NetworkPathFollower>& vehicle : Scenes::FindAll<NetworkPathFollower>())
    vehicle->Begin(vehicle->paths.First().Get());
  Works::Part("TileBridge/Tile 3/Slab").Get<DestructableObstacle>()->Destruct();
  // Breaking the tiles 0.65 seconds apart shows two stages of crumbling in one picture.
  Run(0.65);
  Works::Part("TileBridge/Tile 6/Slab").Get<DestructableObstacle>()->Destruct();
  Works::Part("Glowing Floor/Tile/Slab").Get<DestructableObstacle>()->Destruct();
  Shoot("road", {32, 0, -20});
  Run(0.7);
  Shoot("tiles", {-4, 0, 3});
  Shoot("ferries", {-20, 0, 3});
  Shoot("zipline", {8, 1, 3}, 19);
  Shoot("lift", {-19, 1, -7});
  Shoot("gate", {-2, 1, -7});
  Shoot("flag", {1, 1, -11}, 11);
  Shoot("dinosaur", {14, 1, -7});
  Shoot("hammer", {24, 1, -3}, 22);
  Shoot("wind", {-19, 0, -19});
  Shoot("boulder", {-3, 1, -19});
  // Gives the helicopter time to arrive.
  Run(3.5);
  Shoot("helicopter", {16, 2, -20}, 18);
  Shoot("junk", {0, 1, 9}, 10);
}

}  // namespace
}  // namespace game
