#pragma once

#include "engine/base/Event.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Event;
using engine::List;
using engine::Map;
using engine::Ref;
using engine::Text;

// What stands in for an outside service: it holds real state, answers a frame later, and misbehaves on demand. Most of
// the game's code around services is about that.
//   LocalSocialLogin& login = LocalSocialLogin::Inst();
//   login.FailNext(2, "no network");
class StandIn : public engine::Tracked {
 public:
  StandIn();

  void Wait(double seconds) { m_Wait = seconds; }  // answers come so much later, in real time
  void FailNext(int count, const Text& error = "The service failed.");
  void ThrowNext(int count) { m_Throws = count; }  // out of the call itself
  void NeverAnswer(bool silent = true) { m_IsSilent = silent; }
  void CancelAll();  // what is being waited for fails in the next frame

  std::vector<Text> calls;  // "LogIn public_profile email"

 protected:
  using Answer = std::function<void(const Text& error)>;  // absent: it went well

  void Note(const Text& call);
  // Notes the call and answers it, on the main thread in a later frame.
  void Reply(const Text& call, Answer answer);
  void Later(double seconds, std::function<void()> work);

 private:
  struct Pending {
    Answer answer;
    Text error;
    double due;
    int frame;  // that of the call
  };
  void GiveAnswers();

  double m_Wait = 0;
  int m_Fails = 0, m_Throws = 0;
  Text m_Error;
  bool m_IsSilent = false;
  std::vector<Pending> m_Pending;
};

}  // namespace services
