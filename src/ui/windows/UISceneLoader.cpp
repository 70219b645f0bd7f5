#include "ui/windows/UISceneLoader.h"

#include <filesystem>

#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(UISceneLoader);

void UISceneLoader::OnSingletonInitialize() {
  Scenes::OnLoaded->Add(this, [this](const Text&) { OnSceneLoaded(); });
}

void UISceneLoader::LoadScene(const Text& sceneName, const Callback<>& callback) {
  if (sceneName.IsEmpty()) return;
  Ref<UISceneLoader> loader = Inst();
  *s_IsLoading = true;
  OnSceneLoading->RaiseGuarded(sceneName);
  if (!UILoadingWindow::HasInstanceCheck()) return loader->Load(sceneName, callback);
  UILoadingWindow::Inst()->Show({loader.Get(), [=] { loader->Load(sceneName, callback); }});
  UILoadingWindow::Inst()->SetProgress(0.5f, false);
}

void UISceneLoader::Load(const Text& sceneName, const Callback<>& callback) {
  if (!Scenes::Load(sceneName)) return OnSceneLoaded();  // there is none of that name
  if (callback) Start(CallWhenLoaded(callback));
}

Routine UISceneLoader::CallWhenLoaded(Callback<> callback) {
  co_await Until([] { return !IsLoading(); });
  callback();
}

// Whoever loaded it.
void UISceneLoader::OnSceneLoaded() {
  *s_IsLoading = false;
  if (!UILoadingWindow::HasInstanceCheck()) return;
  UILoadingWindow::Inst()->ResetProgress();
  UILoadingWindow::Inst()->Hide();
}

Text UISceneLoader::GetSceneNameFromScenePath(const Text& scenePath) {
  return std::filesystem::path(scenePath.Str()).stem().string();
}

}  // namespace game
