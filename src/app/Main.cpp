#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/Countries.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/ProcessLauncher.h"
#include "devtools/editor/ObjectScreenshotTaker.h"
#include "devtools/selfplay/SoakWatch.h"
#include "engine/base/Fault.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/web/LocalNetwork.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"
#include "match/net/session/DedicatedServer.h"
#include "menu/shell/start/LogInDialog.h"
#include "net/NetworkManager.h"
#include "online/TesselAuth.h"
#include "online/records/HostedModes.h"
#include "ui/settings/QualityGovernor.h"

namespace {

constexpr const char* kHelp = R"(A brawl of simulated heroes.

  -batchmode           hosts matches for others, without display, sound or touch
  -data FOLDER         where preferences and files are kept
  -port N              the port on which a host listens; 7777 with -batchmode
  -scene NAME          the scene to start with; with -batchmode the first arena
  -mode ID             plays or hosts match after match of that mode, without the menu
  -join HOST:PORT      plays on that host, without the menu
  -anyhero             gives a new player a hero without asking, and the whole menu without a guide
  -backend PORT        serves the built-in backend there, and starts a server for each match at the ports above
  -address HOST        with -backend: how players reach this machine; else by its first address on the network
  -country CODE        with -backend: where its new players live, such as DE
  -endpoint HOST:PORT  uses that backend
  -dev                 adds the developers' panels
  -switches FILE       with -scene and an arena: hosts a match there, with the test switches in that file
  -watchserver         shows the log and the figures of the match's server
  -admitdevs           with -batchmode: gives those also to clients on other machines
  -sprites FILE        saves a PNG of each object that the file names, and ends; no display is needed
  -selfplay            the game plays itself, with an account of its own
  -rounds N            with -selfplay: ends after so many matches, or a standstill; the exit code tells of faults
  -nowindow            with -selfplay: needs no display, and draws nothing
  -record              films the camera, a file for each menu and match
  -seed N              the same random numbers in every run
  -link ADDRESS        the link that opened the game
  -games NAME          the device's account with the platform's games services
  -social NAME         who is logged in with the social network
  -allocate JSON       the match for which the fleet's manager chooses this server
  -quality N           0 is the fastest picture, 2 the finest; it is kept
  -size WIDTHxHEIGHT   of the window
  -picture FILE        saves how the game looks after a second, as a PNG, and ends; no display is needed
  -after SECONDS       lets that picture wait
)";

std::filesystem::path UsualDataFolder() {
  if (const char* data = std::getenv("XDG_DATA_HOME")) return std::filesystem::path(data) / "brawl";
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home ? home : ".") / ".local/share/brawl";
}

// A game that plays itself would rename the player, spend his coins and turn his sound off.
std::filesystem::path DataFolder(const engine::WorldSettings& settings) {
  if (std::string folder = settings.ArgumentAfter("-data"); !folder.empty()) return folder;
  return settings.HasArgument("-selfplay") ? UsualDataFolder() / "selfplay" : UsualDataFolder();
}

// Beside the program, or above it as in a build folder.
std::filesystem::path ContentFolder() {
  std::error_code none;
  for (auto folder = std::filesystem::read_symlink("/proc/self/exe", none).parent_path(); folder.has_relative_path();
       folder = folder.parent_path())
    if (std::filesystem::exists(folder / "content/scenes.json", none)) return folder / "content";
  return "content";
}

// None where it can't have its store or its port; the log says why.
std::unique_ptr<game::tessel::LocalBackend> StartBackend(game::tessel::LocalBackendSettings settings) {
  try {
    if (auto backend = std::make_unique<game::tessel::LocalBackend>(settings); backend->Active()) return backend;
  } catch (const engine::FileFault& fault) { engine::Log::Error(fault.what()); }
  return nullptr;
}

// Until it is ended.
int ServeBackend(engine::World& world, const engine::WorldSettings& settings) {
  engine::Text address = settings.ArgumentAfter("-address");
  auto backend = StartBackend({.isShared = true,
                               .port = uint16_t(std::atoi(settings.ArgumentAfter("-backend").c_str())),
                               .country = game::tessel::CountryNamed(settings.ArgumentAfter("-country")),
                               .address = address.IsEmpty() ? engine::LocalNetwork::FirstAddress() : address});
  if (!backend) return 1;
  backend->matches->Open(std::make_unique<game::tessel::ProcessLauncher>(),
                         game::HostedModes(backend->rules.titleData));
  std::printf("The backend listens at %s.\n", backend->Endpoint().c_str());
  world.Loop();
  return 0;
}

// A player without a backend gets his own.
std::unique_ptr<game::tessel::LocalBackend> OwnBackend() {
  auto backend = StartBackend({.country = game::tessel::CountryOfDevice()});
  std::vector<std::string>& arguments = engine::WorldSettings::Current->arguments;
  if (backend) arguments.insert(arguments.end(), {"-endpoint", backend->Endpoint().Str()});
  return backend;
}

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

// A scene of the command line comes without the start's questions.
void StartWith(engine::World& world, const std::string& scene) {
  if (scene.empty() || scene == "Start") return world.Start();
  world.Start("Empty");
  engine::Clone(engine::Resources::Load<engine::Object>("Prefabs/Services/Account"));
  game::LogInDialog::SetLogInMethod();
  engine::Scenes::Load(scene);
}

void OpenWindow(const engine::WorldSettings& settings, bool isHidden) {
  engine::Window::Settings window{.isHidden = isHidden};
  std::sscanf(settings.ArgumentAfter("-size").c_str(), "%dx%d", &window.width, &window.height);
  engine::Window::Open(window);
  if (!isHidden || settings.HasArgument("-quality")) game::GameTools::QualityGovernor::Start();
}

// Whether it could be saved.
bool SavePicture(const std::string& file) {
  engine::Bytes png = engine::Screen::Capture().ToPng();
  return bool(std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.begin()), png.Count()));
}

}  // namespace

int main(int count, char** arguments) {
  std::setvbuf(stdout, nullptr, _IOLBF, 0);  // a server's log is read while it runs
  engine::WorldSettings settings;
  settings.arguments.assign(arguments + 1, arguments + count);
  if (settings.HasArgument("-help") || settings.HasArgument("--help")) {
    std::fputs(kHelp, stdout);
    return 0;
  }
  settings.data = DataFolder(settings);
  settings.content = ContentFolder();
  settings.seed = std::strtoull(settings.ArgumentAfter("-seed").c_str(), nullptr, 10);

  engine::World world(settings);
  if (settings.HasArgument("-backend")) return ServeBackend(world, settings);
  if (settings.HasArgument("-batchmode")) return HostMatches(world);
  if (settings.HasArgument("-sprites")) return SaveSprites(world, settings.ArgumentAfter("-sprites"));

  std::unique_ptr<game::tessel::LocalBackend> backend;
  if (!game::TesselAuth::KnowsOfBackend() && !(backend = OwnBackend())) return 1;
  std::string picture = settings.ArgumentAfter("-picture"), after = settings.ArgumentAfter("-after");
  if (!settings.HasArgument("-selfplay") || !settings.HasArgument("-nowindow")) OpenWindow(settings, !picture.empty());
  StartWith(world, settings.ArgumentAfter("-scene"));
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
