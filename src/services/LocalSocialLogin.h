#pragma once

#include "engine/base/PerWorld.h"
#include "services/SocialLogin.h"
#include "services/StandIn.h"

namespace services {

// Whoever logs in stays so over all starts, until he logs out. "-social NAME" on the command line logs that one in. A
// failing log-in is one that was cancelled.
class LocalSocialLogin : public SocialLogin, public StandIn {
 public:
  static inline engine::PerWorld<LocalSocialLogin> Current;
  // Who is logged in. Preferences go when another account signs in, as it does with his first log-in.
  static constexpr const char* kFile = "social-login.txt";
  LocalSocialLogin();

  Text user;      // whoever is logged in
  Text nextUser;  // whoever logs in

  void Initialise(Callback<> done) override;
  bool IsInitialised() const override { return m_IsInitialised; }
  void LogIn(const List<Text>& permissions, Callback<> done) override;
  void LogOut() override;
  bool IsLoggedIn() const override { return m_IsInitialised && !user.IsAbsent(); }
  Text Token() const override { return IsLoggedIn() ? "token of " + user : Text(); }
  Text UserId() const override { return IsLoggedIn() ? user : Text(); }

 private:
  void Keep() const;

  bool m_IsInitialised = false;
};

}  // namespace services
