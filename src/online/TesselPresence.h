#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class TesselManager;
namespace tessel {
struct CombinedDataParams;
}

// Of a player's devices one is in his hand. The backend hears which, so that his match begins there.
class TesselPresence : public ModuleBase<TesselManager> {
 public:
  // Untouched beside another one. What it would say of him is no news; it says so at the first touch.
  bool IsIdle() const { return m_IsPutDown || (!m_IsAlone && !m_IsTouched); }
  // What he has been given is shown once: on the one in his hand.
  Shared<tessel::CombinedDataParams> WantedAtLogIn() const;
  Event<> OnTakenUp;  // after another one, on which he may have bought, claimed and spent

 protected:
  void OnInitialize() override;

 private:
  void OnTouched();
  void OnReleased();
  void NoteTicket();
  void CatchUp();

  // Since the last log-in, or since he took up another one.
  bool m_IsAlone = true;  // he is signed in on no other one
  bool m_IsTouched = false;
  bool m_IsPutDown = false;  // he has taken up another one; a broken line changes nothing
  bool m_IsBehind = false;   // until his finger is off, or what he taps would move away under it
  double m_NextWord = 0;     // real time

  // The backend tells of his match only where it knows him to be, and once the former one has gone. That may still seem
  // to be there for a while, so it is asked after each word.
  bool m_HasOthers = false;  // or had, since the game began
  bool m_MayFindMatch = false;
};

}  // namespace game
