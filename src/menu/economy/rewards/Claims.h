#pragma once

#include "engine/base/Event.h"
#include "engine/base/Shared.h"
#include "foundation/core/Engine.h"

namespace game {

class UIElement;
struct PlayerInfo;
struct TheoreticalItem;

namespace tessel {
struct ErrorResponse;
}

// The steps of claiming a reward on a screen. The answer may come when the menu, and with it the screen, is gone.
namespace Claims {

// Waits for the answer. The result is the request's error callback, which ends that.
Callback<tessel::ErrorResponse> Begin(const Ref<UIElement>& screen);
void TakeAnswer(const Shared<PlayerInfo>& playerInfo);
void Present(const Ref<UIElement>& screen, const TheoreticalItem& item);  // alone; a chest is opened
void End(const Ref<UIElement>& screen);                                   // where there is nothing to present

}  // namespace Claims

}  // namespace game
