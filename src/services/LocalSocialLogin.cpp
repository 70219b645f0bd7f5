#include "services/LocalSocialLogin.h"

#include "engine/world/Device.h"
#include "engine/world/WorldSettings.h"

namespace services {

SocialLogin& SocialLogin::Inst() { return *LocalSocialLogin::Current; }

LocalSocialLogin::LocalSocialLogin() : nextUser("social-" + engine::Device::Facts->id) {
  std::string name = engine::WorldSettings::Current->ArgumentAfter("-social");
  if (!name.empty()) user = nextUser = name;
}

void LocalSocialLogin::Initialise(Callback<> done) {
  Reply("Initialise", [this, done](const Text& error) {
    m_IsInitialised = error.IsAbsent();
    done();
  });
}

void LocalSocialLogin::LogIn(const List<Text>& permissions, Callback<> done) {
  std::string call = "LogIn";
  for (const Text& permission : permissions) call += " " + permission.Str();
  Reply(call, [this, done](const Text& error) {
    if (error.IsAbsent()) user = nextUser;
    done();
  });
}

void LocalSocialLogin::LogOut() {
  Note("LogOut");
  user = {};
}

}  // namespace services
