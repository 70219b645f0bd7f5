#include <gtest/gtest.h>

#include <random>

#include "engine/base/PrintMaths.h"

namespace engine {
namespace {

const Vector3 kX = Vector3::Right(), kY = Vector3::Up(), kZ = Vector3::Forward();

// Finer than comparing the rotations themselves.
void ExpectSameTurn(Quaternion a, Quaternion b, float tolerance = 2e-6f) {
  for (Vector3 axis : {kX, kY, kZ}) EXPECT_LT(Distance(a * axis, b * axis), tolerance) << testing::PrintToString(a);
}

class RandomRotations : public testing::Test {
 protected:
  Vector3 Direction() {
    std::normal_distribution<float> normal;
    return Normalized(Vector3(normal(m_Engine), normal(m_Engine), normal(m_Engine)));
  }
  Quaternion Rotation() {
    std::normal_distribution<float> normal;
    return Normalized(Quaternion(normal(m_Engine), normal(m_Engine), normal(m_Engine), normal(m_Engine)));
  }

 private:
  std::mt19937 m_Engine{7};
};

TEST(Quaternion, PositiveTurns) {
  EXPECT_EQ(AngleAxis(90, kY) * kZ, kX);
  EXPECT_EQ(AngleAxis(90, kX) * kY, kZ);
  EXPECT_EQ(AngleAxis(90, kZ) * kX, kY);
  EXPECT_EQ(AngleAxis(90, kY) * AngleAxis(90, kX) * kY, kX) << "the right one turns first";
}

TEST(Quaternion, EulerTurnsAboutZThenXThenY) {
  ExpectSameTurn(Euler(20, 30, 40), AngleAxis(30, kY) * AngleAxis(20, kX) * AngleAxis(40, kZ));
}

TEST(Quaternion, EulerAngles) {
  struct {
    Quaternion rotation;
    Vector3 degrees;
  } cases[] = {
      {Quaternion(), {0, 0, 0}},
      {FromTo(kZ, kX), {0, 90, 0}},
      {Look({0, 1, 1}), {315, 0, 0}},
      {Look({0, -1, 1}), {45, 0, 0}},
      {Euler(-10, -20, -30), {350, 340, 330}},
      {Euler(100, 0, 0), {80, 180, 180}},
      {Euler(90, 30, 10), {90, 20, 0}},
      {Euler(-90, 30, 10), {270, 40, 0}},
      {Quaternion(0, 0, 0, 0), {0, 0, 0}},
  };
  for (auto& [rotation, degrees] : cases) {
    Vector3 found = EulerAngles(rotation);
    EXPECT_LT(Distance(found, degrees), 1e-4f) << testing::PrintToString(found);
  }
  EXPECT_EQ(EulerAngles(Euler(0, -1e-6f, 0)).y, 0) << "never 360";
}

TEST_F(RandomRotations, SurviveEulerAngles) {
  for (int i = 0; i < 1000; ++i) {
    Quaternion rotation = Rotation();
    Vector3 degrees = EulerAngles(rotation);
    for (int axis = 0; axis < 3; ++axis) EXPECT_TRUE(degrees[axis] >= 0 && degrees[axis] < 360);
    ExpectSameTurn(Euler(degrees), rotation);

    // Close to straight up, where y and z are hard to tell apart.
    Quaternion steep = Euler(-90 + 0.0001f * i, degrees.y, degrees.z);
    ExpectSameTurn(Euler(EulerAngles(steep)), steep, 2e-5f);
  }
}

TEST_F(RandomRotations, SurviveAngleAndAxis) {
  for (int i = 0; i < 100; ++i) {
    Quaternion rotation = Rotation();
    auto [degrees, axis] = ToAngleAxis(rotation);
    EXPECT_TRUE(degrees >= 0 && degrees <= 360);
    ExpectSameTurn(AngleAxis(degrees, axis), rotation);
    ExpectSameTurn(rotation * Inverse(rotation), Quaternion());
  }
  for (Quaternion identity : {Quaternion(), Quaternion(0, 0, 0, -1)}) {
    EXPECT_EQ(ToAngleAxis(identity), std::pair(0.0f, kX));
  }
  EXPECT_EQ(AngleAxis(50, Vector3()), Quaternion());
}

TEST_F(RandomRotations, FromToAndLookReachTheirDirection) {
  for (int i = 0; i < 1000; ++i) {
    Vector3 from = Direction(), to = Direction();
    Quaternion turn = FromTo(from * 3, to);
    EXPECT_LT(Distance(turn * from, to), 1e-5f);
    EXPECT_NEAR(ToAngleAxis(turn).first, Angle(from, to), 1e-3f) << "the shortest way";
    EXPECT_LT(Distance(FromTo(from, -from) * from, -from), 1e-6f);

    Quaternion look = Look(to * 2, from);
    EXPECT_LT(Distance(look * kZ, to), 2e-6f);
    EXPECT_LT(Distance(look * kY, Normalized(ProjectOnPlane(from, to))), 1e-4f);
  }
}

TEST(Quaternion, DegenerateDirections) {
  struct {
    const char* what;
    Quaternion rotation, expected;
  } cases[] = {
      {"nowhere to look", Look({0, 0, 0}), {}},
      {"looking along up", Look(kY * 2), FromTo(kZ, kY)},
      {"looking against up", Look(-kY), FromTo(kZ, -kY)},
      {"no up", Look(kX, {0, 0, 0}), FromTo(kZ, kX)},
      {"from nothing", FromTo({0, 0, 0}, kX), {}},
      {"to nothing", FromTo(kX, {0, 0, 0}), {}},
      {"opposite", FromTo(kY, -kY), AngleAxis(180, Cross(kY, kX))},
      {"opposite along x", FromTo(kX, -kX), AngleAxis(180, Cross(kX, kY))},
      {"no length", Normalized(Quaternion(0, 0, 0, 0)), {}},
  };
  for (auto& [what, rotation, expected] : cases) EXPECT_EQ(rotation, expected) << what;
}

TEST(Quaternion, BlendsGoTheShortWay) {
  Quaternion start = Euler(0, 350, 0), end = Euler(0, 30, 0);
  for (Quaternion same : {end, Quaternion(-end.x, -end.y, -end.z, -end.w)}) {
    ExpectSameTurn(Slerp(start, same, 0.25f), Euler(0, 0, 0));
    ExpectSameTurn(SlerpUnclamped(start, same, 1.5f), Euler(0, 50, 0));
    ExpectSameTurn(Slerp(start, same, 1.5f), end);
    ExpectSameTurn(Lerp(start, same, 0.5f), Euler(0, 10, 0));
    ExpectSameTurn(RotateTowards(start, same, 15), Euler(0, 5, 0));
    ExpectSameTurn(RotateTowards(start, same, 50), end);
    EXPECT_NEAR(Angle(start, same), 40, 1e-4f);
  }
  EXPECT_EQ(Angle(start, start), 0);
  EXPECT_EQ(RotateTowards(start, start, 0), start);
}

}  // namespace
}  // namespace engine
