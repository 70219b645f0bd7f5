#pragma once

#include "foundation/core/ModuleBase.h"

namespace game::GameTools {

class GameSettings;

// Frame rate, resolution and quality. Matches are drawn with fewer pixels than menus, and below the finest level
// with fewer triangles.
class GraphicsSettings : public ModuleBase<GameSettings> {
  DESCRIBED(GraphicsSettings, ModuleBase<GameSettings>)

 public:
  static constexpr int kFinestLevel = 2;

  static GraphicsSettings& Inst();

  static int MaxFrameRate();
  static void SetMaxFrameRate(int rate);
  static int QualityLevel();
  static void SetQualityLevel(int level);

  static Vector2 DefaultResolution();  // of a window as it is; of a phone as the first run found it
  Vector2 CalculateScale(Vector2 defaultResolution, float scale) const;

  void Destroy() override;

 private:
  void OnInitialize() override;
  void OnSceneLoading(const Text& sceneName);
  void OnFrameEnd();
  void Apply();

  FIELD(maxFrameRate, int) = 60;
  FIELD(menuResolutionScale, float) = 1;  // in scenes with "Menu" in their name
  FIELD(gameplayResolutionScale, float) = 0.6f;
  FIELD(minResolution, int) = 480;  // lines
  FIELD(maxResolution, int) = 1080;
  FIELD(lowestQualityResolution, int) = 480;  // of a match at that level, at most

  bool m_IsMenu = false;
};

}  // namespace game::GameTools
