/*
 * Adds developers' tools to the scenes, as the command line asks. A hook set before the first
 * scene makes each loaded scene call AddTo, which goes through kTools and clones the templates
 * whose flag is given and whose condition fits the scene. LoadTool builds a template from a
 * developer's file instead, for AddTo and for other callers.
 */
#include "devtools/DevTools.h"

#include "devtools/connection/NetworkConnectionUI.h"
#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/WorldSettings.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "match/rules/SceneData.h"
#include "net/NetworkManager.h"
#include "online/TesselManager.h"

namespace game::DevTools {
namespace {

bool WithSession(const Text&) { return TesselManager::HasInstanceCheck(); }
bool InMenu(const Text& scene) { return scene == "MainMenu"; }
bool BeforeMatches(const Text& scene) { return WithSession(scene) && (scene == "Start" || InMenu(scene)); }

const Text kFolder = "Prefabs/Tools/";
PerWorld<bool> s_HasSeenMenu;  // from then on it starts the matches

bool InChosenArena(const Text&) {
  const WorldSettings& settings = *WorldSettings::Current;
  return settings.HasArgument("-scene") && !settings.HasArgument("-batchmode") && !*s_HasSeenMenu &&
         SceneData::HasInstanceCheck();
}

bool OnServerWithoutPanel(const Text&) {
  // The last condition keeps a scene that has a panel from getting a second one.
  return net::NetworkManager::Peer() == net::PeerType::Client && SceneData::HasInstanceCheck() &&
         !Scenes::Find<NetworkConnectionUI>();
}

struct Tool {
  const char* flag;
  const char* name;  // of its template in Prefabs/Tools
  bool (*belongs)(const Text& scene);
  bool takesFile = false;  // after its flag
};

constexpr Tool kTools[] = {
    {"-dev", "TestPanel", &BeforeMatches},
    {"-dev", "Connection", &InChosenArena},
    {"-watchserver", "Connection", &OnServerWithoutPanel},
    {"-switches", "Switches", &InChosenArena, true},
    {"-selfplay", "SelfPlay", &WithSession},
    {"-selfplay", "SelfPlayMenu", &InMenu},
    {"-record", "Recorder", &WithSession},
};

// One slot for each row of kTools, at the same index. A filled slot keeps AddTo from cloning that
// row's tool again.
PerWorld<std::array<Ref<Object>, std::size(kTools)>> s_Added;

// One that keeps itself across scenes is there already.
void AddTo(const Text& scene) {
  // Comes before the loop, so that InChosenArena is already false for the menu itself and for each
  // scene after it.
  if (InMenu(scene)) *s_HasSeenMenu = true;
  for (size_t i = 0; i < std::size(kTools); ++i) {
    const Tool& tool = kTools[i];
    Ref<Object>& added = (*s_Added)[i];
    // The flag is tested before the argument after it is read below.
    if (added || !WorldSettings::Current->HasArgument(tool.flag) || !tool.belongs(scene)) continue;
    Ref<Object> source = tool.takesFile ? LoadTool(tool.name, WorldSettings::Current->ArgumentAfter(tool.flag))
                                        : Resources::Load<Object>(kFolder + tool.name);
    if (source) added = Clone(source);
    // LoadTool's template belongs to the caller and is done with once it is cloned. One from
    // Resources isn't ours to destroy.
    if (tool.takesFile) DestroyNow(source);
  }
}

// Nothing reads it: setting it up is what registers AddTo.
const LoadHook s_Watch = BeforeFirstScene([] { Scenes::OnLoaded->Add(&AddTo); });

}  // namespace

bool IsDeveloper() { return WorldSettings::Current->HasArgument("-dev"); }

Ref<Object> LoadTool(const Text& name, const Text& file) {
  Ref<Object> tool;
  Guard("the settings in \"" + file + "\"", [&] {
    // A relative path starts at the working directory; an absolute one replaces it, as the
    // operator / of paths does.
    Value tree = ParseJson(Files::ReadText(std::filesystem::current_path() / file.Str()));
    if (!tree.AsObject()) throw FormatFault("They are written in braces.");
    // A copy, because the template's path is added to what the file says. The file itself needn't
    // name one.
    Value::Object members = *tree.AsObject();
    members.Set("template", kFolder + name);
    tool = ContentBuilder(file).BuildTemplate(std::move(members));
  });
  // Still empty if anything in the guarded part threw, as the assignment is its last step.
  return tool;
}

void SelectHero(const Text& heroId) { SecurePlayerPrefs::SetString("selected_character", heroId); }

}  // namespace game::DevTools
