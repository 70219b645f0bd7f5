/*
 * Plays a film by decoding pictures ahead on a worker and showing them when game time reaches
 * them. Play makes a new Film, whose job reads pictures that its answer appends to m_Frames. Each
 * game frame then shows the picture that is due, asks for more and moves the clock on. One job
 * runs at a time, and its pictures count only if its Film is still the current one.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"
#include "engine/video/VideoClip.h"
#include "engine/world/Clock.h"
#include "engine/world/Workers.h"

namespace engine {

REGISTER(VideoPlayer);

// Used by one worker job at a time.
struct VideoPlayer::Film {
  std::filesystem::path file;
  double length = 0;
  std::optional<VideoReader> reader;
  int pass = 0;
  bool isOver = false;
  Text error;

  std::vector<VideoFrame> Read(int count, bool loops) {
    std::vector<VideoFrame> frames;
    try {
      if (!reader) reader.emplace(file);
      while (int(frames.size()) < count && !isOver) {
        VideoFrame frame;
        if (reader->Read(frame)) {
          // Times grow from pass to pass: with a length of 10, a picture at second 2 of the third
          // pass gets 22, the scale that Show compares on.
          frame.time += pass * length;
          frames.push_back(std::move(frame));
        } else if (loops) {
          reader->Rewind();
          ++pass;
        } else {
          isOver = true;
        }
      }
    } catch (const std::exception& fault) {
      error = fault.what();
      isOver = true;
    }
    return frames;
  }
};

void VideoPlayer::OnEnabled() {
  if (playOnCreation) Play();
}

void VideoPlayer::Play() {
  if (!clip) return;
  // After a pause the film, the clock and the decoded pictures are still there, so only a start
  // from another state makes them anew.
  if (m_State != State::Paused) {
    Stop();
    m_Film = std::make_shared<Film>();
    m_Film->file = clip->File();
    m_Film->length = clip->Length();
  }
  m_State = State::Playing;
  DecodeAhead();
}

void VideoPlayer::Pause() {
  if (IsPlaying()) m_State = State::Paused;
}

void VideoPlayer::Stop() {
  m_State = State::Stopped;
  m_Time = m_Pass = 0;
  m_Film = nullptr;
  m_Frames.clear();
}

void VideoPlayer::SetClip(const Ref<VideoClip>& value) {
  if (clip == value) return;
  Stop();
  clip = value;
}

void VideoPlayer::OnEachFrame() {
  if (!IsPlaying()) return;
  if (!clip) return Stop();
  Show();
  DecodeAhead();
  m_Time += Clock::Delta();
  if (m_Time < clip->Length()) return;
  if (loop) {
    // Keeps the overshoot: at 10.02 of 10 seconds the next pass starts at 0.02, in step with the
    // picture times.
    m_Time -= clip->Length();
    ++m_Pass;
  } else {
    m_State = State::Stopped;  // its last picture stays
  }
  OnEnd.RaiseGuarded();
}

// The newest picture that is due.
void VideoPlayer::Show() {
  double now = m_Time + m_Pass * clip->Length() + 1e-4;
  while (m_Frames.size() > 1 && m_Frames[1].time <= now) m_Frames.pop_front();
  if (m_Frames.empty() || m_Frames[0].time > now || m_Frames[0].pixels.empty()) return;
  if (target && target->width == clip->Width() && target->height == clip->Height())
    target->Write(0, 0, target->width, target->height, m_Frames[0].pixels);
  m_Frames[0].pixels.clear();  // shown
}

void VideoPlayer::DecodeAhead() {
  constexpr int kAhead = 6;
  int count = kAhead - int(m_Frames.size());
  if (m_IsDecoding || count <= 0 || !m_Film || m_Film->isOver || !target || !Window::IsOpen()) return;
  m_IsDecoding = true;
  Workers::Run(
      this, [film = m_Film, count, loops = loop] { return film->Read(count, loops); },
      [this, film = m_Film](const std::optional<std::vector<VideoFrame>>& frames) {
        m_IsDecoding = false;
        // A Stop or a new Play came in between. A new film could start no job while this one ran,
        // so it gets its first here.
        if (film != m_Film) return DecodeAhead();
        if (frames) m_Frames.insert(m_Frames.end(), frames->begin(), frames->end());
        if (!film->error.IsAbsent()) OnError.RaiseGuarded(std::exchange(film->error, {}));
      });
}

}  // namespace engine
