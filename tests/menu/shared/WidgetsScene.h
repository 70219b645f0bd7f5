#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Resources.h"
#include "menu/shell/start/LogInDialog.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "support/menu/MenuTest.h"

namespace game {

// A player in the developers' scene of the menu's widgets.
struct WidgetsScene : MenuTest {
  explicit WidgetsScene(const Text& page, bool isSeen = false) {
    std::vector<std::string>& arguments = WorldSettings::Current->arguments;
    arguments.insert(arguments.end(), {"-endpoint", Endpoint().Str()});
    world.Start("Empty");
    Clone(Resources::Load<Object>("Prefabs/Services/Account"));
    LogInDialog::SetLogInMethod();
    Scenes::Load("MenuWidgets");
    if (!isSeen) Screen::OnOverlay->Clear();  // even a blind painter takes the photos of items and arenas
    AwaitMenu();
    Tap(("To" + page).View());
  }

  template <class T>
  T& The(std::string_view path) {
    return *Find(path)->Get<T>();
  }
  template <class T>
  T& Make(const Text& name, std::string_view below = "Screen") {
    return *Clone(Resources::Load<T>("Prefabs/Menu/Shared/" + name), Find(below).Get());
  }
  TesselUserInventory& Inventory() { return *Session().Inventory; }
};

}  // namespace game
