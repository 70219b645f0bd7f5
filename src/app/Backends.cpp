#include "app/Backends.h"

#include <cstdio>

#include "app/DataFolders.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/Countries.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/ProcessLauncher.h"
#include "backend/local/store/SharedStore.h"
#include "engine/web/LocalNetwork.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Clock.h"
#include "engine/world/World.h"
#include "online/records/HostedModes.h"

namespace game {

using namespace tessel;

namespace {

constexpr const char* kAlone = "127.0.0.1";  // the address of a machine without a network

// None where it can't have its store or its port; the log says why.
std::unique_ptr<LocalBackend> StartBackend(LocalBackendSettings settings) {
  try {
    if (settings.isShared) DataFolders::TakeSharedStore(*WorldSettings::Current);
    auto backend = std::make_unique<LocalBackend>(settings);
    if (backend->Active() && !App::IsQuitting()) return backend;  // the game's own data may be damaged
  } catch (const FileFault& fault) { Breakdown::End(fault); }
  return nullptr;
}

// A machine that moves gets another address, and then the line that was printed leads nowhere.
void WatchAddress(LocalBackend& backend) {
  struct Watch {
    Text address;
    double next;
  };
  constexpr double kPause = 10;  // s
  auto watch = std::make_shared<Watch>(LocalNetwork::FirstAddress(), Clock::Real() + kPause);
  backend.OnUpdate.Add(&backend, [watch, &backend] {
    if (Clock::Real() < watch->next) return;
    watch->next = Clock::Real() + kPause;
    Text now = LocalNetwork::FirstAddress();
    if (now == watch->address || now == kAlone) return;
    watch->address = now;
    Log::Info(
        Format("This machine has another address. In its network the game now starts with\n\n"
               "./play -endpoint {0}:{1}\n",
               now, backend.server.Port()));
  });
}

void TellHowToStart(const LocalBackend& backend) {
  const Text endpoint = backend.Endpoint(), own = LocalNetwork::FirstAddress();
  std::printf("The backend listens at %s. Everybody starts the game with\n\n    ./play -endpoint %s\n\n",
              endpoint.c_str(), endpoint.c_str());
  if (own == kAlone)
    std::printf(
        "This machine has no address in a network, so only whoever plays on it gets in. Once it has one, the line for "
        "all others follows here.\n\n");
  else if (own != backend.settings.address)
    std::printf(
        "Where that doesn't lead here, as in many homes, whoever is in this machine's network takes\n\n"
        "    ./play -endpoint %s:%d\n\n",
        own.c_str(), backend.server.Port());
}

}  // namespace

int Backends::Serve(World& world, const WorldSettings& settings) {
  Text address = settings.ArgumentAfter("-address");
  auto backend = StartBackend({.isShared = true,
                               .port = uint16_t(std::atoi(settings.ArgumentAfter("-backend").c_str())),
                               .country = CountryNamed(settings.ArgumentAfter("-country")),
                               .address = address.IsEmpty() ? LocalNetwork::FirstAddress() : address});
  if (!backend) return 1;
  backend->matches->Open(std::make_unique<ProcessLauncher>(), HostedModes(backend->rules.titleData));
  TellHowToStart(*backend);
  TellOfAccountsLeftBehind(DataFolders::OfSharedBackend(settings));
  WatchAddress(*backend);
  world.Loop();
  return 0;
}

std::unique_ptr<LocalBackend> Backends::StartOwn() {
  auto backend = StartBackend({.country = CountryOfDevice()});
  std::vector<std::string>& arguments = WorldSettings::Current->arguments;
  if (backend) arguments.insert(arguments.end(), {"-endpoint", backend->Endpoint().Str()});
  return backend;
}

}  // namespace game
