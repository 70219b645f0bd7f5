/*
 * Brings a menu world into an arena as a command line would: the flags are added before the world
 * starts, the account service is placed in an otherwise empty scene and logs in, and only then is
 * the arena loaded and awaited together with the session.
 */
#pragma once

#include "engine/storage/Files.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "menu/shell/start/LogInDialog.h"
#include "online/TesselManager.h"
#include "support/menu/MenuTest.h"

namespace game {

// A developer who opens an arena from the command line.
struct ArenaToolTest : MenuTest {
  void OpenRooftop(const std::vector<std::string>& flags) {
    std::vector<std::string>& arguments = WorldSettings::Current->arguments;
    arguments.insert(arguments.end(), {"-endpoint", Endpoint().Str(), "-scene", "Rooftop"});
    arguments.insert(arguments.end(), flags.begin(), flags.end());
    world.Start("Empty");
    Clone(Resources::Load<Object>("Prefabs/Services/Account"));
    LogInDialog::SetLogInMethod();
    Scenes::Load("Rooftop");
    Await([&] { return Scenes::ActiveName() == "Rooftop" && Session().IsReady.Value; });
  }

  static std::string FileWith(const Text& settings) {
    Files::WriteText("settings.json", settings);
    return Files::DataFolder() / "settings.json";
  }

  static Ref<Hero> LocalHero() {
    // Gives an empty reference while no spawned hero is controlled here, so callers can poll it.
    for (Hero& hero : *Hero::Spawned)
      if (hero.Character()->IsControlledLocally()) return &hero;
    return {};
  }
};

}  // namespace game
