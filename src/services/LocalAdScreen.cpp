/*
 * Lays a clone of a template over the game and reports a tap on its close button. Open makes the
 * clone, and OnLateFrame writes the remaining seconds once CountDown has set an end. The end of
 * the count-down closes nothing here; whoever opened the screen does that.
 */
#include "services/LocalAdScreen.h"

#include "engine/base/Format.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"

namespace services {

REGISTER(LocalAdScreen);

Ref<LocalAdScreen> LocalAdScreen::Open(const Text& path, const Callback<>& onCloseTapped) {
  Ref<LocalAdScreen> model = engine::Resources::Load<LocalAdScreen>(path);
  if (!model) return {};
  Ref<LocalAdScreen> screen = engine::Clone(model);
  engine::KeepAcrossScenes(screen->GetObject());
  screen->m_OnCloseTapped = onCloseTapped;
  return screen;
}

void LocalAdScreen::Close() { engine::Destroy(GetObject()); }

void LocalAdScreen::OnPointerClick(const engine::PointerData* data) {
  auto at = data ? engine::Canvas::PointOn(*closeButton, data->position) : std::nullopt;
  // Ignores a tap beside the button, and a second one while the object is already ending, so the
  // callback isn't run twice.
  if (!at || !closeButton->LocalRect().Contains(*at) || IsEnding()) return;
  Close();
  m_OnCloseTapped();
}

void LocalAdScreen::OnLateFrame() {
  // Rounded up: 3.2 seconds left show as 4, and past the end it stays at 1.
  if (m_End) label->text = engine::ToText(std::max(1, int(std::ceil(*m_End - engine::Clock::Real()))));
}

}  // namespace services
