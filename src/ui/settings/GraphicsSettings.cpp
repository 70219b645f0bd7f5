/*
 * Chooses how many lines the game world is drawn with, from the default screen size, the kind of
 * scene and the quality level. A scene load sets m_IsMenu, lets QualityGovernor try a higher level
 * and applies the result. The end of a frame lets it step down during a match and applies again.
 */
#include "ui/settings/GraphicsSettings.h"

#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "engine/world/Frame.h"
#include "foundation/core/Tools.h"
#include "foundation/prefs/PersistentObject.h"
#include "ui/settings/GameSettings.h"
#include "ui/settings/QualityGovernor.h"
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
  Frame::OnEnd->Add(this, &GraphicsSettings::OnFrameEnd);
  // The scene that is already active is handled by hand, so m_IsMenu and the scale are set before
  // any later load.
  OnSceneLoading(Scenes::ActiveName());
}

void GraphicsSettings::Destroy() {
  UISceneLoader::OnSceneLoading->Remove(this, &GraphicsSettings::OnSceneLoading);
  Frame::OnEnd->Remove(this, &GraphicsSettings::OnFrameEnd);
}

Vector2 GraphicsSettings::DefaultResolution() {
  if (Device::Facts->type == "Desktop") return Screen::Size();
  static const PersistentObject<Vector2> kFirstSize("screen_default");
  // Only the first size found is stored; later calls return it even when Screen::Size() has
  // changed.
  if (!Preferences::Has(kFirstSize.Key)) kFirstSize.SetValue(Screen::Size());
  return kFirstSize;
}

void GraphicsSettings::OnSceneLoading(const Text& sceneName) {
  m_IsMenu = Tools::ContainsIgnoreCase(sceneName, "Menu");
  QualityGovernor::OnSceneLoading();
  Apply();
}

// The window's size and the quality level may change at any time.
void GraphicsSettings::OnFrameEnd() {
  if (!m_IsMenu) QualityGovernor::WatchFrame();
  Apply();
}

void GraphicsSettings::Apply() {
  float lines = CalculateScale(DefaultResolution(), m_IsMenu ? menuResolutionScale : gameplayResolutionScale).y;
  // With 1080 default lines and a scale of 0.6 a match gets 648; at level 0 this lowers them to
  // 480.
  if (!m_IsMenu && QualityLevel() == 0) lines = std::min(lines, float(lowestQualityResolution));
  Screen::SetWorldScale(lines * Screen::Tallness() / float(Screen::Height()));
  Screen::SetCoarse(!m_IsMenu && QualityLevel() < kFinestLevel);
}

Vector2 GraphicsSettings::CalculateScale(Vector2 defaultResolution, float scale) const {
  auto [x, y] = defaultResolution;
  // At full scale the line limits don't apply, and a height of zero must not reach the division
  // below.
  if (scale > 0.99f || y <= 0) return {std::trunc(x), std::trunc(y)};
  float height = RoundEven(y * std::clamp(scale, 0.1f, 1.0f));
  // A 400-line default at 0.6 gives 240, raised here to 480 and cut back to 400 by the last line,
  // so the limits don't enlarge the picture beyond its default.
  height = std::clamp(height, float(minResolution), float(maxResolution));
  return {std::min(RoundEven(x), RoundEven(x / y * height)), std::min(RoundEven(y), height)};
}

}  // namespace game::GameTools
