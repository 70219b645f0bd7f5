#pragma once

#include "foundation/core/MonoSingleton.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/UIPopupButton.h"

namespace game {

// What somebody else asks the player.
struct IncomingQuestion {
  Text senderId;  // absent: the game itself
  Text text;
  LocalizedKey yes = LoKeys::Accept, no = LoKeys::Reject;  // one without a no stays until it is answered
  ButtonStyle yesStyle = ButtonStyle::Green;
  Callback<> onYes, onNo;
  double worth = 300;            // s after which nobody expects an answer any more
  bool isKept = false;           // closed, it can still be answered elsewhere; else that is a no
  std::function<bool()> isMoot;  // time has overtaken it: it isn't shown, and no answer counts; may be missing
};

// One after the other they get the main pop-up, each once it is free, so that none takes a tap that was meant for what
// lay there before. What something else sweeps away comes again. They end with the scene. Whoever has seen one and
// doesn't answer has said no; whoever was never asked says nothing.
//   IncomingQuestions::Inst()->Ask({.senderId = id, .text = text, .onYes = {this, &Team::Join}});
class IncomingQuestions : public MonoSingletonCreateable<IncomingQuestions> {
  DESCRIBED(IncomingQuestions, MonoSingletonCreateable<IncomingQuestions>)

 public:
  void Ask(IncomingQuestion question);

  void OnEachFrame() override;

 protected:
  void OnSingletonInitialize() override;

 private:
  struct Entry {
    IncomingQuestion question;
    double since;     // it came; real time
    double seen = 0;  // s, since it was last shown
  };

  struct Refusal {
    Text senderId;
    bool isKept;  // the question
    int64_t utc;
  };

  static bool IsIgnored(const IncomingQuestion& question);
  static void NoteRefusal(const IncomingQuestion& question);
  void Watch();
  void DropStale();
  void ShowNext();
  void End(bool isYes);
  void Close();
  static bool IsMoot(const IncomingQuestion& question) { return question.isMoot && question.isMoot(); }
  static bool IsStale(const Entry& entry);
  static void Lapse(const Entry& entry);
  void RefuseAll();

  std::vector<Entry> m_Waiting;
  std::optional<Entry> m_Shown;
  int m_Filling = 0;       // of the pop-up, that shows it
  double m_BusyUntil = 0;  // real time
  double m_ArrivalEnd = 0;
  static inline PerWorld<std::vector<Refusal>> s_Refusals;
};

}  // namespace game
