#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

// The address of a picture that may exist in a file for each kind of phone. In content it is a plain address or JSON,
// in which a postfix alone stands for the address with that in place of its ending.
struct MultyUrl {
  DESCRIBED(MultyUrl)
  static constexpr const char* ANDROID_POSTFIX = "_android.pvr";
  static constexpr const char* IOS_POSTFIX = "_ios.pvr";

  FIELD(url, Text);
  FIELD(android, Text);
  FIELD(ios, Text);

  static MultyUrl Create(const Text& value);
  static Text AsString(const MultyUrl& value);  // as short as Create understands it

  Text Url() const;  // what is to be fetched here
};

}  // namespace game
