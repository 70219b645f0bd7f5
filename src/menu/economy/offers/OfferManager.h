#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class UIElement;

// The offers that open by themselves.
class OfferManager : public AutorefSingleton<OfferManager> {
  DESCRIBED(OfferManager, MonoSingleton<OfferManager>)

 public:
  FIELD(offers, List<Ref<UIElement>>);

  bool IsVisable() const;  // any of them
};

}  // namespace game
