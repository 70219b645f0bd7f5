#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class TutorialMonolog;

// The guide's boxes of a scene. They are made when one is first asked for.
class TutorialMonologManager : public MonoSingleton<TutorialMonologManager> {
  DESCRIBED(TutorialMonologManager, MonoSingleton<TutorialMonologManager>)

 public:
  static Ref<TutorialMonolog> Get(const Text& monologId);  // none for an unknown id

  List<Ref<TutorialMonolog>> Monologs = List<Ref<TutorialMonolog>>::Empty();
  FIELD(prefabPath, Text) = "Prefabs/Other/TutorialDialogCanvas";

  void Init();
  void Despawn();

 private:
  Ref<Object> spawned;
};

}  // namespace game
