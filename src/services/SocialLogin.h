#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::List;
using engine::Text;

// Signing in with an account of a social network.
class SocialLogin {
 public:
  static SocialLogin& Inst();  // the current world's
  virtual ~SocialLogin() = default;

  virtual void Initialise(Callback<> done) = 0;
  virtual bool IsInitialised() const = 0;

  virtual void LogIn(const List<Text>& permissions, Callback<> done) = 0;  // at its end, with or without a user
  virtual void LogOut() = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual Text Token() const = 0;  // both absent without a user
  virtual Text UserId() const = 0;
};

}  // namespace services
