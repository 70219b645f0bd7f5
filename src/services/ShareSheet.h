#pragma once

#include "engine/base/Event.h"
#include "engine/base/Names.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Text;

// The system's window that passes a text on to another application.
class ShareSheet {
 public:
  static ShareSheet& Inst();  // the current world's
  virtual ~ShareSheet() = default;

  static constexpr const char* kClipboard = "clipboard";  // in place of an application

  enum class Result { Shared, NotShared, Unknown };
  virtual void Share(const Text& text, Callback<Result, Text> done) = 0;  // the text names the chosen application
};
ENUM_NAMES(ShareSheet::Result, Shared, NotShared, Unknown)

}  // namespace services
