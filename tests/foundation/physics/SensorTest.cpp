/*
 * Checks ray and sphere sensors that cast at a given rate and tell listeners when a hit begins,
 * goes on and ends. Sense() builds a sensor, Ear notes each call as a letter, Run() or Frame()
 * lets time pass in steps of 0.02 s, and Heard() hands over the letters. The default rate of 1000
 * is far above the frame rate, so such a sensor checks in each frame.
 */
#include "engine/physics/PhysicsTest.h"
#include "foundation/physics/MultiRayCollider.h"
#include "foundation/physics/SingleRayCollider.h"
#include "foundation/physics/SphereCastCollider.h"

namespace game {
namespace {

// Writes down what it is told: "e" for a hit that begins, "s" and "x" for one that goes on or ends.
template <class T>
struct Ear : Tracked, IOnHitEnter<T>, IOnHitStay<T>, IOnHitExit<T> {
  std::string heard;
  // Runs inside the sensor's call, so a test can look at the hits while they are being reported.
  std::function<void(const T&)> onEnter;
  void OnHitEnter(const T& heap) override {
    heard += 'e';
    if (onEnter) onEnter(heap);
  }
  void OnHitStay(const T&) override { heard += 's'; }
  void OnHitExit(const T&) override { heard += 'x'; }

  template <class Sensor>
  void ListenTo(Sensor* sensor) {
    sensor->AddOnEnterListener(this);
    sensor->AddOnStayListener(this);
    sensor->AddOnExitListener(this);
  }
  // Empties the record as it returns it, so each check sees only what came since the one before.
  std::string Heard() { return std::exchange(heard, ""); }
};

struct SensorTest : PhysicsTest {
  template <class T>
  T* Sense(Vector3 position, int rate = 1000) {
    Object* object = NewObject("Sensor");
    object->SetActive(false);  // until it is set up, as if content had made it
    object->GetTransform()->SetPosition(position);
    T* sensor = object->AddComponent<T>();
    sensor->updateRate = rate;
    sensor->layerMask = LayerMask::Everything();
    object->SetActive(true);
    return sensor;
  }
  // Three units long: from a height of 2 the ray reaches the floor at 0, from 4 it ends at 1.
  static CRay Down(float x = 0) { return {.maxDistance = 3, .direction = {0, -1, 0}, .origin = {x, 0, 0}}; }
};

TEST_F(SensorTest, TellsWhatBeginsGoesOnAndEnds) {
  Floor();
  auto sensor = Sense<SingleRayCollider>({0, 2, 0});
  sensor->cray = Down();
  // A sensor without listeners stays inactive and casts nothing, however long it runs.
  Run(0.1);
  EXPECT_FALSE(sensor->cray.hasHit) << "nobody listens";

  Ear<CRay> ear;
  ear.ListenTo(sensor);
  Run(0.06);
  // Three frames: the first reports the beginning alone, the other two that it goes on.
  EXPECT_EQ(ear.Heard(), "ess");
  EXPECT_NEAR(sensor->cray.hit.distance, 2, 1e-4);
  sensor->GetTransform()->SetPosition({0, 4, 0});
  Run(0.06);
  // The end is told once; the two later frames that miss as well add nothing.
  EXPECT_EQ(ear.Heard(), "x");
  sensor->GetTransform()->SetPosition({0, 2, 0});
  // Turned by 90 degrees about z, the ray's own down points along x, so it misses the floor.
  sensor->GetTransform()->SetEulerAngles({0, 0, 90});
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "") << "the ray turns with its object";
  // SetDirection takes a direction in the world, so down meets the floor again although the object
  // is still turned.
  sensor->SetDirection({0, -1, 0});
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "e");

  // Five frames pass without a cast. The hit from before the pause is remembered, so the next one
  // goes on ("s") instead of beginning anew.
  sensor->SetIdleTime(0.1f);
  Run(0.1);
  EXPECT_EQ(ear.Heard(), "");
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "s");

  sensor->RemoveOnEnterListener(&ear);
  sensor->RemoveOnStayListener(&ear);
  // One listener of whatever kind keeps the sensor active; taking away the last switches it off.
  EXPECT_TRUE(sensor->isActive);
  sensor->RemoveOnExitListener(&ear);
  EXPECT_FALSE(sensor->isActive);
}

TEST_F(SensorTest, ThoseMadeTogetherTakeTurns) {
  constexpr int kSensors = 50;
  Floor();
  std::vector<SingleRayCollider*> sensors;
  for (int i = 0; i < kSensors; ++i) {
    sensors.push_back(Sense<SingleRayCollider>({0, 2, 0}, 5));
    sensors.back()->cray = Down();
    // Nobody listens here, so the sensor must be switched on by hand.
    sensors.back()->isActive = true;
  }
  auto checked = [&] {
    return std::count_if(sensors.begin(), sensors.end(), [](auto* sensor) { return sensor->cray.hasHit; });
  };
  // At 5 checks a second the first one falls somewhere between 0.2 and 0.4 s, spread over the
  // sensors: none by 0.2 s, 13 to 36 of the 50 by 0.3 s, all by 0.42 s. Without the spread they
  // would all cast in the same frame.
  Run(0.2);
  EXPECT_EQ(checked(), 0);
  Run(0.1);
  EXPECT_GT(checked(), kSensors / 4);
  EXPECT_LT(checked(), kSensors * 3 / 4);
  Run(0.12);
  EXPECT_EQ(checked(), kSensors);

  // From then on each keeps its rate.
  Ear<CRay> ear;
  ear.ListenTo(sensors[0]);
  Run(2.1);
  // Each check leaves one letter, so 2.1 s at 5 a second give about 10.
  EXPECT_NEAR(double(ear.Heard().size()), 10, 1);
}

TEST_F(SensorTest, ManyRaysReportTogether) {
  Floor();
  auto sensor = Sense<MultiRayCollider>({29, 2, 0});
  // With the sensor at x = 29 the rays go down at 29, 31, 29.5, 32 and 33, so only the first and
  // the third hit.
  sensor->crays = {Down(0), Down(2), Down(0.5f), Down(3), Down(4)};  // the floor ends at 30
  Ear<Heap<CRay>> ear;
  ear.onEnter = [](const Heap<CRay>& heap) {
    ASSERT_EQ(heap.Count(), 5);
    // Hits are moved in front of misses, so the ray given third, with the offset 0.5, is reported
    // at index 1.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(heap[i].hasHit, i < 2);
    EXPECT_EQ(heap[1].origin.x, 0.5f);
  };
  ear.ListenTo(sensor);
  Run(0.04);
  EXPECT_EQ(ear.Heard(), "es");
  sensor->layerMaskFilter = LayerMask{"Hero"};
  Run(0.04);
  EXPECT_EQ(ear.Heard(), "xe") << "the filter is for one check";
  // Once the hits are forgotten, the floor that was there all along is reported as a new
  // beginning.
  sensor->ResetHits();
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "e");
}

TEST_F(SensorTest, ShuffledRaysTakeTurns) {
  struct {
    bool include;
    // Each group names the rays cast in one frame. Every third of the six is picked, starting at
    // 0, then 2, then 1: 03, 25, 14 and 03 again. With includeEveryN off the others are cast
    // instead, so 03 turns into 1245.
    const char* checks;
  } cases[] = {{true, "03 25 14 03 "}, {false, "1245 0134 0235 1245 "}};
  Floor();
  for (auto& [include, checks] : cases) {
    auto sensor = Sense<MaskShuffledRayCollider>({0, 2, 0});
    sensor->includeEveryN = include;
    for (int i = 0; i < 6; ++i) sensor->crays.Add(Down());
    sensor->isActive = true;
    std::string cast;
    for (int i = 0; i < 4; ++i) {
      // Clears the hits of the frame before, so hasHit marks only the rays cast in this one.
      sensor->ResetHits();
      Frame();
      for (int ray = 0; ray < 6; ++ray)
        if (sensor->crays[ray].hasHit) cast += char('0' + ray);
      cast += ' ';
    }
    EXPECT_EQ(cast, checks);
  }
}

TEST_F(SensorTest, BallsPassThroughTheirOwnBody) {
  auto sensor = Sense<SphereCastCollider>({0, 5, 0});
  SRay ray;
  ray.maxDistance = 10;
  ray.direction = {0, -1, 0};
  ray.radius = 0.1f;
  sensor->sray = ray;
  // The sensor's mask takes in every layer, so these can be passed over only because they belong
  // to the sensor. The lower two, 0.25 apart with radii of 0.3, overlap, and the sphere added
  // after them encloses the start of the cast.
  for (float y : {-1.0f, -2.0f, -2.25f})  // parts below the sensor, partly in each other
    Put<SphereCollider>("Part", {0, 5 + y, 0}, "Hero", sensor)->radius = 0.3f;
  Put<SphereCollider>("Around", {0, 5, 0}, "Hero", sensor);
  Ear<SRay> ear;
  sensor->AddOnEnterListener(&ear);
  sensor->AddOnExitListener(&ear);
  sensor->AddOnStayListener(&ear);
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "x") << "nothing but the own body";

  Floor();
  Run(0.02);
  EXPECT_EQ(ear.Heard(), "s");
  // The cast has got past all four spheres of its own body to the floor beneath.
  EXPECT_EQ(sensor->sray.hit.collider->Name(), "Box");
}

}  // namespace
}  // namespace game
