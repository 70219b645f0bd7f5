#pragma once

#include "engine/base/Log.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

// Turns each error of the log into a crash report that names the player and the scene.
class CrashlyticsManager : public MonoDontDestroySingleton<CrashlyticsManager> {
  DESCRIBED(CrashlyticsManager, MonoDontDestroySingleton<CrashlyticsManager>)

 public:
  void OnCloudScriptOnException(const std::exception& exception, const Text& message);
  void OnCloudError(const Text& text);

 protected:
  void OnAwake() override;

 private:
  void NamePlayer();
  void OnLine(const Text& condition, const Text& stackTrace, Log::Kind kind);
};

}  // namespace game
