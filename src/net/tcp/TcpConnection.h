#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "net/tcp/TcpLine.h"

struct addrinfo;

namespace net {

// Runs `work` on a thread that nobody waits for; false when there is none to be had.
bool RunAside(std::function<void()> work);

// In bytes.
struct TcpLimits {
  size_t send, receive;                               // of a frame
  size_t unhandled = 4 * 1024 * 1024 + 16 * receive;  // that have come: what follows waits on the other side
  size_t unsent = 16 * send;                          // with more the connection ends
};

struct TcpEvent {
  enum Kind { Connected, Data, Disconnected };
  int connection;
  Kind kind;
  std::vector<uint8_t> body;
  std::string fault;  // that ended the connection
};

// What the threads of connections have to tell, until a tick hands it out.
class TcpInbox {
 public:
  void Put(TcpEvent event);
  std::optional<TcpEvent> Take();  // by one thread

 private:
  std::deque<TcpEvent> m_Taken;  // all that had come, so that a crowd needs the mutex once
  std::atomic<bool> m_IsEmpty = true;
  std::mutex m_Mutex;  // guards what follows
  std::deque<TcpEvent> m_Events;
};

// One thread connects and reads, another writes. They share in the ownership and run out by themselves once it is
// closed, since the main thread can't wait for them.
class TcpConnection : public std::enable_shared_from_this<TcpConnection> {
 public:
  TcpConnection(int id, const TcpLimits& limits, std::shared_ptr<TcpInbox> inbox);
  TcpConnection(const TcpConnection&) = delete;
  ~TcpConnection();

  // Once, one of them.
  void Connect(std::string host, uint16_t port);
  void Accept(int socket, std::string host);

  // Any thread.
  bool IsClosed() const { return m_State == State::Closed; }  // or not yet begun
  bool IsOpen() const { return m_State == State::Open; }
  bool Send(std::span<const uint8_t> body);
  void Close(std::string fault = {});     // what waits to be sent is dropped
  void Pause(double seconds);             // in reading, from now on: the other side must wait with what it sends
  void OnHandled(const TcpEvent& event);  // it was handed out
  size_t Unsent() const { return IsOpen() ? m_Unsent.load() : 0; }  // bytes that the other side hasn't taken yet
  bool HasSpoken() const { return m_HasSpoken; }                    // a whole frame has come
  const std::string& Host() const { return m_Host; }
  TcpLine Line() const;

 private:
  enum class State { Closed, Connecting, Open };

  void Start(void (TcpConnection::*work)());
  void Dial();
  int TryAddress(const addrinfo& address, int patience);  // in ms; 0 or the fault's number
  void Open();
  void Read();
  void Rest();  // while it is to pause, or much waits to be handled
  bool Receive(void* to, size_t size);
  void Write();
  void CutOff();
  void Tell(TcpEvent::Kind kind, std::vector<uint8_t> body = {});
  void End(std::string fault);  // with the mutex held

  const int m_Id;
  const TcpLimits m_Limits;
  const std::shared_ptr<TcpInbox> m_Inbox;
  std::string m_Host;
  uint16_t m_Port = 0;

  // Of the reading thread. Frames are small and come in crowds.
  uint8_t m_Buffer[16 * 1024];
  std::span<const uint8_t> m_Arrived;  // the part of it that nobody has taken yet

  std::atomic<int> m_Unhandled = 0;
  std::atomic<size_t> m_UnhandledBytes = 0, m_Unsent = 0;
  std::atomic<std::chrono::steady_clock::time_point> m_NextRead{};
  std::atomic<bool> m_HasSpoken = false;
  std::atomic<State> m_State = State::Closed;  // changes with the mutex held
  mutable std::mutex m_Mutex;                  // guards what follows
  std::condition_variable m_Wake;
  int m_Socket = -1;
  std::vector<uint8_t> m_Waiting;  // frames, each behind its length
  int m_WaitingFrames = 0;
  bool m_IsCutOff = false;  // the other side takes nothing more, so nothing waits for it
};

}  // namespace net
