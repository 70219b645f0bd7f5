/*
 * Runs a hidden panel for testers. OnCreate wires buttons and fields to their handlers and starts
 * a routine that each frame counts taps, opens the panel, decides when it begins to take input and
 * notices when the endpoint field loses focus. Hero and delay edits arrive through their fields'
 * own events, the endpoint only through that routine.
 */
#include "devtools/testpanel/ClientTestTool.h"

#include "devtools/DevTools.h"
#include "engine/base/Format.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/InputField.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"
#include "match/session/GameServerConnector.h"
#include "models/TitleSettings.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "telemetry/ads/AdManager.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIButton.h"

namespace game {

REGISTER(ClientTestTool);

namespace {

auto& ConnectionSettings() { return TesselManager::Inst()->Auth->ConnectionSettings; }

void OpenAdInspector() {
  Log::Info("Opening AD Inspector");
  AdManager::Inst()->Service->OpenDebugTool();
}

}  // namespace

void ClientTestTool::OnCreate() {
  uiElement = Get<UIAutonomeElement>();
  Hide();
  hideButton->onClickKadraEvent.Add(this, &ClientTestTool::Hide);
  cleanMemory->onClickKadraEvent.Add(&Resources::UnloadUnused);
  adInspector->onClickKadraEvent.Add(&OpenAdInspector);
  gsConnectButton->onClickKadraEvent.Add(this, &ClientTestTool::ConnectGameServer);
  localMatchDelay->OnEdited.Add(this, &ClientTestTool::OnLocalMatchDelayChanged);
  selectedHeroField->OnEdited.Add(this, &ClientTestTool::OnSelectedHeroChanged);
  Start(TrackGestures());
}

bool ClientTestTool::IsTapped() const {
  // Only the first touch counts, and only in the frame it begins: holding a finger is one tap, and
  // a second finger laid beside it adds none.
  if (Input::Touches().empty() || Input::Touches().front().phase != TouchPhase::Began) return false;
  bool isStart = Scenes::ActiveName() == "Start";  // where a wrong address would keep him
  return !disableDuringGameplay || isStart || Tools::ContainsIgnoreCase(Scenes::ActiveName(), "menu");
}

Routine ClientTestTool::TrackGestures() {
  constexpr double interval = 1.5;
  constexpr size_t showTapCount = 5;  // one more opens it
  std::vector<double> taps;
  while (true) {
    if (IsTapped()) taps.push_back(Clock::Now());
    // A sliding window: with a first tap at 0 seconds, a sixth at 1.5 still opens the panel, but
    // at 1.6 the first has gone and five are too few.
    std::erase_if(taps, [](double tap) { return Clock::Now() > tap + interval; });
    if (taps.size() > showTapCount) Show();
    // Comes after Show, so that the tap which has just opened the panel already counts as a touch
    // to wait out.
    LetRest();
    // The exchange yields the last frame's focus, so the handler runs once, in the frame the focus
    // is lost, and a half-typed address is not stored.
    bool wasTyping = std::exchange(m_IsTypingEndpoint, tesselEndpointField->HasFocus());
    if (wasTyping && !m_IsTypingEndpoint) OnTesselEndpointChange(tesselEndpointField->GetText());
    co_await NextFrame();
  }
}

void ClientTestTool::LetRest() {
  constexpr double kRest = 0.5;
  if (panel->interactable) return;
  // Each frame with a finger down moves the end further: last touched at 10.0, the panel takes
  // input in the first frame after 10.5. From then on the early return above leaves it alone.
  if (!Input::Touches().empty()) m_DeafUntil = Clock::Now() + kRest;
  panel->interactable = Clock::Now() > m_DeafUntil;
}

// Silently: looking must not store one endpoint in the place of several.
void ClientTestTool::Show() {
  if (disabled) return;
  // The taps aren't cleared, so Show is called again each frame until enough have aged out.
  // Without this test each such call would make the open panel deaf again.
  if (!uiElement->IsVisible()) panel->interactable = false;
  if (const auto& settings = ConnectionSettings().Value; settings && !settings->endpoints.IsEmpty())
    tesselEndpointField->SetTextSilently(settings->endpoints.First());
  selectedHeroField->SetTextSilently(LocalPlayerInfo::GetSelectedCharacter(""));
  uiElement->Show();
}

void ClientTestTool::Hide() { uiElement->Hide(); }

void ClientTestTool::ConnectGameServer() { GameServerConnector::Inst()->Connect(gsConnectInputField->GetText()); }

void ClientTestTool::OnTesselEndpointChange(const Text& text) {
  auto& settings = ConnectionSettings();
  // Leaving the field unchanged must not store anything, as the assignment below would reduce a
  // list of several endpoints to this one.
  if (settings.Value && !settings.Value->endpoints.IsEmpty() && settings.Value->endpoints.First() == text) return;
  if (!settings.Value) settings.UpdateValue(Shared<TesselConnectionSettings>::Make());
  settings.Value->endpoints = {text};
  settings.Save();
}

void ClientTestTool::OnSelectedHeroChanged(const Text& text) { DevTools::SelectHero(text); }

void ClientTestTool::OnLocalMatchDelayChanged(const Text& text) {
  std::optional<float> delay = Tools::ParseNumber<float>(text);
  const Shared<OtherSettings>& settings = Title::Settings->Other.Value;
  // Text that is no number, an infinity or a NaN leaves both delays as they were.
  if (!delay || !std::isfinite(*delay) || !settings) return;
  Log::Info(Format("Setting start local match delay to {0}", *delay));
  settings->startLocalMatchDelayFTUE = settings->startLocalMatchDelay = *delay;
}

}  // namespace game
