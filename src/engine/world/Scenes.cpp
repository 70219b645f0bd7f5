/*
 * Changes scenes and searches the objects in them. Load() only notes a name; LoadRequested() then
 * destroys the active scene's roots, builds the new ones from the scene's file and wakes them,
 * raising its events in between. Objects in the kept scene are left alone by this, until Close()
 * destroys both. KeepAcrossScenes() and MoveToActiveScene() move a root from one to the other.
 */
#include "engine/world/Scenes.h"

#include "engine/base/Log.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Clock.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Life.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

struct SceneState {
  std::unique_ptr<Scene> active = std::make_unique<Scene>();
  Scene kept;  // outlives scene changes
  std::optional<Text> requested;
};
PerWorld<SceneState> s_State;

// The limit ends the loop even if hooks make a new root for each one destroyed.
void DestroyRoots(Scene& scene) {
  // Hooks may make something new: it goes, too.
  for (int made = 0; !scene.roots.empty() && made < 100'000; ++made) DestroyNow(Ref(scene.roots.front()->GetObject()));
}

// As `scenes.json` lists them, below "Scenes/". A scene is called by its file's name, whatever its folder.
std::vector<Text> ScenePaths(const Value* list) {
  std::vector<Text> paths;
  if (list && list->AsArray())
    for (const Value& path : *list->AsArray()) paths.push_back("Scenes/" + path.ToText());
  return paths;
}

Text NameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// If two folders hold a scene of the same name, the first in the list is taken. An unknown name
// gives an empty text.
Text PathOf(const Text& name, const Value* list) {
  for (const Text& path : ScenePaths(list))
    if (NameOf(path) == name) return path;
  return {};
}

}  // namespace

Scene& Scenes::Active() { return *s_State->active; }
Text Scenes::ActiveName() { return Active().name; }

List<Text> Scenes::Names() {
  auto names = List<Text>::Empty();
  for (const Text& path : ScenePaths(Resources::ReadFile("scenes"))) names.Add(NameOf(path));
  return names;
}

bool Scenes::Load(const Text& name) {
  if (!Names().Contains(name)) {
    Log::Error("There is no scene \"" + name + "\".");
    return false;
  }
  // Replaces an earlier request, so of two calls before LoadRequested() only the second scene is
  // loaded, though OnRequested is raised for both.
  s_State->requested = name;
  OnRequested->RaiseGuarded();
  return true;
}

bool Scenes::Load(int index) {
  List<Text> names = Names();
  if (index >= 0 && index < names.Count()) return Load(names[index]);
  Log::Error("There is no scene " + std::to_string(index) + ".");
  return false;
}

void Scenes::LoadRequested() {
  SceneState& state = *s_State;
  if (!state.requested) return;
  // Cleared before any hook runs, so a Load() called by a hook during the change is kept for the
  // next LoadRequested().
  Text name = *std::exchange(state.requested, std::nullopt);
  Text previous = ActiveName();
  Life& life = *Life::Current;

  // The old roots go while the scene still bears its old name, so ActiveName() in their hooks
  // gives the scene being left.
  DestroyRoots(*state.active);
  state.active->name = name;
  Clock::MarkSceneLoaded();
  Text path = PathOf(name, Resources::ReadFile("scenes"));
  const Value* tree = Resources::ReadFile(path);
  // Held as Refs because an OnBuilt handler, or the waking of an earlier root, may destroy a later
  // one, which is then skipped.
  std::vector<Ref<Object>> roots;
  if (tree)
    for (Object* root : ContentBuilder(path).BuildScene(*tree, state.active.get())) roots.push_back(root);
  else
    Breakdown::End(DeviceTrouble::DamagedGame, path + ": the scene's file is missing.");

  OnBuilt->RaiseGuarded();
  // Woken only when the whole scene is built, so a hook can find objects that stand further down
  // in the file.
  for (const Ref<Object>& root : roots)
    if (root) life.Wake(*root);
  OnLoaded->RaiseGuarded(name);
  OnActiveChanged->RaiseGuarded(previous, name);
}

void Scenes::Close() {
  DestroyRoots(*s_State->active);
  DestroyRoots(s_State->kept);
}

List<Ref<Object>> Scenes::Roots() {
  auto roots = List<Ref<Object>>::Empty();
  for (Transform* root : Active().roots) roots.Add(root->GetObject());
  return roots;
}

void Scenes::Visit(const ClassInfo* info, Inactive inactive, FunctionRef<bool(Component&)> visit) {
  Life::Current->VisitAll(info, inactive, visit);
}

Ref<Object> Scenes::FindObject(std::string_view name) {
  Object* found = nullptr;
  Visit(nullptr, ActiveOnly, [&](Component& component) {
    // Looks only at transforms, so an object is compared once and not again for its other
    // components.
    if (&component != component.GetTransform() || component.Name().View() != name) return false;
    found = component.GetObject();
    return true;
  });
  return found;
}

namespace {

void Move(const Ref<Object>& object, Scene& from, Scene& to) {
  if (!object || object->GetTransform()->Parent()) return;
  // A root that isn't in the from scene is left alone, so a second KeepAcrossScenes() does
  // nothing.
  if (std::erase(from.roots, object->GetTransform()) == 0) return;
  to.roots.push_back(object->GetTransform());
  Life::Current->SetScene(*object, &to);
}

}  // namespace

void KeepAcrossScenes(const Ref<Object>& object) { Move(object, Scenes::Active(), s_State->kept); }
void MoveToActiveScene(const Ref<Object>& object) { Move(object, s_State->kept, Scenes::Active()); }

}  // namespace engine
