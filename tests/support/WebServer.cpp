/*
 * Serves HTTP on the loopback with one thread that accepts and another for each connection. The
 * handler runs on the connection's thread, so it may be called by several at once. The destructor
 * wakes blocked threads by shutting their sockets down, and closes these after the joins, so no
 * thread uses a number that has been given away again.
 */
#include "support/WebServer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

WebServer::WebServer(Handler handler) : m_Handler(std::move(handler)), m_Socket(socket(AF_INET, SOCK_STREAM, 0)) {
  sockaddr_in own{};
  own.sin_family = AF_INET;
  own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof(own);
  // Port 0 lets the system choose a free one, which `getsockname` then reads back.
  bind(m_Socket, reinterpret_cast<sockaddr*>(&own), size);
  getsockname(m_Socket, reinterpret_cast<sockaddr*>(&own), &size);
  listen(m_Socket, 16);
  m_Port = ntohs(own.sin_port);
  m_Acceptor = std::thread([this] { Accept(); });
}

WebServer::~WebServer() {
  shutdown(m_Socket, SHUT_RDWR);
  // Once this thread has ended, neither list grows any more.
  m_Acceptor.join();
  {
    std::lock_guard lock(m_Mutex);
    for (int connection : m_Connections) shutdown(connection, SHUT_RDWR);
  }
  for (std::thread& thread : m_Threads) thread.join();
  for (int connection : m_Connections) close(connection);
  close(m_Socket);
}

void WebServer::Accept() {
  for (int connection; (connection = accept(m_Socket, nullptr, nullptr)) >= 0;) {
    std::lock_guard lock(m_Mutex);
    m_Connections.push_back(connection);
    m_Threads.emplace_back([this, connection] { Serve(connection); });
  }
}

void WebServer::Serve(int connection) {
  std::string request;
  char part[4096];
  while (request.find("\r\n\r\n") == std::string::npos) {
    ssize_t size = recv(connection, part, sizeof(part), 0);
    if (size <= 0) return;
    request.append(part, size_t(size));
  }
  ++m_Requests;
  // "GET /any HTTP/1.1" gives `from` = 4 and the path "/any".
  size_t from = request.find(' ') + 1;
  std::string answer = m_Handler(request.substr(from, request.find(' ', from) - from));
  for (size_t sent = 0; sent < answer.size();) {
    // A client that has hung up gives an error here, not a SIGPIPE.
    ssize_t size = send(connection, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
    if (size <= 0) return;
    sent += size_t(size);
  }
  if (answer.find("keep-alive") != std::string::npos) return Serve(connection);
  if (!answer.empty()) shutdown(connection, SHUT_WR);
}

std::string WebServer::Answer(const std::string& body, const std::string& status, const std::string& headers) {
  return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers +
         "Connection: close\r\n\r\n" + body;
}

void WebServer::Await(engine::World& world, const std::function<bool()>& condition) {
  // Waits for at least 10 seconds before it fails.
  for (int i = 0; i < 5000 && !condition(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    world.Frame();
  }
  EXPECT_TRUE(condition());
}
