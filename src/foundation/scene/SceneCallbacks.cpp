/*
 * Collects a scene's listeners when the component is created and calls each group at its moment:
 * creation, first frame, teardown. A flag for the whole world is raised during teardown and
 * lowered again when a scene has loaded or a new instance is created.
 */
#include "foundation/scene/SceneCallbacks.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"

namespace game {

REGISTER(SceneCallbacks);

namespace {

const LoadHook s_Watch = BeforeFirstScene(
    [] { Scenes::OnLoaded->Add([](const Text&) { *SceneCallbacks::IsSceneBeingDestroyed = false; }); });

template <class Listener>
void Find(List<Ref<Listener>>& listeners) {
  for (const Ref<Object>& root : Scenes::Roots())
    for (const Ref<Listener>& listener : root->GetAllInChildren<Listener>())
      if (!listeners.Contains(listener)) listeners.Add(listener);
}

template <class Listener>
void Call(List<Ref<Listener>>& listeners, void (Listener::*method)()) {
  // Emptying the list first means one call per listener, and a listener that changes the list
  // can't disturb the loop. Destroyed ones are skipped.
  for (const Ref<Listener>& listener : std::exchange(listeners, {}))
    if (listener) Guard("a scene's listener", [&] { (listener.Get()->*method)(); });
}

}  // namespace

void SceneCallbacks::OnCreate() {
  *IsSceneBeingDestroyed = false;
  // Remembered for OnDestroying: the removal of a duplicate must not pass for the scene's
  // teardown.
  m_IsDuplicate = Inst() != this;
  if (m_IsDuplicate) {
    Destroy(this);
    return Log::Error("Dublicate SceneCallbacks found");
  }
  Find(sceneAwakes);
  Find(sceneStarts);
  Find(sceneDestroys);
  Call(sceneAwakes, &ISceneAwakeListener::OnSceneAwake);
}

void SceneCallbacks::OnFirstFrame() { Call(sceneStarts, &ISceneStartListener::OnSceneStart); }

void SceneCallbacks::OnDestroying() {
  if (!m_IsDuplicate) *IsSceneBeingDestroyed = true;
  MonoSingleton::OnDestroying();
  if (!m_IsDuplicate) Call(sceneDestroys, &ISceneDestroyListener::OnSceneDestroy);
}

}  // namespace game
