#pragma once

#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Event;
using engine::Text;

// An address inside the game, with what is shown where somebody shares it.
struct LinkSettings {
  Text address;
  Text domain;       // of the links, "https://..."
  Text application;  // its identifier
  Text title, description, picture;
};

struct ShortLink {
  Text address;
  std::vector<Text> warnings;
};

// Web links that open the game, or first the shop where it can be had.
class Links {
 public:
  static Links& Inst();  // the current world's
  virtual ~Links() = default;

  virtual Text LongLink(const LinkSettings& settings) = 0;
  virtual void Shorten(const Text& longLink, Callback<ShortLink, Text> done) = 0;  // the text is an error, or absent

  Event<Text> OnReceived;  // the address inside the game, at start and while it runs
};

}  // namespace services
