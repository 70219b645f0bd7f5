#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "app/Backends.h"
#include "app/CommandLine.h"
#include "app/DataFolders.h"
#include "backend/local/LocalBackend.h"
#include "devtools/editor/ObjectScreenshotTaker.h"
#include "devtools/selfplay/SoakWatch.h"
#include "engine/base/Console.h"
#include "engine/base/Format.h"
#include "engine/base/LogSieve.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/storage/FileLock.h"
#include "engine/storage/Preferences.h"
#include "engine/text/Font.h"
#include "engine/video/VideoRecorder.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"
#include "foundation/core/Prefabs.h"
#include "match/session/DedicatedServer.h"
#include "menu/shell/settings/LocalLanguageObtainer.h"
#include "menu/shell/start/LogInDialog.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"
#include "online/TesselAuth.h"
#include "ui/localization/LocalizationPreset.h"
#include "ui/settings/QualityGovernor.h"
#include "ui/windows/DeviceTroubleWindow.h"

namespace {

// Beside the program, or above it as in a build folder.
std::filesystem::path ContentFolder() {
  std::error_code none;
  for (auto folder = std::filesystem::read_symlink("/proc/self/exe", none).parent_path(); folder.has_relative_path();
       folder = folder.parent_path())
    if (std::filesystem::exists(folder / "content/scenes.json", none)) return folder / "content";
  return "content";
}

// Whether the device lets the game do it.
bool Succeeds(engine::FunctionRef<void()> action) {
  try {
    action();
    return true;
  } catch (const engine::FileFault& fault) { engine::Breakdown::End(fault); }
  return false;
}

// Two games in one folder would be one player twice, and each would write over what the other keeps.
std::unique_ptr<engine::FileLock> TakeFolder() {
  try {
    return std::make_unique<engine::FileLock>(game::DataFolders::kGameLock);
  } catch (const engine::DeviceFault& fault) {
    engine::Breakdown::End(fault.trouble, engine::Format("It can't have the folder {0}: {1}.",
                                                         engine::Files::DataFolder().string(), fault.what()));
  }
  return nullptr;
}

// What outlasts a question to the player, such as a reward that found no room on the disk. Meanwhile no other game may
// go on from what is there.
struct Kept {
  std::unique_ptr<engine::FileLock> folder;
  engine::Text preferences;
};

int HostMatches(engine::World& world) {
  world.Start("Empty");
  bool hasStarted = false;
  net::NetworkManager::OnStartServerEvent->Add([&] { hasStarted = true; });
  game::StartDedicatedServer();
  world.Loop();
  return hasStarted ? 0 : 1;
}

int SaveSprites(engine::World& world, const std::string& file) {
  engine::Window::Open({.isHidden = true});
  world.Start("Empty");
  return game::Kesh::EditorTools::ObjectScreenshotTaker::SaveSprites(file) ? 0 : 1;
}

// A scene of the command line comes without the start's questions. With a mode it is the arena of the matches.
void StartGame(engine::World& world, const engine::WorldSettings& settings) {
  std::string scene = settings.ArgumentAfter("-scene");
  if (scene.empty() || scene == "Start" || settings.HasArgument("-mode")) return world.Start();
  world.Start("Empty");
  engine::Clone(game::Prefabs::Need<engine::Object>("Prefabs/Services/Account"));
  game::LogInDialog::SetLogInMethod();
  engine::Scenes::Load(scene);
}

// Whether a display shows the game. A hidden window needs none.
bool OpenWindow(const engine::WorldSettings& settings, bool isHidden) {
  engine::Window::Settings window{.isHidden = isHidden};
  std::sscanf(settings.ArgumentAfter("-size").c_str(), "%dx%d", &window.width, &window.height);
  {
    engine::LogSieve reason([](std::string_view) { return engine::Window::HasDisplay(); });  // else the caller tells it
    if (!engine::Window::Open(window) && !isHidden) return false;
  }
  *engine::Screen::IsWorldAwaited = &net::NetworkServer::HasGuests;
  engine::Font::Usual();  // workers draw its letters while the first scene is built
  if (!isHidden || settings.HasArgument("-quality")) game::GameTools::QualityGovernor::Start();
  return true;
}

// Whether it could be saved.
bool SavePicture(const std::string& file) {
  engine::Bytes png = engine::Screen::Capture().ToPng();
  if (std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.begin()), png.Count())) return true;
  engine::Log::Error("The picture can't be saved as " + file + ".");
  return false;
}

// Nothing is drawn without a window: meshes that one match needed seldom serve the next.
void ForgetPictures() {
  engine::Scenes::OnBuilt->Add([] { engine::Resources::UnloadUnused(); });
}

// ---- A game, from its start to its end

int Run(engine::World& world, const engine::WorldSettings& settings, Kept& kept) {
  if (engine::Text complaint = game::CommandLine::Complaint(settings); !complaint.IsEmpty()) {
    engine::Console::Print(stderr, complaint);
    return 2;
  }
  if (!Succeeds([] { engine::Files::DataFolder(); })) return 1;
  game::DataFolders::KeepDevice(settings);
  if (settings.HasArgument("-backend")) return game::Backends::Serve(world, settings);
  if (settings.HasArgument("-batchmode") || settings.HasArgument("-nowindow")) ForgetPictures();
  if (settings.HasArgument("-batchmode")) return HostMatches(world);
  if (settings.HasArgument("-sprites")) return SaveSprites(world, settings.ArgumentAfter("-sprites"));

  std::string picture = settings.ArgumentAfter("-picture"), after = settings.ArgumentAfter("-after");
  if (!settings.HasArgument("-nowindow")) engine::Window::Prepare(!picture.empty());
  if (!kept.folder && !(kept.folder = TakeFolder())) return 1;
  engine::Guard("what is left of a film", &engine::VideoRecorder::RemoveLeftovers);
  if (!Succeeds(&engine::Files::CheckRoom)) return 1;  // whatever backend it uses, what it keeps must reach the disk
  if (kept.preferences.IsEmpty()) game::DataFolders::GoOn(settings);
  engine::Preferences::GoOnWith(std::exchange(kept.preferences, {}));
  if (engine::App::IsQuitting()) return 1;  // they can't be read
  std::unique_ptr<game::tessel::LocalBackend> backend;
  if (!game::TesselAuth::KnowsOfBackend() && !(backend = game::Backends::StartOwn())) return 1;
  if (!settings.HasArgument("-nowindow") && !OpenWindow(settings, !picture.empty())) {
    const char* what = engine::Window::HasDisplay() ? "The display can't show the game." : "There is no display.";
    std::fprintf(stderr, "%s To host matches without one: ./play -batchmode\n", what);
    return 1;
  }
  StartGame(world, settings);
  bool isDone = picture.empty();
  double due = after.empty() ? 1 : std::atof(after.c_str());
  engine::Frame::OnEnd->Add([&] {
    if (isDone || engine::Clock::Real() < due) return;
    isDone = SavePicture(picture);
    engine::App::Quit();
  });
  world.Loop();
  return isDone && game::SoakWatch::Result->IsPassed() ? 0 : 1;
}

// ---- When the device lets it go no further

bool HasPlayer(const engine::WorldSettings& settings) {
  return std::ranges::none_of(std::array{"-backend", "-batchmode", "-sprites", "-picture", "-selfplay"},
                              [&](const char* flag) { return settings.HasArgument(flag); });
}

// None before his first time in the menu.
engine::Text ChosenLanguage() {
  return game::LocalLanguageObtainer::IsLocalLanguageSet ? game::LocalizationPreset::GetLanguage() : engine::Text();
}

// Whether he wants the game to start once more. Nothing of this world touches the game's folder.
bool AskPlayer(engine::WorldSettings settings, engine::DeviceTrouble trouble, const engine::Text& language) {
  std::filesystem::path save = std::exchange(settings.data, {}) / game::tessel::LocalBackend::kStore;
  engine::World world(settings);
  if (!OpenWindow(settings, false)) return false;
  world.Start("Empty");
  auto window = game::DeviceTroubleWindow::Open(trouble, language);
  if (!window) return false;
  bool isAnswered = false;
  window->OnAnswered.Add([&] { isAnswered = true; });
  world.Loop();
  if (isAnswered && trouble == engine::DeviceTrouble::DamagedSave)
    engine::Guard("setting the save aside", [&] { game::tessel::Database::SetAside(save); });
  return isAnswered;
}

}  // namespace

int main(int count, char** arguments) {
  std::setvbuf(stdout, nullptr, _IOLBF, 0);  // a server's log is read while it runs
  engine::WorldSettings settings;
  settings.arguments.assign(arguments + 1, arguments + count);
  if (settings.HasArgument("-help") || settings.HasArgument("--help")) {
    std::fputs(game::CommandLine::Help().c_str(), stdout);
    return 0;
  }
  settings.data = game::DataFolders::Of(settings);
  settings.content = ContentFolder();
  settings.seed = std::strtoull(settings.ArgumentAfter("-seed").c_str(), nullptr, 10);

  for (Kept kept;;) {
    engine::Breakdown breakdown;
    engine::Text language;
    {
      engine::World world(settings);
      int code = Run(world, settings, kept);
      breakdown = *engine::Breakdown::Current;
      if (breakdown.trouble == engine::DeviceTrouble::None) return code;
      language = ChosenLanguage();
      world.Close();
      if (kept.preferences.IsEmpty()) kept.preferences = engine::Preferences::Unsaved();
    }
    if (breakdown.trouble == engine::DeviceTrouble::NoFolder) kept = {};  // he begins anew
    engine::Console::Print(stderr, "The game ends. " + breakdown.reason);
    if (!HasPlayer(settings) || !AskPlayer(settings, breakdown.trouble, language)) return 1;
  }
}
