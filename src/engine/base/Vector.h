/*
 * Gives float vectors of different sizes one set of operators and functions. A type derives from
 * Vector with itself as the argument and brings Each and Sum; the operators are built on Each, Dot
 * on both, and lengths, angles and projections on Dot. The functions that divide by a length
 * settle the case of a zero vector first, so they give a zero, an unchanged vector or the target
 * instead of NaN.
 */
#pragma once

#include <functional>

#include "engine/base/Numbers.h"

namespace engine {

// The names of a type's floats, for JSON and content; vectors and colours give theirs.
template <class T>
inline constexpr const char* kParts = nullptr;

// For types that hold nothing but floats.
template <class T>
struct Components {
  // The floats are members of T, not of this empty base, hence the cast to T first. T must hold
  // its floats without gaps, and the index isn't checked.
  float& operator[](int index) { return reinterpret_cast<float*>(static_cast<T*>(this))[index]; }
  float operator[](int index) const { return reinterpret_cast<const float*>(static_cast<const T*>(this))[index]; }
};

// What vectors and colours share. `V` brings `Each`, which applies a function to every component, and `Sum`.
template <class V>
struct Vector : Components<V> {
  friend constexpr V operator+(V a, V b) { return V::Each(std::plus(), a, b); }
  friend constexpr V operator-(V a, V b) { return V::Each(std::minus(), a, b); }
  friend constexpr V operator*(V a, V b) { return V::Each(std::multiplies(), a, b); }
  friend constexpr V operator*(V v, float factor) {
    return V::Each([factor](float component) { return component * factor; }, v);
  }
  friend constexpr V operator*(float factor, V v) { return v * factor; }
  friend constexpr V operator/(V v, float divisor) {
    return V::Each([divisor](float component) { return component / divisor; }, v);
  }
  friend constexpr V operator-(V v) { return V::Each(std::negate(), v); }

  friend constexpr V& operator+=(V& a, V b) { return a = a + b; }
  friend constexpr V& operator-=(V& a, V b) { return a = a - b; }
  friend constexpr V& operator*=(V& a, V b) { return a = a * b; }
  friend constexpr V& operator*=(V& v, float factor) { return v = v * factor; }
  friend constexpr V& operator/=(V& v, float divisor) { return v = v / divisor; }

  // Equal means less than 1e-5 apart, not bit for bit. So two vectors may both equal a third and
  // yet not each other, and one with a NaN doesn't even equal itself.
  friend constexpr bool operator==(V a, V b) { return LengthSquared(a - b) < 1e-10f; }
};

template <class V>
concept AnyVector = std::derived_from<V, Vector<V>>;

// Shorter vectors have no direction.
inline constexpr float kNoLength = 1e-5f;

template <AnyVector V>
constexpr float Dot(V a, Alike<V> b) {
  return (a * b).Sum();
}

template <AnyVector V>
constexpr float LengthSquared(V v) {
  return Dot(v, v);
}

template <AnyVector V>
float Length(V v) {
  return std::sqrt(LengthSquared(v));
}

template <AnyVector V>
float Distance(V a, Alike<V> b) {
  return Length(a - b);
}

template <AnyVector V>
V Normalized(V v) {
  float length = Length(v);
  return length > kNoLength ? v / length : V();
}

template <AnyVector V>
constexpr V Scale(V a, Alike<V> b) {
  return a * b;
}

template <AnyVector V>
constexpr V Min(V a, Alike<V> b) {
  return V::Each([](float x, float y) { return std::min(x, y); }, a, b);
}

template <AnyVector V>
constexpr V Max(V a, Alike<V> b) {
  return V::Each([](float x, float y) { return std::max(x, y); }, a, b);
}

template <AnyVector V>
constexpr bool IsFinite(V v) {
  // A NaN component stays NaN, and one such part spoils the whole sum, which then doesn't equal 0.
  return (v * 0).Sum() == 0;  // 0 times infinity is no number
}

template <AnyVector V>
V MoveTowards(V a, Alike<V> b, float step) {
  float distance = Distance(a, b);
  // Ends on b exactly instead of stepping past it. A negative step moves away from b; the test for
  // 0 then prevents a division by zero where both are the same.
  return distance <= step || distance == 0 ? b : a + (b - a) * (step / distance);
}

template <AnyVector V>
V ClampLength(V v, float longest) {
  float length = Length(v);
  return length > longest ? v * (longest / length) : v;
}

// In degrees, 0..180. Exact for small angles too, where the arc cosine isn't.
template <AnyVector V>
float Angle(V a, Alike<V> b) {
  float lengthA = Length(a), lengthB = Length(b);
  // Written with a negation so that NaN lengths end here as well.
  if (!(lengthA * lengthB >= 1e-15f)) return 0;
  a /= lengthA;
  b /= lengthB;
  // For directions of length 1 that are an angle t apart, the difference is 2 sin(t/2) long and
  // the sum 2 cos(t/2), so the arc tangent gives half the angle. At right angles both are about
  // 1.414 long: 45 degrees, doubled 90.
  return 2 * std::atan2(Length(a - b), Length(a + b)) * kRadToDeg;
}

// The division by the squared length lets onto have any length. A zero onto gives zero, so
// ProjectOnPlane then returns v as it was.
template <AnyVector V>
constexpr V Project(V v, Alike<V> onto) {
  float squared = LengthSquared(onto);
  return squared > 0 ? onto * (Dot(v, onto) / squared) : V();
}

template <AnyVector V>
constexpr V ProjectOnPlane(V v, Alike<V> normal) {
  return v - Project(v, normal);
}

// Here the normal must have length 1, unlike in Project. (1, -1) on the normal (0, 1): the dot
// product is -1, so (0, -2) is taken away and (1, 1) is left.
template <AnyVector V>
constexpr V Reflect(V v, Alike<V> normal) {
  return v - normal * (2 * Dot(v, normal));
}

}  // namespace engine
