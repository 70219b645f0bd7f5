#pragma once

#include "engine/base/PerWorld.h"
#include "services/SocialLogin.h"
#include "services/StandIn.h"

namespace services {

// Nobody is logged in at start, unless the command line has "-social NAME". A failing log-in is one that was cancelled.
class LocalSocialLogin : public SocialLogin, public StandIn {
 public:
  static inline engine::PerWorld<LocalSocialLogin> Current;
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
  bool m_IsInitialised = false;
};

}  // namespace services
