/*
 * Films a camera into an MP4 file in real time. After each draw OnDrawn decides whether the
 * picture is wanted; the Reader copies it on the GPU thread and hands back an earlier one, so
 * pictures come late but in order. Film collects them and passes them in batches to a VideoWriter
 * on a worker, one job at a time. Finish fetches the pictures still on their way and leaves Film
 * to complete the file and tell the caller, at once if the game is quitting.
 */
#include "engine/video/VideoRecorder.h"

#include <GLES3/gl3.h>

#include <atomic>
#include <deque>

#include "engine/base/Format.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "engine/storage/Files.h"
#include "engine/video/VideoReader.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Workers.h"

namespace engine {
namespace {

constexpr const char* kName = "recording-";

}  // namespace

// The pictures on their way into the file, one worker job at a time.
struct VideoRecorder::Film : std::enable_shared_from_this<Film> {
  static constexpr size_t kMostWaiting = 16;  // a slow device loses pictures, not memory

  std::filesystem::path file;
  VideoSettings settings;
  std::vector<VideoFrame> waiting;
  bool isWriting = false, isFailed = false, isFinishing = false, isFinished = false;
  Callback<Text> done;
  std::unique_ptr<VideoWriter> writer;  // the job's
  std::unique_ptr<Tracked> untilTold;   // hears of the game's end

  void Add(VideoFrame frame) {
    if (waiting.size() < kMostWaiting && !isFailed) waiting.push_back(std::move(frame));
    WriteOn();
  }

  void Write(const std::vector<VideoFrame>& frames, bool isLast) {
    if (isFailed) return;  // its last pictures alone are no film
    // Made with the first picture, so a recording without one creates no file, and opening the
    // encoder costs the worker's time, not the game's.
    if (!writer && !frames.empty()) writer = std::make_unique<VideoWriter>(file, settings);
    for (const VideoFrame& frame : frames) writer->Write(frame.pixels, frame.time);
    // WriteAllNow can ask for the end again after a job has already reached it. The flag keeps
    // Finish from running twice, as the writer has no encoder left after the first time.
    if (isLast && writer && !std::exchange(isFinished, true)) writer->Finish();
  }

  void WriteOn() {
    // While a job runs, pictures just gather, and its answer calls here again. When finishing, a
    // job is started even with nothing waiting, since the file still has to be completed.
    if (isWriting || (waiting.empty() && !isFinishing)) return;
    isWriting = true;
    bool isLast = isFinishing;
    Workers::Run(
        nullptr,
        [self = shared_from_this(), frames = std::exchange(waiting, {}), isLast] { self->Write(frames, isLast); },
        [self = shared_from_this(), isLast](bool isWritten) {
          self->isWriting = false;
          if (!isWritten) self->Fail();
          if (isLast)
            self->Tell();
          else
            self->WriteOn();
        });
  }

  // When nobody gets answers from workers any more.
  void WriteAllNow() {
    // The writer belongs to the running job, so that one must be through before this thread uses
    // it.
    Workers::WaitForShortJobs();
    if (!Guard("a video", [&] { Write(std::exchange(waiting, {}), true); })) Fail();
    Tell();
  }

  void Fail() {
    isFailed = true;
    writer = nullptr;  // with what there is of the file
    waiting.clear();
  }

  void Tell() {
    untilTold = nullptr;
    // A writer that is still there means success, as Fail drops it and a film without pictures
    // never had one. Hence it goes only after the answer is given.
    std::exchange(done, {})(writer ? Text(file.string()) : Text());
    writer = nullptr;
  }
};

// Brings pictures from the graphics processor while further ones are made, so that nobody waits for it.
class VideoRecorder::Reader {
 public:
  Reader(int width, int height)
      : m_Width(width),
        m_Height(height),
        m_Color(GpuThread::New(GpuKind::Renderbuffer)),
        m_Frame(GpuThread::New(GpuKind::Framebuffer)),
        m_Buffers{GpuThread::New(GpuKind::Buffer), GpuThread::New(GpuKind::Buffer)} {
    // The commands run later on the GPU thread, so they get copies of sizes and names instead of
    // reaching into this object.
    GpuThread::Add([=, size = Size(), color = uint32_t(m_Color), frame = uint32_t(m_Frame),
                    one = uint32_t(m_Buffers[0]), other = uint32_t(m_Buffers[1])] {
      glBindRenderbuffer(GL_RENDERBUFFER, color);
      glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
      glBindFramebuffer(GL_FRAMEBUFFER, frame);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
      for (uint32_t buffer : {one, other}) {
        glBindBuffer(GL_PIXEL_PACK_BUFFER, buffer);
        glBufferData(GL_PIXEL_PACK_BUFFER, size, nullptr, GL_STREAM_READ);
      }
      glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    });
  }
  ~Reader() {
    // Queued commands may still write into m_Shots, so they have to run before the deque goes.
    if (!m_Shots.empty() && Window::IsOpen()) GpuThread::Do([] {});
  }

  // Gives an earlier one, once there is one.
  std::optional<VideoFrame> Take(const Camera& camera, double time) {
    // The previous picture is fetched only now, a turn after its copy was asked for, which gives
    // the graphics processor time to finish it. The two buffers alternate: the first picture goes
    // into buffer 0, and the second call maps 0 and fills 1.
    Fetch();
    Painter::Current->CopyPicture(camera, m_Frame, m_Width, m_Height);
    GpuThread::Add(
        [width = m_Width, height = m_Height, frame = uint32_t(m_Frame), buffer = uint32_t(m_Buffers[m_Next])] {
          glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
          glBindBuffer(GL_PIXEL_PACK_BUFFER, buffer);
          // With a pack buffer bound, the null is an offset into that buffer, and the call needn't
          // wait for the pixels.
          glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
          glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
        });
    m_Shots.emplace_back().frame.time = time;
    m_IsOnItsWay = true;
    return Oldest();
  }

  // One after the other, when no more will come.
  std::optional<VideoFrame> TakeRest() {
    Fetch();
    // Waits for the queued commands, so that the shot just fetched is here when Oldest looks.
    GpuThread::Do([] {});
    return Oldest();
  }

 private:
  struct Shot {
    VideoFrame frame;
    std::atomic<bool> isHere = false;  // until then its pixels are the driver's thread's
  };

  std::optional<VideoFrame> Oldest() {
    // Only the front is looked at, so pictures leave in the order in which they were taken.
    if (m_Shots.empty() || !m_Shots.front().isHere) return {};
    VideoFrame frame = std::move(m_Shots.front().frame);
    m_Shots.pop_front();
    return frame;
  }

  long Size() const { return long(m_Width) * m_Height * 4; }

  // The last one's pixels.
  void Fetch() {
    if (!std::exchange(m_IsOnItsWay, false)) return;
    // The command holds a pointer to the shot. That works because adding at the end of a deque and
    // removing at its front leave the other elements where they are.
    GpuThread::Add([size = Size(), buffer = uint32_t(m_Buffers[m_Next]), shot = &m_Shots.back()] {
      glBindBuffer(GL_PIXEL_PACK_BUFFER, buffer);
      if (auto data = static_cast<uint8_t*>(glMapBufferRange(GL_PIXEL_PACK_BUFFER, 0, size, GL_MAP_READ_BIT)))
        shot->frame.pixels.assign(data, data + size);
      glUnmapBuffer(GL_PIXEL_PACK_BUFFER);
      glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
      // Set last, and also when mapping failed: the shot then goes on without pixels instead of
      // blocking those behind it.
      shot->isHere = true;
    });
    m_Next = 1 - m_Next;
  }

  int m_Width, m_Height;
  GpuHandle m_Color, m_Frame, m_Buffers[2];
  int m_Next = 0;
  bool m_IsOnItsWay = false;  // the last one, into that buffer
  std::deque<Shot> m_Shots;   // the oldest first
};

VideoRecorder::VideoRecorder(Ref<Camera> camera, const VideoSettings& settings, int skipFrames)
    : m_Camera(camera),
      m_Settings(settings),
      m_SkipFrames(skipFrames),
      m_Start(Clock::Real()),
      m_Film(std::make_shared<Film>()) {
  m_Film->file = Files::DataFolder() / Format("{0}{1}.mp4", kName, Clock::UtcMs()).Str();
  m_Film->settings = settings;
  Camera::AfterDraw->Add(this, &VideoRecorder::OnDrawn);
}

VideoRecorder::~VideoRecorder() = default;

void VideoRecorder::RemoveLeftovers() {
  for (const Files::Entry& file : Files::List({}))
    if (file.name.StartsWith(kName) && file.name.EndsWith(VideoWriter::kUnfinished))
      std::filesystem::remove(Files::DataFolder() / file.name.Str());
}

void VideoRecorder::OnDrawn(Camera* camera) {
  if (camera != m_Camera.Get() || !m_Film || Painter::Current->isBlind) return;
  double time = Clock::Real() - m_Start;
  // With skipFrames 2 the camera's pictures 0, 3 and 6 are candidates; of these, one that comes
  // before its due time is left out too.
  if (m_Seen++ % (m_SkipFrames + 1) != 0 || time < m_Due - 1e-4) return;
  // Counting on from the due time keeps the average rate: at 25 a second, a picture due at 1.00
  // and drawn at 1.01 makes the next due at 1.04. After a stall the actual time wins, so no row of
  // pictures follows to catch up.
  m_Due = std::max(m_Due + 1 / m_Settings.frameRate, time);
  if (!m_Reader) m_Reader = std::make_unique<Reader>(m_Settings.width, m_Settings.height);
  if (auto frame = m_Reader->Take(*camera, time)) m_Film->Add(std::move(*frame));
}

void VideoRecorder::Finish(Callback<Text> done) {
  std::shared_ptr<Film> film = std::exchange(m_Film, nullptr);
  if (!film) return;
  // These go past Add and its limit, so that the last pictures aren't dropped, and no job starts
  // before the film is marked as finishing.
  if (m_Reader && Window::IsOpen())
    while (auto frame = m_Reader->TakeRest()) film->waiting.push_back(std::move(*frame));
  m_Reader = nullptr;
  film->done = std::move(done);
  film->isFinishing = true;
  if (App::IsQuitting()) {
    film->WriteAllNow();
  } else {
    film->untilTold = std::make_unique<Tracked>();
    // A bare pointer is enough here, as the film itself owns the object that the subscription is
    // tied to.
    App::OnQuitting->Add(film->untilTold.get(), [film = film.get()] { film->WriteAllNow(); });
    film->WriteOn();
  }
}

}  // namespace engine
