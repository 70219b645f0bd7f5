/*
 * Sends requests to a small server on this machine, whose answers depend on the path, and checks
 * what the game gets to see. A request is started, then frames are run until it is done, and its
 * result, body, headers and error are read. Redirects, limits, broken answers and forbidden
 * addresses each have their own paths or cases. Routines, pings and UDP sockets are tried at the
 * end in the same manner.
 */
#include "engine/web/WebRequest.h"

#include "engine/web/Ping.h"
#include "engine/web/PublicAddress.h"
#include "engine/web/UdpSocket.h"
#include "support/TestWorld.h"
#include "support/WebServer.h"

namespace engine {
namespace {

using Result = WebRequest::Result;

struct WebRequestTest : TestWorld {
  void Await(const std::function<bool()>& condition) { WebServer::Await(world, condition); }
  // Even an address that is bound to fail must not be done at once, so callers can rely on the
  // result coming with a later frame.
  WebRequest Get(const Text& url, double timeout = 0, int limit = WebRequest::kLargest) {
    WebRequest request = WebRequest::Get(url, timeout, limit);
    EXPECT_FALSE(request.IsDone());
    Await([&] { return request.IsDone(); });
    return request;
  }
  // The server calls back into this object for every path, so the answers stand together in
  // Handle.
  WebServer server{[this](const std::string& path) { return Handle(path); }};

  std::string Handle(const std::string& path) {
    if (path == "/silent") return "";
    if (path == "/missing") return WebServer::Answer("not here", "404 Not Found");
    // Leads on to /big, which has no case of its own and gets the 70,000 letters at the end.
    if (path == "/moved") return WebServer::Answer("old", "302 Found", "Location: /big\r\nX-Old: yes\r\n");
    if (path == "/away") return WebServer::Answer("", "302 Found", "Location: file:///etc/hostname\r\n");
    if (path == "/round") return WebServer::Answer("", "302 Found", "Location: /round\r\n");
    // Gives no length, so a limit can be noticed only while the bytes come in.
    if (path == "/liar") return "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + std::string(100'000, 'x');
    if (path == "/stay") return "HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: keep-alive\r\n\r\nhi";
    // Promises nine bytes and sends four, so five are missing when the connection ends.
    if (path == "/torn") return "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf";
    return WebServer::Answer(std::string(70'000, 'x'), "200 OK", "X-Kind: one\r\nx-kind: two\r\n");
  }
};

TEST_F(WebRequestTest, GivesBodyAndHeaders) {
  WebRequest request = Get(server.Url("/moved"));
  EXPECT_EQ(request.GetResult(), Result::Success);
  // The status and the headers belong to the last answer, not to the redirect: 200 and no X-Old.
  // Two headers of one name, whatever their case, are joined by a comma.
  EXPECT_EQ(request.Status(), 200);
  EXPECT_EQ(request.Body().Count(), 70'000);
  EXPECT_EQ(request.Header("X-KIND"), "one, two");
  EXPECT_TRUE(request.Header("X-Old").IsAbsent());
  EXPECT_TRUE(request.Error().IsAbsent());
}

TEST_F(WebRequestTest, FailuresHaveTheirKinds) {
  struct Case {
    Text url;
    Result result;
    const char* error;
    double timeout = 0;
  };
  // An answer with 404 is a protocol error, while all that brings no whole answer is a connection
  // error. Files are refused both as an address and as the target of a redirect, or a server could
  // make the game read from the disk.
  for (const Case& each : {
           Case{server.Url("/missing"), Result::ProtocolError, "404"},
           Case{server.Url("/away"), Result::ConnectionError, "file"},
           Case{server.Url("/round"), Result::ConnectionError, "redirects"},
           Case{server.Url("/silent"), Result::ConnectionError, "timed out", 0.1},
           Case{server.Url("/torn"), Result::ConnectionError, "5 bytes"},
           Case{"file:///etc/hostname", Result::ConnectionError, "file"},
           Case{"ftp://127.0.0.1/x", Result::ConnectionError, "ftp"},
           Case{"http://127.0.0.1:1/", Result::ConnectionError, "connect"},
           Case{"", Result::ConnectionError, ""},
       }) {
    SCOPED_TRACE(each.url.Str());
    WebRequest request = Get(each.url, each.timeout);
    EXPECT_EQ(request.GetResult(), each.result);
    EXPECT_TRUE(request.Error().Contains(each.error)) << request.Error().Str();
  }
}

TEST_F(WebRequestTest, TakesNoMoreThanAllowed) {
  // Exactly the limit is still allowed; one byte less makes it a data error.
  EXPECT_EQ(Get(server.Url("/big"), 0, 70'000).GetResult(), Result::Success);
  for (const char* path : {"/big", "/liar"}) {
    WebRequest request = Get(server.Url(path), 0, 69'999);
    EXPECT_EQ(request.GetResult(), Result::DataError);
    EXPECT_TRUE(request.Body().Count() <= 69'999);
  }
}

TEST_F(WebRequestTest, AStrangersAddressNeverLeadsToThisNetwork) {
  // Some of these lie right beside private ranges: 172.16 to 172.31 is private, 172.15 and 172.32
  // are not. IPv6 forms that carry an IPv4 address are judged by that one.
  for (const char* address :
       {"8.8.8.8", "172.15.0.1", "172.32.0.1", "100.63.0.1", "2a00:1450::1", "::ffff:8.8.8.8", "64:ff9b::8.8.8.8"})
    EXPECT_TRUE(IsPublicAddress(address)) << address;
  for (const char* address : {"127.0.0.1",
                              "127.9.9.9",
                              "0.0.0.0",
                              "0.1.2.3",
                              "10.1.2.3",
                              "172.16.0.1",
                              "172.31.255.255",
                              "192.168.1.1",
                              "169.254.169.254",
                              "100.64.0.1",
                              "224.0.0.1",
                              "255.255.255.255",
                              "::",
                              "::1",
                              "::7f00:1",
                              "::ffff:127.0.0.1",
                              "::ffff:10.0.0.1",
                              "64:ff9b::192.168.1.1",
                              "2002:c0a8:0101::1",
                              "fe80::1",
                              "fe80::1%lo",
                              "fd00::1",
                              "fc00::1",
                              "ff02::1",
                              "2001:0:1::1",
                              "",
                              "localhost",
                              "127.1"})
    EXPECT_FALSE(IsPublicAddress(address)) << address;

  EXPECT_EQ(Get(server.Url("/stay")).GetResult(), Result::Success);  // its connection stays open for the next one
  Text byName = Text(server.Url("/stay")).Replace("127.0.0.1", "localhost");
  for (const Text& url : {Text(server.Url("/stay")), byName, byName.Replace("http:", "https:"), Text("http://0:1/")}) {
    // An open connection to the same server must not let the request through, nor may a name that
    // leads here. The server has counted just the first request in the end.
    WebRequest request = WebRequest::Get(url, 0, WebRequest::kLargest, WebRequest::Hosts::Public);
    Await([&] { return request.IsDone(); });
    EXPECT_EQ(request.GetResult(), Result::ConnectionError);
    EXPECT_TRUE(request.Error().Contains("its own network")) << url.Str() << ": " << request.Error().Str();
  }
  EXPECT_EQ(server.Requests(), 1);
}

class Reader : public Component {
  DESCRIBED(Reader, Component)

 public:
  // Takes both answers in turn through one variable, and notes the size of each body as a trace of
  // how far it came.
  Routine Read(Text first, Text second) {
    WebRequest request = co_await WebRequest::Get(first);
    sizes.push_back(request.Body().Count());
    request = co_await WebRequest::Get(second);
    sizes.push_back(request.Body().Count());
  }
  std::vector<int> sizes;
};
REGISTER(Reader);

TEST_F(WebRequestTest, RoutinesAwaitItAndGiveItUp) {
  Reader* reader = Add<Reader>();
  reader->Start(reader->Read(server.Url("/big"), server.Url("/missing")));
  Await([&] { return reader->sizes.size() == 2; });
  // The 404 still has its body: "not here" has 8 letters.
  EXPECT_EQ(reader->sizes, (std::vector{70'000, 8}));

  reader->Start(reader->Read(server.Url("/silent"), server.Url("/big")));
  // Two requests came before, so the third is the silent one. The routine is now known to be
  // waiting for it.
  Await([&] { return server.Requests() == 3; });
  // Switching the object off ends its routines, so neither size may be added afterwards.
  reader->GetObject()->SetActive(false);
  Run(0.1);
  EXPECT_EQ(reader->sizes.size(), 2);
}

TEST_F(WebRequestTest, ServersAreMeasured) {
  // A ping takes an address, not a name, and is done with 0 in that case.
  Ping ping("127.0.0.1"), wrong("localhost");
  Await([&] { return ping.IsDone() && wrong.IsDone(); });
  EXPECT_LT(ping.Milliseconds(), 1000);  // 0 where the system allows no echoes
  EXPECT_EQ(wrong.Milliseconds(), 0);

  auto socket = std::make_shared<UdpSocket>();
  uint8_t packet[] = {0, 1, 0, 1};
  // True means that the packet was sent, not that somebody received it. Names are refused, and so
  // is 70,000, as ports end at 65535.
  EXPECT_TRUE(socket->Send("127.0.0.1", 9, packet));
  EXPECT_FALSE(socket->Send("localhost", 9, packet));
  EXPECT_FALSE(socket->Send("127.0.0.1", 70'000, packet));
  bool isSilent = false;
  Workers::RunBlocking(
      nullptr, [socket] { return socket->Receive(0.05).has_value(); },
      [&](const std::optional<bool>& hasAnswer) { isSilent = hasAnswer == false; });
  Await([&] { return isSilent; });
}

}  // namespace
}  // namespace engine
