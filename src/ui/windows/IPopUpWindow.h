#pragma once

#include "engine/base/Names.h"
#include "foundation/core/Engine.h"

namespace game {

// Of the last four a scene has one each.
enum class PopUpType { Window, Main, Toast, Notification, Dark };
ENUM_NAMES(PopUpType, Window, Main, Toast, Notification, Dark)

// What its buttons know of a pop-up.
struct IPopUpWindow {
  virtual ~IPopUpWindow() = default;
  virtual void Open() = 0;
  virtual void OnClick() = 0;
  virtual void Close() = 0;
};

}  // namespace game
