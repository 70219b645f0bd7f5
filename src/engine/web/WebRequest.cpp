/*
 * Runs HTTP requests on one thread of their own, through libcurl's multi interface. Get fills a
 * WebTransfer and queues it; the thread opens it, collects headers and body in callbacks, and
 * posts the outcome to the mailbox taken in Get, where the Answer is filled. Answer and transfer
 * refer to each other, the transfer weakly, so dropping the last copy of a request destroys the
 * Answer, which cancels the transfer. A null `handle` marks a transfer that the thread is done
 * with.
 */
#include "engine/web/WebRequest.h"

#include <curl/curl.h>
#include <netdb.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/base/Format.h"
#include "engine/base/Post.h"
#include "engine/web/PublicAddress.h"
#include "engine/world/Device.h"

namespace engine {

// What the web thread knows of a request. Only `isCancelled` is shared.
struct WebTransfer {
  std::string url, agent;
  long timeoutMs = 0;
  size_t limit = 0;
  WebRequest::Hosts hosts = WebRequest::Hosts::Any;
  std::shared_ptr<Mailbox> mailbox;
  // Weak, since the answer owns the transfer: strong both ways, neither would ever be freed. It is
  // void because Answer is private and WebThread, not this struct, is the friend.
  std::weak_ptr<void> answer;  // opened on the main thread alone
  std::atomic<bool> isCancelled = false;

  CURL* handle = nullptr;
  // libcurl writes here until the handle is cleaned up, so the transfer must stay at its place in
  // memory that long.
  char error[CURL_ERROR_SIZE] = "";
  Map<Text, Text> headers;
  std::vector<uint8_t> body;
  bool isTooLarge = false, isRefused = false;
};

// All worlds' transfers run on one thread.
class WebThread {
 public:
  static WebThread& Get() {
    static WebThread thread;  // ends before the libraries that it uses, which were set up first
    return thread;
  }

  // May be called while the web thread runs: the queue is the one thing they share under the lock.
  // A wake-up that comes before the poll isn't lost, as the next poll then returns at once.
  void Start(std::shared_ptr<WebTransfer> transfer) {
    {
      std::lock_guard lock(m_Mutex);
      m_New.push_back(std::move(transfer));
    }
    curl_multi_wakeup(m_Multi);
  }
  void Wake() { curl_multi_wakeup(m_Multi); }

 private:
  using Transfer = std::shared_ptr<WebTransfer>;

  WebThread() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    m_Multi = curl_multi_init();
    // Started last, because Run uses m_Multi from its first round.
    m_Thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
  }
  // The order matters: the wake-up ends a poll that could last another second, and the multi
  // handle may go only after the thread has closed its transfers.
  ~WebThread() {
    m_Thread.request_stop();
    Wake();
    m_Thread.join();
    curl_multi_cleanup(m_Multi);
  }

  // Each round takes in new transfers, lets libcurl work, finishes what is complete, sweeps out
  // what has ended, and then sleeps until there is traffic, a wake-up or a second has passed.
  void Run(const std::stop_token& stop) {
    pthread_setname_np(pthread_self(), "web");
    std::vector<Transfer> running;
    while (!stop.stop_requested()) {
      {
        std::lock_guard lock(m_Mutex);
        for (Transfer& transfer : m_New) {
          Open(*transfer);
          running.push_back(std::move(transfer));
        }
        m_New.clear();
      }
      int count = 0;
      curl_multi_perform(m_Multi, &count);
      while (CURLMsg* message = curl_multi_info_read(m_Multi, &count)) {
        if (message->msg != CURLMSG_DONE) continue;
        CURL* handle = message->easy_handle;
        // Copied now, because Finish removes the handle, and the message doesn't survive that.
        CURLcode code = message->data.result;
        auto found = std::find_if(running.begin(), running.end(), [&](auto& each) { return each->handle == handle; });
        Finish(*found, code);
      }
      // Drops both kinds at once: finished ones, whose handle is already null, and cancelled ones,
      // which are closed here without posting anything.
      std::erase_if(running, [&](const Transfer& transfer) {
        if (transfer->isCancelled) Close(*transfer);
        return !transfer->handle;
      });
      curl_multi_poll(m_Multi, nullptr, 0, 1000, nullptr);
    }
    // At the end, running transfers are closed without an outcome being posted.
    for (const Transfer& transfer : running) Close(*transfer);
  }

  void Open(WebTransfer& transfer) {
    constexpr long kSilence = 60;  // seconds
    CURL* handle = transfer.handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, transfer.url.c_str());
    curl_easy_setopt(handle, CURLOPT_USERAGENT, transfer.agent.c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
    // libcurl must not use signals for its time-outs in a program with several threads.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    // Lets the end of the program not wait for a name lookup that hangs.
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
    // To libcurl, 0 means no limit; then the two limits on silence below still end a dead
    // transfer.
    curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, transfer.timeoutMs);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, kSilence);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    // Fewer than 1 byte a second, for 60 seconds, ends the transfer.
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, kSilence);
    curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, transfer.error);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &OnBody);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &OnHeader);
    // Comes after the general options, as it replaces the protocols allowed for redirects.
    if (transfer.hosts == WebRequest::Hosts::Public) KeepOutside(transfer);
    curl_multi_add_handle(m_Multi, handle);
  }

  static void KeepOutside(WebTransfer& transfer) {
    if (Text(transfer.url).ToLower().StartsWith("https:"))
      curl_easy_setopt(transfer.handle, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(transfer.handle, CURLOPT_PROXY, "");  // it would look names up where nobody checks them
    curl_easy_setopt(transfer.handle, CURLOPT_OPENSOCKETDATA, &transfer);
    curl_easy_setopt(transfer.handle, CURLOPT_OPENSOCKETFUNCTION, &OpenSocket);
    curl_easy_setopt(transfer.handle, CURLOPT_PREREQDATA, &transfer);
    curl_easy_setopt(transfer.handle, CURLOPT_PREREQFUNCTION, &OnConnected);
  }

  // libcurl calls this with the address that a name has led to, for each new connection, also
  // after a redirect. So the check is on the real target and not on the URL's text.
  static curl_socket_t OpenSocket(void* target, curlsocktype, curl_sockaddr* to) {
    char digits[NI_MAXHOST] = "";
    getnameinfo(&to->addr, to->addrlen, digits, sizeof(digits), nullptr, 0, NI_NUMERICHOST);
    if (IsPublicAddress(digits)) return socket(to->family, to->socktype | SOCK_CLOEXEC, to->protocol);
    static_cast<WebTransfer*>(target)->isRefused = true;
    return CURL_SOCKET_BAD;
  }

  // Maybe by a socket that another request has left open.
  static int OnConnected(void* target, char* digits, char*, int, int) {
    // Called once the connection stands and before the request is sent, so a refused host gets no
    // request. OpenSocket isn't asked about a reused connection.
    if (IsPublicAddress(digits)) return CURL_PREREQFUNC_OK;
    static_cast<WebTransfer*>(target)->isRefused = true;
    return CURL_PREREQFUNC_ABORT;
  }

  // Can be called twice: the null handle ends the second call. libcurl wants the handle out of the
  // multi handle before its cleanup.
  void Close(WebTransfer& transfer) {
    if (!transfer.handle) return;
    curl_multi_remove_handle(m_Multi, transfer.handle);
    curl_easy_cleanup(std::exchange(transfer.handle, nullptr));
  }

  // After unpacking, so that no small answer grows without limit.
  static size_t OnBody(const char* data, size_t, size_t size, void* target) {
    WebTransfer& transfer = *static_cast<WebTransfer*>(target);
    // The body never exceeds the limit, so the subtraction can't wrap. With a limit of 100 and 90
    // bytes there, 10 more are taken and 11 refused, none of them kept.
    transfer.isTooLarge = size > transfer.limit - transfer.body.size();
    if (transfer.isTooLarge) return CURL_WRITEFUNC_ERROR;
    transfer.body.insert(transfer.body.end(), data, data + size);
    return size;
  }

  // libcurl passes one whole header line per call, line end included, which Trim removes. Lines
  // without a colon, such as the blank one at the end, are skipped.
  static size_t OnHeader(const char* data, size_t, size_t size, void* target) {
    WebTransfer& transfer = *static_cast<WebTransfer*>(target);
    std::string_view line(data, size);
    size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {
      transfer.headers.Clear();  // those of a redirect are not the answer's
    } else if (colon != std::string_view::npos) {
      Text& value = transfer.headers.GetOrAdd(Text(line.substr(0, colon)).ToLower());
      // A repeated name is joined: "Vary: A" and "Vary: B" become "A, B" under "vary".
      value = (value.IsAbsent() ? Text("") : value + ", ") + Text(line.substr(colon + 1)).Trim();
    }
    return size;
  }

  // The status is read before Close, which destroys the handle. Size comes first among the causes,
  // because refusing a chunk also makes libcurl report an error, a less telling one. An error
  // status is no failure to libcurl, so it is looked at last, and its body still reaches the
  // answer.
  void Finish(const Transfer& transfer, CURLcode code) {
    long status = 0;
    curl_easy_getinfo(transfer->handle, CURLINFO_RESPONSE_CODE, &status);
    Close(*transfer);
    using Result = WebRequest::Result;
    Result result = Result::Success;
    Text error;
    if (transfer->isTooLarge) {
      result = Result::DataError;
      error = Format("The answer is larger than {0} bytes.", transfer->limit);
    } else if (code != CURLE_OK) {
      result = code == CURLE_BAD_CONTENT_ENCODING ? Result::DataError : Result::ConnectionError;
      error = transfer->isRefused ? "The address leads to this device or its own network."
              : *transfer->error  ? transfer->error
                                  : curl_easy_strerror(code);
    } else if (status >= 400) {
      result = Result::ProtocolError;
      error = Format("HTTP status {0}", status);
    }
    // The lambda keeps the transfer alive until it runs, and the web thread no longer touches it,
    // so headers and body can be moved. If the request was given up meanwhile, the lock finds
    // nothing.
    transfer->mailbox->Post([transfer, result, error, status] {
      auto answer = std::static_pointer_cast<WebRequest::Answer>(transfer->answer.lock());
      if (!answer) return;
      answer->result = result;
      answer->error = error;
      answer->status = int(status);
      answer->headers = std::move(transfer->headers);
      answer->body = Bytes(std::move(transfer->body));
      // Tells the destructor that there is nothing left to cancel.
      answer->transfer = nullptr;
    });
  }

  CURLM* m_Multi = nullptr;
  std::mutex m_Mutex;
  std::vector<Transfer> m_New;
  std::jthread m_Thread;
};

// A transfer that is still set means a request in progress. The flag is set before the wake-up, so
// the woken round sees it.
WebRequest::Answer::~Answer() {
  if (!transfer) return;
  transfer->isCancelled = true;
  WebThread::Get().Wake();
}

// Everything is filled in before Start, since the web thread reads it without a lock from then on.
WebRequest WebRequest::Get(const Text& url, double timeoutSeconds, int maxBytes, Hosts hosts) {
  WebRequest request;
  auto transfer = std::make_shared<WebTransfer>();
  transfer->url = url.Str();
  transfer->agent = (Device::Facts->identifier + "/" + Device::Facts->version).Str();
  // Rounded up, so that 0.0004 s becomes 1 ms and not 0, which would mean no limit. Negative times
  // become 0.
  transfer->timeoutMs = std::max(std::lround(std::ceil(timeoutSeconds * 1000)), 0L);
  transfer->limit = size_t(std::max(maxBytes, 0));
  transfer->hosts = hosts;
  transfer->mailbox = Mailbox::Here();
  transfer->answer = request.m_Answer;
  request.m_Answer->transfer = transfer;
  WebThread::Get().Start(transfer);
  return request;
}

Text WebRequest::Header(const Text& name) const { return m_Answer->headers.Get(name.ToLower()); }

}  // namespace engine
