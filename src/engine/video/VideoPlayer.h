#pragma once

#include <deque>

#include "engine/video/VideoReader.h"
#include "engine/world/Component.h"

namespace engine {

class Texture;
class VideoClip;

// Plays a film into a texture of its size, in game time. Without a picture the time runs all the same.
class VideoPlayer : public Component {
  DESCRIBED(VideoPlayer, Component)

 public:
  CALLABLE(Play) void Play();  // from the start, or on after a pause
  CALLABLE(Pause) void Pause();
  CALLABLE(Stop) void Stop();
  bool IsPlaying() const { return m_State == State::Playing; }
  bool IsPaused() const { return m_State == State::Paused; }
  double Time() const { return m_Time; }  // seconds of the clip

  const Ref<VideoClip>& Clip() const { return clip; }
  void SetClip(const Ref<VideoClip>& value);  // another one stops it

  FIELD(target, Ref<Texture>);
  FIELD(playOnCreation, bool) = false;  // and at each activation
  FIELD(loop, bool) = false;

  Event<Text> OnError;
  Event<> OnEnd;  // of each pass

  void OnEnabled() override;
  void OnEachFrame() override;

 private:
  enum class State { Stopped, Playing, Paused };
  struct Film;
  void Show();
  void DecodeAhead();

  FIELD(clip, Ref<VideoClip>);

  State m_State = State::Stopped;
  double m_Time = 0;
  int m_Pass = 0;
  std::shared_ptr<Film> m_Film;  // what a worker reads; another one for each start
  bool m_IsDecoding = false;
  std::deque<VideoFrame> m_Frames;  // times go on from pass to pass
};

}  // namespace engine
