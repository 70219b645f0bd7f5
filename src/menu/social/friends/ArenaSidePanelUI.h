#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class UIButtonBase;

// The way from the home screen to the players' community, if the title data names one.
class ArenaSidePanelUI : public MonoSingleton<ArenaSidePanelUI>, public ISceneStartListener {
  DESCRIBED(ArenaSidePanelUI, MonoSingleton<ArenaSidePanelUI>)

 public:
  FIELD(joinDiscordButton, Ref<UIButtonBase>);

  void OnSceneStart() override;

 private:
  void OnMenuReady(bool ready);
  void OnJoinDiscordClicked();
};

}  // namespace game
