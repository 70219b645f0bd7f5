#include "menu/shell/start/StartScene.h"

#include "engine/graphics/Screen.h"
#include "online/TesselManager.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(StartScene);

void StartScene::OnFirstFrame() {
  UILoadingWindow::Inst()->Show();  // the end of each load hides it
  Screen::DrawWhenReady();
}

void StartScene::OnEachFrame() {
  if (TesselManager::Inst()->IsReady.Value) Scenes::Load(nextScene);
}

}  // namespace game
