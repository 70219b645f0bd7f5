#pragma once

#include "engine/world/App.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

// Changes scenes behind the loading window, if there is one. Whoever asks for a scene last gets it, and he alone is
// called back.
//   UISceneLoader::LoadScene("MainMenu");
class UISceneLoader : public MonoSingletonCreateableDontDestroyOnLoad<UISceneLoader> {
  DESCRIBED(UISceneLoader, MonoSingletonCreateableDontDestroyOnLoad<UISceneLoader>)

 public:
  static inline PerWorld<Event<Text>> OnSceneLoading;  // its name, before anything else happens

  static void LoadScene(const Text& sceneName, const Callback<>& callback = {});  // called a frame after it has loaded
  static bool IsLoading() { return *s_IsLoading; }
  static bool IsQuitting() { return App::IsQuitting(); }
  static Text GetSceneNameFromScenePath(const Text& scenePath);

 protected:
  void OnSingletonInitialize() override;

 private:
  void OnSceneLoaded();
  void Load(int wish, const Text& sceneName, const Callback<>& callback);
  Routine CallWhenLoaded(int wish, Callback<> callback);

  static inline PerWorld<bool> s_IsLoading;
  int m_LastWish = 0;  // anybody's
};

}  // namespace game
