#pragma once

namespace game {

// There from the start: an empty list or map, or a record as its constructor makes it. Without it they are absent.
//   KEY(10, friends, List<Text>) = Fresh;
inline constexpr struct {
  template <class T>
  requires requires { T::Empty(); }
  operator T() const { return T::Empty(); }
  template <class T>
  requires requires { T::Make(); }
  operator T() const { return T::Make(); }
} Fresh;

}  // namespace game
