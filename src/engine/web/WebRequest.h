#pragma once

#include <memory>

#include "engine/base/List.h"
#include "engine/base/Text.h"
#include "engine/world/Routine.h"

namespace engine {

// An HTTP request under way, or its answer. Copies are the same request; when the last one goes, it is given up.
//   WebRequest request = co_await WebRequest::Get(url);      or ask it: if (request.IsDone()) ...
//   if (request.IsSuccess()) Show(request.Body());
class WebRequest final : public Wait {
 public:
  enum class Result {
    InProgress,
    Success,
    ConnectionError,  // no answer, or a forbidden address
    ProtocolError,    // status 400 and up
    DataError,        // more than was allowed, or garbled
  };
  static constexpr int kLargest = 64 << 20;

  // `Public` is for addresses that a stranger chose: no host of this device or its own network is asked, wherever a
  // name or a redirect leads, and https stays https.
  enum class Hosts { Any, Public };

  // Only http and https, redirects included. Without a time-out it still ends when nothing has come for a minute.
  static WebRequest Get(const Text& url, double timeoutSeconds = 0, int maxBytes = kLargest, Hosts hosts = Hosts::Any);

  // Changes only between frames.
  Result GetResult() const { return m_Answer->result; }
  bool IsDone() const { return GetResult() != Result::InProgress; }
  bool IsSuccess() const { return GetResult() == Result::Success; }
  const Text& Error() const { return m_Answer->error; }  // absent after a success
  int Status() const { return m_Answer->status; }        // 0 without an answer
  Text Header(const Text& name) const;                   // whatever its case; absent when there is none
  const Bytes& Body() const { return m_Answer->body; }

  WebRequest await_resume() const { return *this; }

 private:
  friend class WebThread;
  struct Answer {
    ~Answer();
    Result result = Result::InProgress;
    Text error;
    int status = 0;
    Map<Text, Text> headers;  // names in small letters
    Bytes body;
    std::shared_ptr<struct WebTransfer> transfer;  // while it is in progress
  };
  bool IsOver() override { return IsDone(); }
  std::shared_ptr<Answer> m_Answer = std::make_shared<Answer>();
};

}  // namespace engine
