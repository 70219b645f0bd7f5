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

// Shows "processing". The result is the request's error callback, which leads back to the screen.
Callback<tessel::ErrorResponse> Begin(const Ref<UIElement>& screen);
void TakeAnswer(const Ref<UIElement>& screen, const Shared<PlayerInfo>& playerInfo);
void Present(const Ref<UIElement>& screen, const TheoreticalItem& item);  // alone; a chest is opened

}  // namespace Claims

}  // namespace game
