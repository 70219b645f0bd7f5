#pragma once

#include <deque>

#include "engine/web/WebRequest.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/time/CoroutineX.h"

namespace engine {
class Texture;
}

namespace game {

// Fetches from the web, a few at a time and in order of request. A failure is an error line and answers nobody.
class DownloadManager : public MonoSingletonCreateableDontDestroyOnLoad<DownloadManager> {
  DESCRIBED(DownloadManager, MonoSingletonCreateableDontDestroyOnLoad<DownloadManager>)

 public:
  FIELD(maxConcurrentDownloads, int) = 3;

  // Where the addresses may lead that a backend names. The session knows from where that serves.
  static inline PerWorld<WebRequest::Hosts> AllowedHosts;

  // Whoever asks for an address that waits already shares its answer. Where hundreds wait, others are turned away.
  static void Download(const Text& url, Callback<WebRequest> callback);
  // As a texture that is the caller's to unload; none when it is no PNG or JPEG.
  static void DownloadTexture(const Text& url, Callback<Ref<Texture>> callback);

  // What runs goes on, what waits stays.
  static bool IsPaused();
  static void SetIsPaused(bool paused);

 private:
  struct Task {
    Text url;
    List<Callback<WebRequest>> callbacks;
  };
  static PerWorld<std::deque<Task>> Queue;

  static bool MayWait(const Text& url);
  static void TryStartNextTask();
  CoroutineX* TryGetWorker();
  static Routine SendWebRequest(Task task);

  std::vector<std::unique_ptr<CoroutineXExtended>> m_Workers;
};

}  // namespace game
