#pragma once

#include <map>

#include "support/WebServer.h"

namespace game {

// Answers when the test lets it, and counts how many wait for it at once.
struct SlowServer {
  std::map<std::string, std::string> answers;  // by path; set before the first request
  std::atomic<bool> isOpen = true;
  std::atomic<int> waiting = 0, mostWaiting = 0;

  WebServer server{[this](const std::string& path) {
    mostWaiting = std::max(int(mostWaiting), ++waiting);
    do std::this_thread::sleep_for(std::chrono::milliseconds(20));
    while (!isOpen);
    --waiting;
    auto found = answers.find(path);
    return found == answers.end() ? WebServer::Answer("", "404 Not Found") : found->second;
  }};

  ~SlowServer() { isOpen = true; }
};

}  // namespace game
