#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/world/World.h"

// Answers the web requests of a test, on a port of its own.
//   WebServer server([](const std::string& path) { return WebServer::Answer("hello"); });
//   WebRequest::Get(server.Url("/any"));
class WebServer {
 public:
  // Gives the whole answer for a path; none at all stays silent until the test's end. Called on other threads. After an
  // answer with "keep-alive" the connection serves on.
  using Handler = std::function<std::string(const std::string& path)>;
  explicit WebServer(Handler handler);
  ~WebServer();

  std::string Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_Port) + path; }
  int Requests() const { return m_Requests; }

  static std::string Answer(const std::string& body, const std::string& status = "200 OK",
                            const std::string& headers = "");  // each header with its "\r\n"

  // Frames with real time between them, since what comes over a network takes some.
  static void Await(engine::World& world, const std::function<bool()>& condition);

 private:
  void Accept();
  void Serve(int connection);

  Handler m_Handler;
  int m_Socket, m_Port;
  std::atomic<int> m_Requests = 0;
  std::mutex m_Mutex;
  std::vector<int> m_Connections;
  std::vector<std::thread> m_Threads;
  std::thread m_Acceptor;
};
