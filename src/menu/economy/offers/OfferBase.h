#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

class UIElement;

// Something that the menu suggests by itself. However its element closes, that is the player's answer.
class OfferBase : public Component {
  DESCRIBED(OfferBase, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(offerPriority, int) = 0;  // the lowest shows first
  bool Accepted = false;
  Event<OfferBase*, bool> OnProcessed;  // and whether he took it

  virtual bool IsAvaliable() const = 0;
  bool IsVisable() const;
  virtual void Init();
  CALLABLE(Show) virtual void Show();

 protected:
  virtual void Processed(bool accepted) { OnProcessed.RaiseGuarded(this, accepted); }
  virtual void OnShow() { Accepted = false; }
  virtual void OnHide() { Processed(Accepted); }

 private:
  bool inited = false;
};

// One that comes again after pauses, by the device's clock. The last pause repeats; a negative one never ends.
class OfferWithIntervals : public OfferBase {
  DESCRIBED(OfferWithIntervals, OfferBase)

 public:
  PersistentLong UnavailableUntil() const { return PersistentLong("next_" + PlayerPrefsKey()); }
  PersistentInt ShownCount() const { return PersistentInt(PlayerPrefsKey() + "_shown_count"); }

  bool IsAvaliable() const override;
  void Init() override;

 protected:
  virtual Text PlayerPrefsKey() const = 0;
  virtual List<int> IntervalsInMinutes() const { return {}; }
  void Processed(bool accepted) override;

 private:
  void BeginPause();
};

}  // namespace game
