#pragma once

#include "engine/base/PerWorld.h"
#include "services/Links.h"
#include "services/StandIn.h"

namespace services {

// Its links hold the address themselves, so every other player's game understands them. One comes at start with the
// command line's "-link", later ones with App::OnDeepLink.
class LocalLinks : public Links, public StandIn {
 public:
  static inline engine::PerWorld<LocalLinks> Current;
  LocalLinks();

  Text LongLink(const LinkSettings& settings) override;
  void Shorten(const Text& longLink, Callback<ShortLink, Text> done) override;

  std::vector<Text> warnings;  // that come with short links

 private:
  void Open(const Text& link);
};

}  // namespace services
