#pragma once

#include "engine/canvas/Label.h"
#include "engine/input/PointerHandlers.h"
#include "engine/world/Clock.h"
#include "services/StandIn.h"

namespace services {

// What the stand-in lays over the game. No touch gets past it.
class LocalAdScreen : public engine::Component, public engine::PointerClickHandler {
  DESCRIBED(LocalAdScreen, engine::Component)

 public:
  FIELD(label, Ref<engine::Label>);
  FIELD(closeButton, Ref<engine::UiRect>);

  // A copy of the template, which outlives scenes until it is closed; none without the template.
  static Ref<LocalAdScreen> Open(const Text& path, const Callback<>& onCloseTapped);
  void CountDown(double seconds) { m_End = engine::Clock::Real() + seconds; }
  void Close();

  void OnPointerClick(const engine::PointerData* data) override;
  void OnLateFrame() override;

 private:
  Callback<> m_OnCloseTapped;
  std::optional<double> m_End;
};

}  // namespace services
