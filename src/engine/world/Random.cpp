/*
 * Draws random numbers that follow from a seed, from one stream per world, or one per thread where
 * no world is current. The constructor spreads the seed over the state, Next() steps it, and the
 * other draws build on Next(), so the number and order of calls decide what comes later. Stream()
 * picks the stream that Random's static calls and Restart() work on.
 */
#include "engine/world/Random.h"

#include <bit>
#include <random>

#include "engine/base/PerWorld.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

uint64_t SystemSeed() {
  std::random_device device;
  return uint64_t(device()) << 32 | device();
}

struct WorldStream : RandomStream {
  WorldStream() : RandomStream(WorldSettings::Current->seed ? WorldSettings::Current->seed : SystemSeed()) {}
};
PerWorld<WorldStream> s_World;
thread_local RandomStream t_Own(SystemSeed());

}  // namespace

// SplitMix64 spreads the seed, xoshiro256** goes on from there.
RandomStream::RandomStream(uint64_t seed) {
  for (uint64_t& part : m_State) {
    seed += 0x9E3779B97F4A7C15;
    uint64_t mixed = (seed ^ seed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    part = mixed ^ mixed >> 31;
  }
}

uint64_t RandomStream::Next() {
  auto& [a, b, c, d] = m_State;
  uint64_t result = std::rotl(b * 5, 7) * 9;
  uint64_t shifted = b << 17;
  c ^= a;
  d ^= b;
  b ^= c;
  a ^= d;
  c ^= shifted;
  d = std::rotl(d, 45);
  return result;
}

double RandomStream::Unit() { return double(Next() >> 11) * 0x1p-53; }

int32_t RandomStream::Int(int32_t a, int32_t b) {
  if (b < a) throw ArgumentRangeFault("b");
  // Equal bounds draw nothing, so the stream stays where it is. The span needs 64 bits, as it can
  // exceed int32_t; for -5 and 5 it is 10, and a draw ending in 7 gives 2.
  return a == b ? a : int32_t(a + int64_t(Next() % uint64_t(int64_t(b) - a)));
}

float RandomStream::Float(float a, float b) {
  double share = double(Next() >> 32) / 0xFFFFFFFF;
  return float(a + (double(b) - a) * share);
}

// No sines here: they differ from machine to machine.
Vector2 RandomStream::InCircle() {
  for (;;) {
    // Drawn in its own statement: C++ leaves the order of arguments open, so two draws in one call
    // could swap x and y.
    float x = Float(-1, 1);
    Vector2 point(x, Float(-1, 1));
    if (LengthSquared(point) <= 1) return point;
  }
}

Vector3 RandomStream::InSphere() {
  for (;;) {
    float x = Float(-1, 1), y = Float(-1, 1);
    Vector3 point(x, y, Float(-1, 1));
    if (LengthSquared(point) <= 1) return point;
  }
}

Vector3 RandomStream::OnSphere() {
  for (;;) {
    Vector3 point = InSphere();
    if (LengthSquared(point) > 0.01f) return Normalized(point);
  }
}

// Marsaglia's way to an even spread over all rotations.
Quaternion RandomStream::Rotation() {
  Vector2 a = InCircle(), b = InCircle();
  while (LengthSquared(b) < 0.0001f) b = InCircle();
  // Brings the four parts to length 1: with squared lengths 0.36 and 0.25 the factor is 1.6, and
  // 0.36 + 0.64 = 1.
  b *= std::sqrt((1 - LengthSquared(a)) / LengthSquared(b));
  return {a.x, a.y, b.x, b.y};
}

RandomStream& Random::Stream() { return WorldValues::HasCurrent() ? *s_World : t_Own; }

void Random::Restart(uint64_t seed) { Stream() = RandomStream(seed); }

}  // namespace engine
