/*
 * Checks what rays, sphere casts and overlaps find in a world of simple shapes and meshes, and how
 * the bounds of shapes follow their scale. Most tests place a few objects, ask from above or below
 * and compare the answer with numbers worked out by hand. Queries are often made with no frame in
 * between, so they must already know of the latest changes. Two small surfaces supply the
 * triangles and the hull.
 */
#include "PhysicsTest.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRecipe.h"

namespace engine {
namespace {

// A square in the plane of x and z that looks up.
class Tile : public Surface {
  DESCRIBED(Tile, Surface)

 public:
  // Three corners to a triangle, two triangles along one diagonal. The order of the corners
  // decides which side is the front, so it may not be changed freely.
  std::vector<Vector3> Corners() const override {
    return {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {-1, 0, -1}, {1, 0, 1}, {1, 0, -1}};
  }
};
REGISTER(Tile);

class Wedge : public Surface {
  DESCRIBED(Wedge, Surface)

 public:
  std::vector<Vector3> Corners() const override {  // only its hull counts
    // The six corners of a unit cube cut in half, with the right angle at y = 0 and z = 1.
    return {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}};
  }
};
REGISTER(Wedge);

struct QueryTest : PhysicsTest {
  const LayerMask all = LayerMask::Everything();
  RayHit hit;
};

TEST_F(QueryTest, RaysFindTheNearest) {
  BoxCollider* floor = Floor();
  RigidBody* crate = Crate({0, 1, 0});
  // The direction has length 3, yet the distance must come out as 5 - 1.5 = 3.5, so its length may
  // not count.
  EXPECT_TRUE(Physics::Ray({0.2f, 5, 0}, {0, -3, 0}, INFINITY, all, &hit));
  EXPECT_EQ(hit.point, Vector3(0.2f, 1.5f, 0));
  EXPECT_EQ(hit.normal, Vector3(0, 1, 0));
  EXPECT_NEAR(hit.distance, 3.5f, 1e-4f);
  EXPECT_EQ(hit.body, crate);
  EXPECT_EQ(hit.transform, crate->GetTransform());

  // The mask lets the ray pass through the crate to the floor. The floor has no body, so the
  // transform is that of its collider.
  EXPECT_TRUE(Physics::Ray({0.2f, 5, 0}, {0, -1, 0}, 10, {"Environment"}, &hit));
  EXPECT_EQ(hit.collider, floor);
  EXPECT_FALSE(hit.body);
  EXPECT_EQ(hit.transform, floor->GetTransform());
  EXPECT_TRUE(Physics::Ray({0, 1, 0}, {0, -1, 0}, 10, all, &hit));  // it starts inside the crate
  EXPECT_EQ(hit.collider, floor);

  // The crate's top is 3.5 away, just out of reach.
  EXPECT_FALSE(Physics::Ray({0.2f, 5, 0}, {0, -1, 0}, 3.4f, all));
  // A direction of no length and a start that is not a number hit nothing.
  EXPECT_FALSE(Physics::Ray({0.2f, 5, 0}, {}, 100, all));
  EXPECT_FALSE(Physics::Ray({NAN, 5, 0}, {0, -1, 0}, 100, all));
  EXPECT_FALSE(Physics::Ray({0.2f, 5, 0}, {0, 1, 0}, INFINITY, all));
}

TEST_F(QueryTest, SeesWhatWasJustChanged) {
  // Gives the height of what lies below x, or -1 for nothing. No surface here is at that height.
  auto down = [&](float x) { return Physics::Ray({x, 5, 0}, {0, -1, 0}, 10, all, &hit) ? hit.point.y : -1; };
  RigidBody* crate = Crate({0, 1, 0});
  EXPECT_NEAR(down(0), 1.5f, 1e-5f);
  // No frame runs before the next ray, so the query itself has to take over the new place.
  crate->GetTransform()->SetPosition({3, 2, 0});
  EXPECT_EQ(down(0), -1);
  EXPECT_NEAR(down(3), 2.5f, 1e-5f);
  crate->GetTransform()->SetLocalScale({1, 2, 1});
  // Twice as high about its middle at 2, the top is at 2 + 1 = 3.
  EXPECT_NEAR(down(3), 3, 1e-5f);
  crate->GetObject()->SetActive(false);
  EXPECT_EQ(down(3), -1);
  crate->GetObject()->SetActive(true);
  crate->useGravity = false;
  crate->SetVelocity({25, 0, 0});
  Frame();
  // One step of 0.02 s at 25 is 0.5, so the crate now reaches to x = 4. Before that it ended at
  // 3.5 and this ray would have missed.
  EXPECT_NEAR(down(3.95f), 3, 1e-5f);
}

TEST_F(QueryTest, TriggersAreFoundOnDemand) {
  auto zone = Put<SphereCollider>("Zone", {0, 0, 0}, "Water");
  zone->isTrigger = true;
  // The mask includes the zone's layer, but triggers stay unseen until they are asked for.
  EXPECT_FALSE(Physics::Ray({0, 5, 0}, {0, -1, 0}, 10, all));
  EXPECT_TRUE(Physics::Ray({0, 5, 0}, {0, -1, 0}, 10, {"Water"}, &hit, Triggers::Hit));
  EXPECT_EQ(hit.collider, zone);
}

TEST_F(QueryTest, BacksOfTrianglesAreNotHit) {
  Tile tile;
  auto collider = Put<MeshCollider>("Tile", {0, 1, 0});
  collider->mesh = &tile;
  for (bool isMirrored : {false, true}) {
    // A mirrored scale turns the order of the corners round, and the tile must look up all the
    // same.
    collider->GetTransform()->SetLocalScale({isMirrored ? -1.0f : 1.0f, 1, 1});
    Frame();
    EXPECT_TRUE(Physics::Ray({0.3f, 5, 0}, {0, -1, 0}, 10, all, &hit));
    EXPECT_EQ(hit.point, Vector3(0.3f, 1, 0));
    EXPECT_EQ(hit.normal, Vector3(0, 1, 0));
    EXPECT_FALSE(Physics::Ray({0.3f, -5, 0}, {0, 1, 0}, 10, all));
    EXPECT_TRUE(Physics::SphereCast({0.3f, 5, 0}, 0.5f, {0, -1, 0}, 10, all, &hit));
    // The way of the sphere's middle: 5 down to 1, less its radius of 0.5.
    EXPECT_NEAR(hit.distance, 3.5f, 0.01f);
    EXPECT_FALSE(Physics::SphereCast({0.3f, -5, 0}, 0.5f, {0, 1, 0}, 10, all));
  }
}

TEST_F(QueryTest, WhatIsDrawnCanBeHit) {
  Mesh mesh;
  mesh.parts.Add(MeshPart());  // a box
  Put<MeshCollider>("Crate", {0, 0, 0})->mesh = &mesh;
  Frame();
  EXPECT_TRUE(Physics::Ray({0.1f, 5, 0}, {0, -1, 0}, 10, all, &hit));
  EXPECT_NEAR(hit.point.y, 0.5f, 1e-4f);
  // From the inside the ray meets only the backs of the faces.
  EXPECT_FALSE(Physics::Ray({0.1f, 0, 0}, {0, 1, 0}, 10, all));
}

TEST_F(QueryTest, MeshesStandAsTrianglesAndFallAsHulls) {
  Tile tile;
  auto ground = Put<MeshCollider>("Tile", {0, 1, 0}, "Environment");
  ground->mesh = &tile;
  ground->GetTransform()->SetLocalScale({3, 1, 3});
  Wedge wedge;
  auto collider = Put<MeshCollider>("Wedge", {0, 2, 0}, "Dynamic");
  collider->mesh = &wedge;
  // The body makes the difference: the wedge falls as a hull, while the tile without one stays a
  // set of triangles.
  RigidBody* body = collider->GetObject()->AddComponent<RigidBody>();
  body->mass = 2;
  EXPECT_EQ(collider->Bounds().Size(), Vector3(1));
  // Half a unit cube: its centre is a third in from the right angle.
  EXPECT_NEAR(Distance(body->CentreOfMass() - At(body), {0.5f, 1 / 3.0f, 2 / 3.0f}), 0, 1e-4f);
  // With mass 2 each leg of the triangle adds 2 / 18 and the length along x adds 2 / 12. About x
  // that is 2 / 18 twice, 4 / 18, and about y or z it is 2 / 12 + 2 / 18 = 5 / 18.
  EXPECT_NEAR(Distance(body->InertiaTensor(), Vector3(4, 5, 5) / 18), 0, 1e-4f);
  Run(1);
  // The wedge's origin is one of its lowest corners, so at rest it lies level with the tile.
  EXPECT_NEAR(At(body).y, 1, 0.01f);
}

TEST_F(QueryTest, SphereCastsStopAtTheTouch) {
  Box({0, 0, 0}, {2, 2, 2});
  EXPECT_TRUE(Physics::SphereCast({0, 5, 0}, 0.5f, {0, -1, 0}, 10, all, &hit));
  EXPECT_NEAR(hit.distance, 3.5f, 0.01f);
  EXPECT_EQ(hit.normal, Vector3(0, 1, 0));
  EXPECT_NEAR(Distance(hit.point, {0, 1, 0}), 0, 0.02f);
  EXPECT_FALSE(Physics::SphereCast({0, 1.2f, 0}, 0.5f, {0, -1, 0}, 10, all));  // starts in it
  // The sphere reaches in to x = 1.5 and the box ends at 1, so it passes by.
  EXPECT_FALSE(Physics::SphereCast({2, 5, 0}, 0.5f, {0, -1, 0}, 10, all));
}

TEST_F(QueryTest, OverlapsFillWhatFits) {
  Floor();
  RigidBody* table = Put<RigidBody>("Table", {0, 1, 0});
  for (float x : {-1.0f, 1.0f}) Put<SphereCollider>("Leg", {x, 1, 0}, "Dynamic", table);
  Ball({0, 3, 0});
  Collider* found[4] = {};
  // Both legs and the floor, whose top is 1 away. The ball begins at 2.5, beyond the sphere's top
  // at 2.2.
  EXPECT_EQ(Physics::OverlapSphere({0, 1, 0}, 1.2f, all, found), 3);
  EXPECT_EQ(Physics::OverlapSphere({-1, 1, 0}, 0.1f, {"Dynamic"}, found), 1);
  EXPECT_EQ(At(found[0]), Vector3(-1, 1, 0));
  // The legs leave a gap of 0.5 to either side, so at 0.45 only the ball at the upper end is
  // touched. At 0.55 both legs count as well, but the answer stops at the 2 places there are.
  EXPECT_EQ(Physics::OverlapCapsule({0, 1, 0}, {0, 3, 0}, 0.45f, all, found), 1);
  EXPECT_EQ(Physics::OverlapCapsule({0, 1, 0}, {0, 3, 0}, 0.55f, all, std::span(found, 2)), 2);
  EXPECT_EQ(Physics::OverlapSphere({0, 1, 0}, 1.2f, {"Hero"}, found), 0);
}

TEST_F(QueryTest, BoundsAndScale) {
  auto capsule = Put<CapsuleCollider>("Capsule", {1, 0, 0});
  capsule->radius = 0.5f;
  capsule->height = 3;
  capsule->GetTransform()->SetLocalScale({1, 2, -2});
  // The height of 3 doubles to 6, half of which is 3. The radius takes the larger of the scales
  // across, 2 without its sign, and becomes 1.
  EXPECT_EQ(capsule->Bounds(), (Bounds{{1, 0, 0}, {1, 3, 1}}));
  capsule->GetTransform()->SetEulerAngles({0, 0, 90});
  EXPECT_EQ(capsule->Bounds(), (Bounds{{1, 0, 0}, {3, 1, 1}}));
  auto sphere = Put<SphereCollider>("Sphere", {0, 0, 0});
  sphere->center = {0, 1, 0};
  sphere->GetTransform()->SetLocalScale({1, 2, 3});
  // A sphere stays round and takes the largest scale, 0.5 * 3 = 1.5, while its centre moves with
  // the scale of y.
  EXPECT_EQ(sphere->Bounds(), (Bounds{{0, 2, 0}, Vector3(1.5f)}));
  auto box = Put<BoxCollider>("Box", {0, 0, 0});
  box->GetTransform()->SetEulerAngles({0, 45, 0});
  // Turned by 45 degrees the box is as wide as its diagonal, half of which is the root of 0.5.
  EXPECT_EQ(box->Bounds(), (Bounds{{}, {std::sqrt(0.5f), 0.5f, std::sqrt(0.5f)}}));
}

}  // namespace
}  // namespace engine
