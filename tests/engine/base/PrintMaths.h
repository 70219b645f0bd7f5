// Readable values in the messages of failed tests.
#pragma once

#include <ostream>

#include "engine/base/Maths.h"

namespace engine {

template <AnyVector V>
void PrintTo(const V& v, std::ostream* out) {
  for (size_t i = 0; i < sizeof(V) / sizeof(float); ++i) *out << (i ? ", " : "(") << v[i];
  *out << ')';
}

inline void PrintTo(const Quaternion& q, std::ostream* out) {
  *out << "Euler ";
  PrintTo(EulerAngles(q), out);
}

}  // namespace engine
