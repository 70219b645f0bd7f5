/*
 * Logs in a made-up user and keeps him in a file. The constructor takes the kept one, or the one
 * from the command line, who goes first. LogIn makes nextUser the current user, LogOut clears him,
 * and both write the file through Keep.
 */
#include "services/LocalSocialLogin.h"

#include "engine/storage/Files.h"
#include "engine/world/Device.h"
#include "engine/world/WorldSettings.h"

namespace services {

using engine::Files;

namespace {

constexpr int kLongestName = 1'000;

Text KeptUser() {
  Text user;
  constexpr const char* kFile = LocalSocialLogin::kFile;
  // Before the first log-in there is no file, which is no fault to report.
  if (exists(Files::DataFolder() / kFile))
    engine::Guard("the kept log-in", [&] { user = Files::ReadText(kFile, kLongestName); });
  // A log-out leaves an empty file. It must become an absent text, since IsLoggedIn asks for
  // absence, not emptiness.
  return user.IsEmpty() ? Text() : user;
}

}  // namespace

SocialLogin& SocialLogin::Inst() { return *LocalSocialLogin::Current; }

LocalSocialLogin::LocalSocialLogin() : nextUser("social-" + engine::Device::Facts->id) {
  user = KeptUser();
  std::string name = engine::WorldSettings::Current->ArgumentAfter("-social");
  // Also nextUser, so that logging out and in again gives the same name. The file isn't written
  // until then.
  if (!name.empty()) user = nextUser = name;
}

void LocalSocialLogin::Initialise(Callback<> done) {
  Reply("Initialise", [this, done](const Text& error) {
    m_IsInitialised = error.IsAbsent();
    // Called after a failure too; the caller learns the outcome from IsInitialised. Until that is
    // true, even a kept user doesn't count as logged in.
    done();
  });
}

void LocalSocialLogin::LogIn(const List<Text>& permissions, Callback<> done) {
  std::string call = "LogIn";
  for (const Text& permission : permissions) call += " " + permission.Str();
  Reply(call, [this, done](const Text& error) {
    // On an error the user stays who he was, and the file is left alone.
    if (error.IsAbsent()) {
      user = nextUser;
      Keep();
    }
    done();
  });
}

void LocalSocialLogin::LogOut() {
  Note("LogOut");
  user = {};
  Keep();
}

void LocalSocialLogin::Keep() const {
  engine::Guard("keeping the log-in", [this] { Files::WriteText(kFile, user.View()); });
}

}  // namespace services
