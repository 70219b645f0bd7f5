#pragma once

#include "engine/base/PerWorld.h"
#include "services/ShareSheet.h"
#include "services/StandIn.h"

namespace services {

// What is shared lies in the clipboard afterwards. A failure is "not shared".
class LocalShareSheet : public ShareSheet, public StandIn {
 public:
  static inline engine::PerWorld<LocalShareSheet> Current;

  Result result = Result::Shared;
  Text target = kClipboard;

  void Share(const Text& text, Callback<Result, Text> done) override;
};

}  // namespace services
