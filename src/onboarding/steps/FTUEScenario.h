#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

namespace game {

class FTUEManager;
class TutorialMonolog;

// One of a new player's first steps. It lives on the manager's object.
class FTUEScenario : public Component {
  DESCRIBED(FTUEScenario, Component)

 public:
  virtual int Index() const = 0;        // its place in the chain
  virtual bool IsFinished() const = 0;  // by how things stand now
  virtual void OnBegin() {}             // once in each menu
  virtual void OnUpdate() {}            // its restrictions; it calls this itself
  virtual void OnFinish() {}            // perhaps in a later menu, where it never began
  virtual Text GetName() const;         // "PickHero" for FTUEScenarioPickHero

  void OnCreate() override;

 protected:
  bool IsSkippedAbove(int trophies) const;
  Ref<TutorialMonolog> PrepareMonolog(const Text& boxId) const;  // empty, with the guide; none without a manager
  static void DespawnMonologs();
  static void ShowHome();
  Routine SpeakOutsideRooms(Callback<> speak);  // there he could only tap it away

  Ref<FTUEManager> manager;
};

// One with a list of its own of what the player may not use yet.
class FTUELockingScenario : public FTUEScenario {
  DESCRIBED(FTUELockingScenario, FTUEScenario)

 public:
  FIELD(disableUIElements, bool) = true;
  FIELD(disableUI, List<Ref<UiRect>>);

  void HideUI();
  void ShowUI();
  void CoverElements();  // whatever disableUIElements says. Heroes lead nowhere any more, until the next menu

  void OnUpdate() override { HideUI(); }

 protected:
  virtual bool HidesTeam() const { return false; }
};

}  // namespace game
