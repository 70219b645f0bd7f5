#pragma once

#include "foundation/prefs/PersistentValue.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class OfferBase;

// Lets the offers open, one at a time: a second after the menu has come, and when one of them closes. Whoever is
// elsewhere by then, or is asked something, is left alone until the next time.
class OfferManager : public MonoSingleton<OfferManager>, public ISceneStartListener {
  DESCRIBED(OfferManager, MonoSingleton<OfferManager>)

 public:
  static inline const PersistentLong previousOfferTimestamp{"previous_offer_utc"};  // when the queue last ran empty
  static inline PerWorld<std::function<bool()>> IsTutorialPlaying;  // set by who guides through the menu

  FIELD(offers, List<Ref<OfferBase>>);

  bool IsVisable() const;  // any of them
  void Check();

  void OnSceneStart() override;
  void OnDestroying() override;

 private:
  void OnMenuReady(bool isReady);
  void UpdateQueue();

  List<Ref<OfferBase>> queue;
};

}  // namespace game
