/*
 * Changes scenes behind the loading window and numbers the requests, so that a later one outdates
 * those before it. LoadScene hands its number to Load, directly or through the window's callback,
 * and Load drops it if it is no longer the last.
 */
#include "ui/windows/UISceneLoader.h"

#include <filesystem>

#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(UISceneLoader);

void UISceneLoader::OnSingletonInitialize() {
  Scenes::OnRequested->Add(this, [this] { ++m_LastWish; });
  Scenes::OnLoaded->Add(this, [this](const Text&) { OnSceneLoaded(); });
}

void UISceneLoader::LoadScene(const Text& sceneName, const Callback<>& callback) {
  if (sceneName.IsEmpty()) return;
  Ref<UISceneLoader> loader = Inst();
  *s_IsLoading = true;
  OnSceneLoading->RaiseGuarded(sceneName);
  // Taken after the event, so if a listener asks for a scene itself, this outer request has the
  // higher number and wins.
  const int wish = ++loader->m_LastWish;
  if (!UILoadingWindow::HasInstanceCheck()) return loader->Load(wish, sceneName, callback);
  UILoadingWindow::Inst()->Show({loader.Get(), [=] { loader->Load(wish, sceneName, callback); }});
  UILoadingWindow::Inst()->SetProgress(0.5f, false);
}

void UISceneLoader::Load(int wish, const Text& sceneName, const Callback<>& callback) {
  if (wish != m_LastWish) return;
  if (!Scenes::Load(sceneName)) return OnSceneLoaded();  // there is none of that name
  *s_IsLoading = true;                                   // an older wish may have been fulfilled meanwhile
  // The number is read anew because a request to Scenes raises m_LastWish through OnRequested.
  if (callback) Start(CallWhenLoaded(m_LastWish, callback));
}

Routine UISceneLoader::CallWhenLoaded(int wish, Callback<> callback) {
  // A newer wish ends the wait too, and the check below then skips the callback.
  co_await Until([=, this] { return !IsLoading() || wish != m_LastWish; });
  if (wish == m_LastWish) callback();
}

// Whoever loaded it.
void UISceneLoader::OnSceneLoaded() {
  *s_IsLoading = false;
  if (!UILoadingWindow::HasInstanceCheck()) return;
  UILoadingWindow::Inst()->ResetProgress();
  UILoadingWindow::Inst()->Hide();
}

// "Levels/Arena.scene" gives "Arena".
Text UISceneLoader::GetSceneNameFromScenePath(const Text& scenePath) {
  return std::filesystem::path(scenePath.Str()).stem().string();
}

}  // namespace game
