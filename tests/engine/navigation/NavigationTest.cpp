/*
 * Builds walkable meshes from colliders that the fixtures and tests place, asks them for paths and
 * nearest places, then lets planners move over them. The fixtures build on each other:
 * NavigationTest holds the path that Find writes its answer to, CourtTest and GapTest add ground
 * and call Navigation::Build in their constructors, and PlannerTest puts a planner on the gap's
 * two floors. Colliders have to stand before Build; links, obstacles and planners work on the
 * finished mesh and may change afterwards.
 */
#include "engine/navigation/Navigation.h"

#include "../base/PrintMaths.h"
#include "../physics/PhysicsTest.h"
#include "engine/navigation/NavLink.h"
#include "engine/navigation/NavObstacle.h"
#include "engine/navigation/NavPlanner.h"
#include "engine/world/Surface.h"

namespace engine {
namespace {

// Distances on the ground: the mesh lies a little above it.
Vector2 Flat(Vector3 v) { return {v.x, v.z}; }

struct NavigationTest : PhysicsTest {
  NavPath path;
  bool Find(Vector3 from, Vector3 to) { return Navigation::FindPath(from, to, -1, path); }
  bool HasCorner(Vector3 place) const {
    for (Vector3 corner : path.corners)
      if (Distance(corner, place) < 0.2f) return true;
    return false;
  }
  Transform* Spot(Vector3 place) {
    Transform* spot = NewObject("Spot")->GetTransform();
    spot->SetPosition(place);
    return spot;
  }
};

// ---- Paths over a court with a wall across its middle, a stair to a roof, and a ledge that nobody reaches.

struct CourtTest : NavigationTest {
  CourtTest() {
    Box({0, -0.5f, 0}, {20, 1, 20});
    Box({0, 1, 0}, {10, 2, 1});
    Box({7, 2.05f, -6}, {5, 0.3f, 5});
    // The tops rise by 0.3 to 2.1 and the last step ends at x = 4.5, where the roof begins with
    // its top at 2.2.
    for (int step = 0; step < 7; ++step)
      Box({1.25f + 0.5f * step, 0.15f * (step + 1), -6}, {0.5f, 0.3f * (step + 1), 2});
    Box({-7, 2, -7}, {4, 4, 4});
    Navigation::Build();
  }
};

TEST_F(CourtTest, PathRoundsTheWall) {
  ASSERT_TRUE(Find({0, 0, -3}, {1, 0, 3}));
  EXPECT_EQ(path.status, NavPath::Complete);
  EXPECT_EQ(Flat(path.corners.front()), Vector2(0, -3));
  EXPECT_EQ(Flat(path.corners.back()), Vector2(1, 3));
  float clearance = 100;
  for (size_t i = 1; i < path.corners.size(); ++i)
    for (float t = 0; t <= 1; t += 0.02f) {
      Vector3 at = Lerp(path.corners[i - 1], path.corners[i], t);
      // The wall's nearest point on the ground plan. The distance to it is taken at every fiftieth
      // of a leg, since corners alone would miss a leg that cuts through.
      Vector2 inWall(std::clamp(at.x, -5.0f, 5.0f), std::clamp(at.z, -0.5f, 0.5f));
      clearance = std::min(clearance, Distance(Flat(at), inWall));
      EXPECT_NEAR(at.y, 0.05f, 0.06f);
    }
  EXPECT_GT(clearance, 0.25f);
}

TEST_F(CourtTest, StairLeadsToTheRoofAndUnderIt) {
  // Both goals share x and z; the height alone chooses between the roof and the ground below it.
  ASSERT_TRUE(Find({-3, 0, -6}, {8, 2.2f, -6}));
  EXPECT_EQ(path.status, NavPath::Complete);
  EXPECT_NEAR(path.corners.back().y, 2.25f, 0.06f);
  ASSERT_TRUE(Find({-3, 0, -6}, {8, 0, -6}));
  EXPECT_EQ(path.status, NavPath::Complete);
  EXPECT_LT(path.corners.back().y, 0.11f);
}

TEST_F(CourtTest, EndsMayLieALittleOffTheMesh) {
  struct Case {
    Vector3 from;
    bool found;
  };
  for (auto [from, found] : {Case{{0, 1.4f, 5}, true},
                             {{0, 1.8f, 5}, false},
                             {{0, -1.3f, 5}, true},
                             {{10, 0, 5}, true},
                             {{10.4f, 0, 5}, false},
                             {{NAN, 0, 5}, false},
                             {{0, 1e30f, 5}, false}}) {
    // A failed search must also clear what the last one left: status Invalid and no corners.
    EXPECT_EQ(Find(from, {0, 0, 3}), found) << testing::PrintToString(from);
    EXPECT_EQ(path.status, found ? NavPath::Complete : NavPath::Invalid);
    EXPECT_EQ(path.corners.size(), found ? 2u : 0u);
  }
  ASSERT_TRUE(Find({0, 0, 3}, {0, 0, 3}));
  EXPECT_EQ(path.corners.size(), 2u);
}

TEST_F(CourtTest, UnreachableGoalGivesThePathToTheNearestPlace) {
  ASSERT_TRUE(Find({0, 0, 5}, {-6, 4, -7}));
  EXPECT_EQ(path.status, NavPath::Partial);
  // The ledge's side is at x = -5; the mesh keeps about half a unit away from it.
  EXPECT_LT(Distance(Flat(path.corners.back()), Vector2(-4.5f, -7)), 0.3f);
}

TEST_F(CourtTest, NearestStaysWithinItsRadiusAndOutOfSolids) {
  Vector3 found(9);
  // The point lies inside the wall with no mesh within 0.7; the 9s show that a failed search
  // leaves `found` alone.
  EXPECT_FALSE(Navigation::Nearest({0, 1, 0}, 0.7f, -1, found));
  EXPECT_EQ(found, Vector3(9));
  ASSERT_TRUE(Navigation::Nearest({0, 0.1f, 0.2f}, 2, -1, found));  // from inside the wall
  // The wall's face is at 0.5, and the mesh begins about 0.4 further out, as it also does at the
  // floor's edge: 10 - 0.4 = 9.6.
  EXPECT_LT(Distance(Flat(found), Vector2(0, 0.9f)), 0.2f);
  ASSERT_TRUE(Navigation::Nearest({30, 0, 5}, INFINITY, -1, found));
  EXPECT_LT(Distance(Flat(found), Vector2(9.6f, 5)), 0.2f);
  ASSERT_TRUE(Navigation::Nearest({7, 1.9f, -6}, 5, -1, found));
  EXPECT_NEAR(found.y, 2.25f, 0.06f);
}

// ---- What the mesh is made of

struct Ramp : Surface {
  DESCRIBED(Ramp, Surface)
  std::vector<Vector3> Corners() const override {  // one side only, rising along x
    return {{-1, -1, -1}, {-1, -1, 1}, {1, 1, 1}, {-1, -1, -1}, {1, 1, 1}, {1, 1, -1}};
  }
};
REGISTER(Ramp);

TEST_F(NavigationTest, OnlySolidSceneryMakesGround) {
  Box({0, -0.5f, 0}, {40, 1, 10});
  struct Case {
    const char* what;
    float x;
    std::function<void(BoxCollider&)> change;
    bool blocks;
  } cases[] = {{"pillar", -15, [](BoxCollider&) {}, true},
               {"trigger", -10, [](BoxCollider& box) { box.isTrigger = true; }, false},
               {"disabled", -5, [](BoxCollider& box) { box.SetEnabled(false); }, false},
               {"inactive", 0, [](BoxCollider& box) { box.GetObject()->SetActive(false); }, false},
               {"left out", 5, [](BoxCollider& box) { Navigation::LeaveOut(box); }, false},
               {"prop", 10, [](BoxCollider& box) { box.GetObject()->SetLayer(Layers::Index("Default")); }, false}};
  for (auto& [what, x, change, blocks] : cases) change(*Box({x, 2, 0}, {2, 4, 2}));
  Navigation::Build();
  for (auto& [what, x, change, blocks] : cases) {
    Vector3 found;
    EXPECT_EQ(Navigation::Nearest({x, 0, 0}, 0.5f, -1, found), !blocks) << what;
  }
}

TEST_F(NavigationTest, EveryShapeCanBeWalkedOn) {
  // Its top is at y = 0; at 2 from the middle the surface has sunk by 10 - sqrt(96), about 0.2,
  // which the second place below uses.
  SphereCollider* hill = Put<SphereCollider>("Solid", {-20, -10, 0}, "Environment");
  hill->radius = 10;
  CapsuleCollider* pipe = Put<CapsuleCollider>("Solid", {0, -5, 0}, "Environment");
  pipe->radius = 5;
  pipe->height = 24;
  pipe->direction = CapsuleCollider::Direction::Z;
  Ramp surface;
  for (float x : {20.0f, 30.0f}) {
    MeshCollider* ramp = Put<MeshCollider>("Solid", {x, 0, 0}, "Environment");
    ramp->mesh = &surface;
    // A negative scale mirrors the triangles and so turns their corner order round; the side that
    // faces up must be walkable all the same. At x = 28 the mirrored one stands at (28 - 30) / -4
    // = 0.5 of its half length, so at height 0.5 * 2 = 1.
    ramp->GetTransform()->SetLocalScale({x < 25 ? 4.0f : -4.0f, 2, 3});
  }
  Navigation::Build();
  for (Vector3 place :
       {Vector3(-20, 0, 0), {-22, -0.2f, 0}, {0, 0, 0}, {0, 0, 6.5f}, {1, -0.1f, -6.5f}, {22, 1, 0}, {28, 1, 1}}) {
    Vector3 found(9);
    EXPECT_TRUE(Navigation::Nearest(place, 0.3f, -1, found)) << testing::PrintToString(place);
    EXPECT_LT(Distance(Flat(found), Flat(place)), 0.1f) << testing::PrintToString(found);
  }
}

// Its world has scenes that hold nothing to walk on.
struct SceneMeshTest : TestWorld {
  static WorldSettings WithScenes() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }
  SceneMeshTest() : TestWorld(WithScenes()) {}
};

TEST_F(SceneMeshTest, EachSceneHasItsOwn) {
  BoxCollider* floor = Add<BoxCollider>();
  floor->GetObject()->SetLayer(Layers::Index("Environment"));
  floor->size = {4, 1, 4};
  // Has to outlast the change of scene so that the new scene's mesh finds it.
  KeepAcrossScenes(floor->GetObject());
  Vector3 found;
  EXPECT_FALSE(Navigation::Nearest({}, 5, -1, found));
  // While the hook runs there is no mesh yet; it is made afterwards, before Start returns.
  Scenes::OnBuilt->Add([&] { EXPECT_FALSE(Navigation::Nearest({}, 5, -1, found)); });
  world.Start("Cellar");
  EXPECT_TRUE(Navigation::Nearest({}, 5, -1, found));
  // The mesh does not depend on its colliders once it is made: losing the floor changes nothing
  // until the next scene comes.
  DestroyNow(floor);
  EXPECT_TRUE(Navigation::Nearest({}, 5, -1, found));
  Scenes::Load("Cellar");
  // The change of scene takes place in this frame, and there is no ground left to build from.
  Frame();
  EXPECT_FALSE(Navigation::Nearest({}, 5, -1, found));
}

// ---- Two floors with a gap between them, and a link over it.

struct GapTest : NavigationTest {
  // Ground ends at z = 5 and begins again at 15, so both ends of the link lie 1 inside. The link
  // itself is made before this body runs, since members are initialised first, and gets its ends
  // only after Build.
  GapTest() {
    Box({0, -0.5f, 0}, {20, 1, 10});
    Box({0, -0.5f, 20}, {20, 1, 10});
    Navigation::Build();
    link->start = Spot({0, 0, 4});
    link->end = Spot({0, 0, 16});
  }
  NavLink* link = Add<NavLink>();
  Vector3 here{0, 0, 0}, there{0, 0, 20};

  // Find also says yes to a path that only comes near, so the status has to be looked at too.
  bool Crosses(Vector3 from, Vector3 to) { return Find(from, to) && path.status == NavPath::Complete; }
};

TEST_F(GapTest, PathTakesTheLinkWhileItIsOpen) {
  ASSERT_TRUE(Crosses(here, there));
  EXPECT_TRUE(HasCorner(link->start->Position()));  // though the whole way is straight
  EXPECT_TRUE(HasCorner(link->end->Position()));
  EXPECT_TRUE(Crosses(there, here));

  link->activated = false;
  EXPECT_FALSE(Crosses(here, there));
  EXPECT_EQ(path.status, NavPath::Partial);
  EXPECT_LT(path.corners.back().z, 5);
  link->activated = true;
  EXPECT_TRUE(Crosses(here, there));
  link->SetEnabled(false);
  EXPECT_FALSE(Crosses(here, there));
  link->SetEnabled(true);
  EXPECT_TRUE(Crosses(here, there));
  link->GetObject()->SetActive(false);
  EXPECT_FALSE(Crosses(here, there));
  link->GetObject()->SetActive(true);
  EXPECT_TRUE(Crosses(here, there));
  DestroyNow(link);
  EXPECT_FALSE(Crosses(here, there));
}

TEST_F(GapTest, LinkFollowsItsEndsWhenAsked) {
  ASSERT_TRUE(Crosses(here, there));
  link->start->SetPosition({6, 0, 4});
  Run(0.04);
  ASSERT_TRUE(Crosses(here, there));
  EXPECT_TRUE(HasCorner({0, 0, 4}));

  link->followEnds = true;
  Run(0.04);
  ASSERT_TRUE(Crosses(here, there));
  EXPECT_TRUE(HasCorner({6, 0, 4}));
  EXPECT_FALSE(HasCorner({0, 0, 4}));
  link->start->SetPosition({6, 0, 8});  // over the gap
  Run(0.04);
  EXPECT_FALSE(Crosses(here, there));
  // Ground within reach again brings the link back; the corner lies on the ground, not at the
  // end's height of 0.3.
  link->start->SetPosition({-6, 0.3f, 4});
  Run(0.04);
  ASSERT_TRUE(Crosses(here, there));
  EXPECT_TRUE(HasCorner({-6, 0, 4}));
}

TEST_F(GapTest, LinkMayLeadOneWayOnly) {
  EXPECT_TRUE(Crosses(there, here));
  link->bothWays = false;
  EXPECT_TRUE(Crosses(here, there));
  EXPECT_FALSE(Crosses(there, here));
}

// ---- Planners

struct PlannerTest : GapTest {
  NavPlanner* planner = Add<NavPlanner>();

  // Until it is there, at most so many seconds; `look` sees each step.
  bool Arrives(
      Vector3 goal, double seconds, std::function<void()> look = [] {}) {
    for (double t = 0; t < seconds; t += 0.02) {
      Frame();
      look();
      if (Distance(planner->NextPosition(), goal) < 0.3f) return true;
    }
    return false;
  }
};

TEST_F(PlannerTest, PointRunsAlongThePathByItself) {
  EXPECT_TRUE(planner->IsOnMesh());
  EXPECT_EQ(planner->Destination(), planner->NextPosition());
  ASSERT_TRUE(planner->SetDestination(there));
  EXPECT_EQ(planner->Destination(), there);
  float crossed = 0;
  EXPECT_TRUE(Arrives(there, 10, [&] {
    float z = planner->NextPosition().z;
    // Sampled over the gap alone, where there is no mesh: the link has to be crossed along its
    // line, x = 0.
    if (z > 5 && z < 15) crossed = std::max(crossed, std::abs(planner->NextPosition().x));
  }));
  EXPECT_LT(crossed, 0.1f);
  // The planner moves just its own NextPosition; the object stays where it was.
  EXPECT_EQ(planner->GetTransform()->Position(), Vector3());
}

TEST_F(PlannerTest, StandsWhileStoppedAndThenGoesOn) {
  Vector3 goal(8, 0, 0);
  planner->SetDestination(goal);
  Run(1);
  planner->SetStopped(true);
  Vector3 stop = planner->NextPosition();
  EXPECT_GT(stop.x, 1);
  Run(1);
  EXPECT_EQ(planner->NextPosition(), stop);
  EXPECT_EQ(planner->Destination(), goal);
  planner->SetStopped(false);
  EXPECT_TRUE(Arrives(goal, 4));
}

TEST_F(PlannerTest, WarpDropsThePath) {
  planner->SetDestination({8, 0, 0});
  Run(0.5);
  Vector3 before = planner->NextPosition();
  // The target is over the gap; a refused warp leaves place and goal as they were.
  EXPECT_FALSE(planner->Warp({0, 0, 8}));
  EXPECT_EQ(planner->NextPosition(), before);
  EXPECT_EQ(planner->Destination(), Vector3(8, 0, 0));
  EXPECT_TRUE(planner->Warp({-5, 0.5f, 2}));
  EXPECT_EQ(Flat(planner->NextPosition()), Vector2(-5, 2));
  EXPECT_EQ(planner->Destination(), planner->NextPosition());
  Run(0.5);
  EXPECT_EQ(Flat(planner->NextPosition()), Vector2(-5, 2));
}

TEST_F(PlannerTest, OffTheMeshItWaitsForItsObject) {
  planner->SetEnabled(false);
  EXPECT_FALSE(planner->IsOnMesh());
  planner->GetTransform()->SetPosition({0, 3, 0});
  planner->SetEnabled(true);
  Run(0.1);
  EXPECT_FALSE(planner->IsOnMesh());
  EXPECT_FALSE(planner->SetDestination(there));
  // With no mesh in reach the planner reports its object's place, and it takes hold in the next
  // frame once the object has been moved close to the ground.
  EXPECT_EQ(planner->NextPosition(), Vector3(0, 3, 0));
  EXPECT_EQ(planner->Destination(), Vector3(0, 3, 0));
  planner->GetTransform()->SetPosition({0, 0.8f, 0});
  Frame();
  EXPECT_TRUE(planner->IsOnMesh());
  EXPECT_TRUE(planner->SetDestination(there));
}

TEST_F(PlannerTest, WalksRoundObstacles) {
  NavObstacle* obstacle = Add<NavObstacle>();
  obstacle->radius = 2;
  planner->Warp({-8, 0, 0});
  Vector3 goal(8, 0, 0);
  for (bool stands : {true, false}) {
    obstacle->SetEnabled(stands);
    obstacle->GetTransform()->SetPosition({0, 1, 0});  // a hero's pelvis
    ASSERT_TRUE(planner->SetDestination(goal));
    float nearest = 100;
    EXPECT_TRUE(Arrives(goal, 8, [&] { nearest = std::min(nearest, Length(Flat(planner->NextPosition()))); }));
    if (stands)
      EXPECT_GT(nearest, 2);
    else
      EXPECT_LT(nearest, 0.2f);
    // Obstacles are not cut out of the mesh: the path stays a straight line of two corners, and it
    // is the planner that steers round.
    ASSERT_TRUE(Find({-8, 0, 0}, goal));
    EXPECT_EQ(path.corners.size(), 2u);
    goal = -goal;
  }
}

TEST_F(PlannerTest, ClosedLinkHoldsItUp) {
  planner->SetDestination(there);
  Run(0.5);
  link->activated = false;
  // It waits on the near side and keeps its goal, so that it goes on by itself once the link
  // opens.
  EXPECT_FALSE(Arrives(there, 5));
  EXPECT_LT(planner->NextPosition().z, 5);
  link->activated = true;
  EXPECT_TRUE(Arrives(there, 8));
}

TEST_F(PlannerTest, NewGroundTakesItIn) {
  planner->SetDestination(there);
  Run(0.5);
  Navigation::Build();
  EXPECT_FALSE(planner->IsOnMesh());
  // The link works on the new mesh at once, while the planner needs a frame to find its place on
  // it.
  EXPECT_TRUE(Crosses(here, there));
  Frame();
  EXPECT_TRUE(planner->IsOnMesh());
}

TEST_F(NavigationTest, WithoutMeshEverythingAnswersNo) {
  // First with no Build at all, then with a Build that finds no ground; both must give the same
  // answers.
  for (bool isBuilt : {false, true}) {
    if (isBuilt) Navigation::Build();
    NavPlanner* planner = Add<NavPlanner>();
    NavObstacle* obstacle = Add<NavObstacle>();
    NavLink* link = Add<NavLink>();
    link->start = link->end = Spot({});
    link->followEnds = true;
    Run(0.1);
    Vector3 found;
    EXPECT_FALSE(Find({}, {1, 0, 0}));
    EXPECT_EQ(path.status, NavPath::Invalid);
    EXPECT_FALSE(Navigation::Nearest({}, 100, -1, found));
    // All three are asked only as long as each says no, since || stops at the first yes.
    EXPECT_FALSE(planner->IsOnMesh() || planner->SetDestination({}) || planner->Warp({}));
    planner->SetStopped(true);
    EXPECT_EQ(planner->NextPosition(), Vector3());
    for (Component* component : std::initializer_list<Component*>{planner, obstacle, link}) DestroyNow(component);
  }
}

}  // namespace
}  // namespace engine
