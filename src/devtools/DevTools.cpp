#include "devtools/DevTools.h"

#include "engine/world/App.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/WorldSettings.h"

namespace game::DevTools {
namespace {

using namespace engine;

bool Everywhere(const Text&) { return true; }
bool InMenu(const Text& scene) { return scene == "MainMenu"; }

struct Tool {
  const char* flag;
  const char* name;  // of its template in Prefabs/Tools
  bool (*belongs)(const Text& scene);
};

constexpr Tool kTools[] = {
    {"-selfplay", "SelfPlay", &Everywhere},
    {"-selfplay", "SelfPlayMenu", &InMenu},
    {"-record", "Recorder", &Everywhere},
};

PerWorld<std::array<Ref<Object>, std::size(kTools)>> s_Added;

// One that keeps itself across scenes is there already.
void AddTo(const Text& scene) {
  for (size_t i = 0; i < std::size(kTools); ++i) {
    const Tool& tool = kTools[i];
    Ref<Object>& added = (*s_Added)[i];
    if (added || !WorldSettings::Current->HasArgument(tool.flag) || !tool.belongs(scene)) continue;
    added = Clone(Resources::Load<Object>(Text("Prefabs/Tools/") + tool.name));
  }
}

const LoadHook s_Watch = BeforeFirstScene([] { Scenes::OnLoaded->Add(&AddTo); });

}  // namespace

bool IsDeveloper() { return WorldSettings::Current->HasArgument("-dev"); }

}  // namespace game::DevTools
