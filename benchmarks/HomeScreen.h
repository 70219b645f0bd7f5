#pragma once

#include <chrono>
#include <thread>

#include "backend/local/LocalBackend.h"
#include "engine/world/World.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/start/LogInDialog.h"
#include "net/NetworkServer.h"

namespace bench {

// As a new player sees it. False when it never comes.
inline bool StartHomeScreen(engine::World& world, const game::tessel::LocalBackend& backend) {
  using namespace game;
  net::NetworkServer::OverrideHeadlessValue(false);
  WorldSettings::Current->arguments = {"-endpoint", backend.Endpoint().Str(), "-anyhero"};
  world.Start();
  LogInDialog::SetLogInMethod();
  for (int i = 0; i < 2000 && !MenuManager::IsReady->Value; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    world.Frame();
  }
  return MenuManager::IsReady->Value;
}

}  // namespace bench
