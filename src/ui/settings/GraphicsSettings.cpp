#include "ui/settings/GraphicsSettings.h"

#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/prefs/PersistentObject.h"
#include "ui/settings/GameSettings.h"
#include "ui/windows/UISceneLoader.h"

namespace game::GameTools {

REGISTER(GraphicsSettings);

GraphicsSettings& GraphicsSettings::Inst() { return GameSettings::Inst()->Graphics(); }

int GraphicsSettings::MaxFrameRate() { return Clock::FrameRate(); }
void GraphicsSettings::SetMaxFrameRate(int rate) { Clock::SetFrameRate(rate); }
int GraphicsSettings::QualityLevel() { return Screen::QualityLevel(); }
void GraphicsSettings::SetQualityLevel(int level) { Screen::SetQualityLevel(level); }

void GraphicsSettings::OnInitialize() {
  SetMaxFrameRate(maxFrameRate);
  UISceneLoader::OnSceneLoading->Add(this, &GraphicsSettings::OnSceneLoading);
  OnSceneLoading(Scenes::ActiveName());
}

void GraphicsSettings::Destroy() { UISceneLoader::OnSceneLoading->Remove(this, &GraphicsSettings::OnSceneLoading); }

Vector2 GraphicsSettings::DefaultResolution() {
  static const PersistentObject<Vector2> kFirstSize("screen_default");
  if (!Preferences::Has(kFirstSize.Key)) kFirstSize.SetValue(Screen::Size());
  return kFirstSize;
}

void GraphicsSettings::OnSceneLoading(const Text& sceneName) {
  bool isMenu = Tools::ContainsIgnoreCase(sceneName, "Menu");
  Vector2 size = CalculateScale(DefaultResolution(), isMenu ? menuResolutionScale : gameplayResolutionScale);
  if (size != Screen::Size()) Screen::SetResolution(int(size.x), int(size.y));
}

Vector2 GraphicsSettings::CalculateScale(Vector2 defaultResolution, float scale) const {
  auto [x, y] = defaultResolution;
  if (scale > 0.99f || y <= 0) return {std::trunc(x), std::trunc(y)};
  float height = RoundEven(y * std::clamp(scale, 0.1f, 1.0f));
  height = std::clamp(height, float(minResolution), float(maxResolution));
  return {std::min(RoundEven(x), RoundEven(x / y * height)), std::min(RoundEven(y), height)};
}

}  // namespace game::GameTools
