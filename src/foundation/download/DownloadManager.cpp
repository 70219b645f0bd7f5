/*
 * Queues web requests and runs them on a small pool of coroutines. Download joins a waiting task
 * for the same address or adds a new one, and TryStartNextTask moves tasks from the front of the
 * queue to free workers. It runs after an addition, after the pause is set and when a worker
 * finishes, so the queue drains without polling.
 */
#include "foundation/download/DownloadManager.h"

#include "engine/graphics/Texture.h"
#include "engine/world/Workers.h"
#include "foundation/core/Tools.h"

namespace game {

REGISTER(DownloadManager);

PerWorld<std::deque<DownloadManager::Task>> DownloadManager::Queue;
static PerWorld<bool> s_IsPaused;

// A backend may name pictures again and again, at long addresses, and answer for none of them.
bool DownloadManager::MayWait(const Text& url) {
  // Callbacks are counted, not tasks: 500 requests for one address fill the queue as well. Tasks
  // that have started no longer count.
  constexpr int kLongestUrl = 8'000, kMostWaiting = 500;
  int waiting = 0;
  for (const Task& task : *Queue) waiting += task.callbacks.Count();
  return url.Size() <= kLongestUrl && waiting < kMostWaiting;
}

void DownloadManager::Download(const Text& url, Callback<WebRequest> callback) {
  if (!MayWait(url))
    return Log::Warning("Not fetched, since too many wait or its address is too long: " + url.Cut(100));
  // A running task has left the queue, so a request for its address is fetched again.
  if (Task* waiting = Tools::TryFind(*Queue, [&](const Task& task) { return task.url == url; })) {
    waiting->callbacks.Add(std::move(callback));
    return;
  }
  Queue->push_back({url, {std::move(callback)}});
  TryStartNextTask();
}

void DownloadManager::DownloadTexture(const Text& url, Callback<Ref<Texture>> callback) {
  Download(url, [callback](const WebRequest& request) {
    Workers::Run(
        nullptr, [body = request.Body()] { return DecodePicture(body); },
        [callback](const std::optional<std::optional<Picture>>& picture) {
          // Checked before the texture is made, since without a receiver nobody would unload it.
          if (callback.CanRun()) callback(picture && *picture ? Texture::Create(**picture) : nullptr);
        });
  });
}

bool DownloadManager::IsPaused() { return *s_IsPaused; }

void DownloadManager::SetIsPaused(bool paused) {
  *s_IsPaused = paused;
  TryStartNextTask();
}

void DownloadManager::TryStartNextTask() {
  while (!IsPaused() && !Queue->empty()) {
    CoroutineX* worker = Inst()->TryGetWorker();
    if (!worker) return;
    Task task = std::move(Queue->front());
    Queue->pop_front();
    // The task is handed over by value, as the coroutine outlives this loop's variable.
    worker->Start(SendWebRequest(std::move(task)));
  }
}

CoroutineX* DownloadManager::TryGetWorker() {
  for (auto& worker : m_Workers)
    if (!worker->IsStarted()) return worker.get();
  if (int(m_Workers.size()) >= maxConcurrentDownloads) return nullptr;
  auto& worker = m_Workers.emplace_back(std::make_unique<CoroutineXExtended>(this));
  // Added once, at creation, because workers are reused.
  worker->OnFinished.Add(&TryStartNextTask);
  return worker.get();
}

Routine DownloadManager::SendWebRequest(Task task) {
  WebRequest request = co_await WebRequest::Get(task.url, 0, WebRequest::kLargest, *AllowedHosts);
  if (!request.IsSuccess()) {
    Log::Error(request.Error() + " : " + task.url);
    co_return;
  }
  for (const Callback<WebRequest>& callback : task.callbacks) Tools::SafeInvoke(callback, request);
}

}  // namespace game
