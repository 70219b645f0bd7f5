#include <gtest/gtest.h>

#include "engine/base/PrintMaths.h"

namespace engine {
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();
constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

template <class T, int kFloats>
constexpr bool kIsPlain = sizeof(T) == kFloats * sizeof(float) && std::is_trivially_copyable_v<T>;
static_assert(kIsPlain<Vector2, 2> && kIsPlain<Vector3, 3> && kIsPlain<Vector4, 4> && kIsPlain<Quaternion, 4> &&
              kIsPlain<Color, 4> && kIsPlain<Rect, 4> && kIsPlain<Bounds, 6> && kIsPlain<Plane, 6> &&
              kIsPlain<Ray, 6> && kIsPlain<Matrix4, 16> && kIsPlain<Color32, 1>);

TEST(Numbers, Helpers) {
  EXPECT_EQ(Clamp01(kNan), 0);
  EXPECT_EQ(Clamp01(-1), 0);
  EXPECT_EQ(Clamp01(7), 1);

  EXPECT_EQ(Lerp(2.0f, 4.0f, 1.5f), 4);
  EXPECT_EQ(LerpUnclamped(2.0f, 4.0f, 1.5f), 5);
  EXPECT_EQ(Lerp(1e9, 1e9 + 1, 0.5f), 1e9 + 0.5) << "times keep their precision";
  EXPECT_EQ(InverseLerp(4, 2, 3.5f), 0.25f);
  EXPECT_EQ(InverseLerp(4, 2, 1), 1);
  EXPECT_EQ(InverseLerp(3, 3, 5), 0);

  EXPECT_EQ(MoveTowards(1, -1, 0.5f), 0.5f);
  EXPECT_EQ(MoveTowards(1, -1, 3), -1);

  EXPECT_EQ(RoundEven(0.5f), 0);
  EXPECT_EQ(RoundEven(1.5f), 2);
  EXPECT_EQ(RoundEven(-2.5), -2);
  EXPECT_EQ(Repeat(-1, 3), 2);
  EXPECT_EQ(Repeat(7.5f, 3), 1.5f);

  EXPECT_TRUE(Approximately(0, 0));
  EXPECT_TRUE(Approximately(1e6f, 1e6f + 0.5f));
  EXPECT_FALSE(Approximately(0, 1e-30f));
  EXPECT_FALSE(Approximately(1, 1.00001f));
}

TEST(Vector, ComparesWithATolerance) {
  EXPECT_EQ(Vector3(1, 2, 3), Vector3(1, 2, 3.000005f));
  EXPECT_NE(Vector3(1, 2, 3), Vector3(1, 2, 3.00002f));
  EXPECT_NE(Vector3(kNan, 0, 0), Vector3(kNan, 0, 0));
}

TEST(Vector, ComponentsAndConversions) {
  Vector3 v(1, 2, 3);
  v[2] = 5;
  EXPECT_EQ(v.z, 5);
  EXPECT_EQ(Color(1, 2, 3, 4)[3], 4);
  EXPECT_EQ(Vector2(v), Vector2(1, 2));
  EXPECT_EQ(v + Vector2(1, 1), Vector3(2, 3, 5));
  EXPECT_EQ(Vector3(1, 2, 3) * Vector3(4, 5, 6) / 2, Vector3(2, 5, 9));
  EXPECT_EQ(Max(Vector3(1, 5, 3), {2, 4, 3}), Vector3(2, 5, 3));
}

TEST(Vector, WithoutLengthHasNoDirection) {
  EXPECT_EQ(Normalized(Vector3(0, 9e-6f, 0)).y, 0);
  EXPECT_EQ(Normalized(Vector3(0, 2e-5f, 0)).y, 1);
  EXPECT_EQ(Angle(Vector3::Zero(), Vector3::Up()), 0);
  EXPECT_EQ(Project(Vector3::One(), Vector3::Zero()), Vector3::Zero());
  EXPECT_EQ(MoveTowards(Vector3::One(), Vector3::One(), 0), Vector3::One());
  EXPECT_EQ(ClampLength(Vector3::Zero(), 0), Vector3::Zero());
}

TEST(Vector, FiniteOnlyWhenEveryComponentIs) {
  EXPECT_TRUE(IsFinite(Vector3(3e38f, 3e38f, -3e38f)));
  EXPECT_FALSE(IsFinite(Vector3(0, kNan, 0)));
  EXPECT_FALSE(IsFinite(Vector3(kInfinity, -kInfinity, 0)));
  EXPECT_FALSE(IsFinite(Quaternion(0, 0, kInfinity, 1)));
  EXPECT_TRUE(IsFinite(Quaternion()));
}

TEST(Vector, MovesAndClamps) {
  EXPECT_EQ(MoveTowards(Vector3(1, 0, 0), {1, 4, 0}, 1), Vector3(1, 1, 0));
  EXPECT_EQ(MoveTowards(Vector3(1, 0, 0), {1, 4, 0}, 4.5f), Vector3(1, 4, 0));
  EXPECT_EQ(ClampLength(Vector2(3, 4), 1), Vector2(0.6f, 0.8f));
  EXPECT_EQ(ClampLength(Vector2(3, 4), 6), Vector2(3, 4));
  EXPECT_EQ(Reflect(Vector3(1, -2, 0), Vector3::Up()), Vector3(1, 2, 0));
  EXPECT_EQ(ProjectOnPlane(Vector3(1, 2, 3), {0, 5, 0}), Vector3(1, 0, 3));
}

TEST(Vector, Angles) {
  EXPECT_EQ(Angle(Vector3::Up(), Vector3::Right() * 5), 90);
  EXPECT_EQ(Angle(Vector3::Up(), -Vector3::Up()), 180);
  EXPECT_NEAR(Angle(Vector3::Forward(), {0.0001f, 0, 1}), 0.00573f, 1e-5f);
  EXPECT_EQ(SignedAngle(Vector3::Forward(), Vector3::Right(), Vector3::Up()), 90);
  EXPECT_EQ(SignedAngle(Vector3::Right(), Vector3::Forward(), Vector3::Up()), -90);
  EXPECT_EQ(SignedAngle(Vector2::Up(), Vector2(-1, 0)), 90) << "counter-clockwise on the screen";
}

TEST(Vector, TurnsTowardsAnother) {
  struct {
    Vector3 from, to;
    float degrees, grow;
    Vector3 result;
  } cases[] = {
      {{0, 0, 1}, {2, 0, 0}, 90, 0.5f, {1.5f, 0, 0}},
      {{0, 0, 2}, {1, 0, 0}, 45, 0, {std::sqrt(2.0f), 0, std::sqrt(2.0f)}},
      {{0, 0, 1}, {3, 0, 0}, 180, 9, {3, 0, 0}},
      {{0, 0, 0}, {3, 0, 0}, 1, 1, {1, 0, 0}},
      {{1, 0, 0}, {0, 0, 0}, 1, 0.25f, {0.75f, 0, 0}},
  };
  for (auto& [from, to, degrees, grow, result] : cases) { EXPECT_EQ(RotateTowards(from, to, degrees, grow), result); }
  Vector3 fromOpposite = RotateTowards(Vector3::Right(), -Vector3::Right(), 30, 0);
  EXPECT_NEAR(Angle(fromOpposite, Vector3::Right()), 30, 1e-3f);
  EXPECT_NEAR(Length(fromOpposite), 1, 1e-6f);
  EXPECT_EQ(Slerp(Vector3(0, 0, 1), {3, 0, 0}, 0.5f), Vector3(std::sqrt(2.0f), 0, std::sqrt(2.0f)));
}

TEST(Color, ToBytesAndBack) {
  Color32 bytes = Color(0.5f, -1, 7, kNan);
  EXPECT_EQ(bytes, Color32(128, 0, 255, 0));
  EXPECT_EQ(Color(Color32(51, 0, 255)), Color(0.2f, 0, 1, 1));
  EXPECT_EQ(Lerp(Color::Clear(), Color::White(), 0.25f), Color(0.25f, 0.25f, 0.25f, 0.25f));
}

}  // namespace
}  // namespace engine
