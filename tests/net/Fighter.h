/*
 * A networked object and a message with which tests can see what reached which world. Hooks,
 * life-cycle callbacks and remote calls report through Tell, which appends to the trace of the
 * current world. A text sent with CmdSay comes to SayForAll, goes out again through RpcSay and
 * ends in Say.
 */
#pragma once

#include "engine/base/PerWorld.h"
#include "engine/world/Object.h"
#include "net/Message.h"
#include "net/NetworkServer.h"
#include "net/RemoteCall.h"
#include "net/SyncList.h"
#include "net/SyncVar.h"

namespace net {

// What happened in this world, in words; "|" where a frame begins.
inline PerWorld<std::string> s_Trace;

class Fighter : public NetworkBehaviour {
  DESCRIBED(Fighter, NetworkBehaviour)

 public:
  SyncVar<int32_t> score{this, &Fighter::OnScore};
  SyncVar<Text> title{this, &Fighter::OnTitle, "novice"};
  SyncVar<Vector3> place{this};
  FIELD(speed, SyncVar<float>){this, 15};
  SyncList<Text> skins{this};

  ClientRpc<Text> RpcSay{this, "RpcSay", &Fighter::Say};
  ClientRpc<uint32_t, bool> RpcHit{this, "RpcHit", &Fighter::Hit, Unreliable};
  OwnerRpc<> TargetRpcReset{this, "TargetRpcReset", &Fighter::Reset};
  Command<Text> CmdSay{this, "CmdSay", &Fighter::SayForAll};
  Command<> CmdLeave{this, "CmdLeave", &Fighter::Leave};

  void OnCreate() override { Tell("create"); }
  void OnFirstFrame() override { Tell("first:" + std::to_string(score)); }
  void OnDestroying() override { Tell("end"); }
  void OnStartLocalPlayer() override { Tell("local"); }

  void Say(const Text& text) {
    // Throws before Tell, so this text leaves no entry in the trace.
    if (text == "trouble") throw InvalidOperation("Some trouble");
    Tell("say:" + text.Str());
  }
  void Hit(uint32_t by, bool hard) { Tell("hit:" + std::to_string(by) + (hard ? "!" : "")); }
  void Reset() { Tell("reset"); }
  void SayForAll(Text text);
  void Leave();

 private:
  // The left number is read from score itself, the right one is the argument: with 3 in the field
  // and 5 passed, it writes "score:3>5".
  void OnScore(int32_t value) { Tell("score:" + std::to_string(score) + ">" + std::to_string(value)); }
  void OnTitle(const Text& value) {
    if (value.StartsWith("trouble")) throw InvalidOperation("Other trouble");
    Tell("title:" + title->Str() + ">" + value.Str());
  }
  void Tell(const std::string& what) {
    // An object with another name stays silent. Each entry ends in a space, which a comparison
    // with the trace must include.
    if (Name() == "Fighter") *s_Trace += what + " ";
  }
};

struct Note : Message {
  NET_MESSAGE("Test.Note")
  explicit Note(Text text = nullptr) : text(std::move(text)) {}
  Text text;
  void Serialize(Writer& writer) const override { writer.Write(text); }
  void Deserialize(Reader& reader) override { text = reader.Read<Text>(); }
  void Reset() override { text = nullptr; }
};

}  // namespace net
