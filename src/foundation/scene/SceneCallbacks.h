#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

struct ISceneAwakeListener {
  virtual void OnSceneAwake() = 0;

 protected:
  ~ISceneAwakeListener() = default;
};
struct ISceneStartListener {
  virtual void OnSceneStart() = 0;

 protected:
  ~ISceneStartListener() = default;
};
struct ISceneDestroyListener {
  virtual void OnSceneDestroy() = 0;

 protected:
  ~ISceneDestroyListener() = default;
};

// Tells the listeners that came with its scene, inactive ones too, when it comes up, before its first frame, and when
// it is torn down. Stands on the scene's first root, so that everybody else already sees the teardown.
class SceneCallbacks : public MonoSingleton<SceneCallbacks> {
  DESCRIBED(SceneCallbacks, MonoSingleton<SceneCallbacks>)

 public:
  static inline PerWorld<bool> IsSceneBeingDestroyed;  // no time to send, save or reach for singletons

  // It finds them by itself. Those that content lists come first.
  FIELD(sceneAwakes, List<Ref<ISceneAwakeListener>>);
  FIELD(sceneStarts, List<Ref<ISceneStartListener>>);
  FIELD(sceneDestroys, List<Ref<ISceneDestroyListener>>);

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  bool m_IsDuplicate = false;
};

}  // namespace game
