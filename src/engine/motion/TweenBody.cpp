/*
 * Moves tweens through time, counted in whole microseconds, and shows where they stand.
 * TweenList::Step hands the frame's time to the playing bodies in order of creation; Forward or
 * Back turns it into a loop and a place within it, and Show eases, blends and writes the value
 * there. Prepare copies the plan from next to m_Now, so changes to the plan wait for the next
 * start. Callbacks may restart, reverse or kill the tween that raises them; m_Turn grows then, and
 * code that goes on after them compares it first.
 */
#include "engine/motion/TweenBody.h"

#include "engine/world/Clock.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

const EngineLayer s_Tweens([] { Frame::OnTweens->Add([] { TweenList::Current->Step(); }); });

}  // namespace

// ---- The list

TweenBody* TweenList::Keep(std::unique_ptr<TweenBody> body) {
  // Growing numbers keep m_All sorted by order, as the binary search in TakeOut needs.
  body->order = ++m_Made;
  return m_All.emplace_back(std::move(body)).get();
}

std::unique_ptr<TweenBody> TweenList::TakeOut(TweenBody& body) {
  auto found = std::lower_bound(m_All.begin(), m_All.end(), body.order,
                                [](const auto& entry, uint64_t order) { return entry->order < order; });
  std::unique_ptr<TweenBody> taken = std::move(*found);
  m_All.erase(found);
  return taken;
}

size_t TweenList::After(uint64_t order) const {
  auto next = std::upper_bound(m_Playing.begin(), m_Playing.end(), order,
                               [](uint64_t order, const Playing& entry) { return order < entry.order; });
  return size_t(next - m_Playing.begin());
}

void TweenList::SetPlaying(TweenBody& body, bool isPlaying) {
  // The first entry not below the body's order: its own, or the gap where it belongs. With 2, 5
  // and 9 playing, After(4) gives index 1 for 5, and After(5) gives index 2 for a new 6.
  auto place = m_Playing.begin() + long(After(body.order - 1));
  if (isPlaying)
    m_Playing.insert(place, {body.order, &body});
  else
    m_Playing.erase(place);
}

void TweenList::Step() {
  if (m_All.size() > m_SweepAt) Sweep();
  const int64_t time = std::llround(double(Clock::Delta()) * 1e6);
  for (size_t i = 0; i < m_Playing.size();) {
    const Playing now = m_Playing[i];
    now.body->Step(time);
    // If 3, 5 and 8 play and a callback of 5 stops 3, index 1 already holds 8. After(5) then gives
    // 1, so 8 isn't skipped.
    const bool isSame = i < m_Playing.size() && m_Playing[i].order == now.order;
    i = isSame ? i + 1 : After(now.order);  // callbacks change the list
  }
}

// Only between steps: a callback may belong to a tween that it has killed.
void TweenList::Sweep() {
  KillIf([](const TweenBody& body) { return body.IsOwnerGone(); });
  std::erase_if(m_All, [](const auto& body) { return !body->IsAlive(); });
  m_SweepAt = std::max<size_t>(64, m_All.size() * 2);
}

// ---- What is asked of a tween

void TweenBody::SetPlaying(bool isPlaying) {
  if (std::exchange(m_IsPlaying, isPlaying) != isPlaying) TweenList::Current->SetPlaying(*this, isPlaying);
}

int64_t TweenBody::Duration() {
  if (m_Place == Place::Start) Prepare();
  return m_Now.loops < 0 ? -1 : m_Now.loops * m_Now.duration;
}

void TweenBody::Restart() {
  Prepare();
  ShowStart();
  m_Place = Place::Midway;
  isBack = false;
  m_StartFrame = Clock::Frames();
  SetPlaying(true);
  if (IsEmpty()) Forward(0, false);
}

void TweenBody::Play() {
  if (m_Place == Place::Start) return Restart();
  if (m_Place == Place::Midway) SetPlaying(true);
}

void TweenBody::PlayBackwards() {
  if (m_Place == Place::Start) return;
  ++m_Turn;
  isBack = true;
  m_Place = Place::Midway;
  SetPlaying(true);
}

void TweenBody::Rewind() {
  if (m_Place == Place::Start) Prepare();
  SetPlaying(false);
  m_Place = Place::Start;
  ShowStart();
}

void TweenBody::Complete() {
  if (m_Place == Place::End) return;
  if (m_Place == Place::Start) Prepare();
  if (m_Now.loops < 0) return SetPlaying(false);
  FindStart();
  const int turn = ++m_Turn;
  m_IsSilent = false;
  GoTo(m_Now.loops, 0);
  ShowGuarded();
  if (m_Turn == turn) End();
}

void TweenBody::Kill() {
  SetPlaying(false);
  ++m_Turn;
  EndLife();
}

void TweenBody::Append(std::unique_ptr<TweenBody>) { throw InvalidOperation("Only a sequence takes further tweens."); }

// ---- Time

void TweenBody::Prepare() {
  m_Now = next;
  if (isInSequence && m_Now.loops < 0) m_Now.loops = 1;  // it would never let the others have their turn
}

void TweenBody::GoTo(int loop, int64_t within) {
  m_Waited = m_Now.delay;
  m_Loop = loop;
  m_Within = within;
}

void TweenBody::GoToStart() {
  GoTo(0, 0);
  m_Waited = 0;
  ++m_Turn;
}

void TweenBody::ShowStart() {
  GoToStart();
  ShowGuarded();
}

void TweenBody::FindStart() {
  if (m_Now.from || !m_Property || IsOwnerGone()) return;
  // Kept in next as well, so that a further Restart begins at the same value and not where the
  // last run ended.
  Guard("a tween", [&] { m_Now.from = next.from = ReadStart(); });
}

void TweenBody::ShowGuarded() {
  if (!IsOwnerGone()) Guard("a tween", [&] { Show(); });
}

void TweenBody::Step(int64_t time) {
  if (IsOwnerGone()) return Kill();
  if (isBack) {
    Back(time);
    if (Elapsed() > 0) return;
    m_Place = Place::Start;
    return SetPlaying(false);
  }
  // In the frame of its start a tween doesn't advance; without a delay it finds and shows its
  // start value.
  if (m_StartFrame != Clock::Frames()) {
    Forward(time, false);
  } else if (m_Now.delay == 0) {
    FindStart();
    ShowStart();
    if (IsAlive() && !IsOwnerGone()) onUpdate.RaiseGuarded();
  }
}

int64_t TweenBody::Forward(int64_t time, bool isSilent) {
  if (m_Loop == m_Now.loops) return time;
  const int64_t waited = std::min(time, m_Now.delay - m_Waited);
  m_Waited += waited;
  if (m_Waited < m_Now.delay) return -1;
  FindStart();

  const int64_t left = m_Now.loops < 0 ? INT_MAX : m_Now.loops - m_Loop;
  int64_t within = m_Within + time - waited, ended = 0;
  if (m_Now.duration == 0)
    ended = m_Now.loops < 0 ? 1 : left;
  else if (within >= m_Now.duration)
    ended = std::min(within / m_Now.duration, left);
  // Take three loops of 1 s, and 0.3 s more at 0.9 s. In the first loop within is 1.2 s: one loop
  // ends and 0.2 s go into the second. In the third the tween is done, stands at loop 3 and
  // returns the 0.2 s for what follows in a sequence.
  within -= ended * m_Now.duration;
  const bool isDone = ended == left;
  GoTo(m_Loop + int(ended), isDone || m_Now.duration == 0 ? 0 : within);

  const int turn = m_Turn;
  m_IsSilent = isSilent;
  auto isWanted = [&] { return m_Turn == turn && !isSilent && !IsOwnerGone(); };
  ShowGuarded();
  if (isWanted()) onUpdate.RaiseGuarded();
  for (; ended > 0 && isWanted(); --ended) onLoop.RaiseGuarded();
  if (isDone && isWanted()) End();
  return isDone ? within : -1;
}

int64_t TweenBody::Back(int64_t time) {
  m_IsSilent = true;
  const int64_t elapsed = Elapsed();
  if (elapsed > time) {
    FindStart();
    GoTo(int((elapsed - time) / m_Now.duration), (elapsed - time) % m_Now.duration);
    ShowGuarded();
    return -1;
  }
  // What the loops don't use up runs back into the delay. With 0.2 s elapsed, 0.5 s waited and 0.3
  // s to go back, 0.4 s of waiting remain. ShowStart clears m_Waited, so it is read before and set
  // after.
  const int64_t left = time - elapsed - m_Waited, waits = std::max<int64_t>(0, -left);
  ShowStart();
  m_Waited = waits;
  return waits > 0 ? -1 : left;
}

void TweenBody::End() {
  // The place is set before the callback, so that a Restart in it isn't overwritten. Such a
  // restart also changes the turn, which spares a tween with isOnce from being killed.
  const int turn = m_Turn;
  if (!isInSequence) {
    SetPlaying(false);
    m_Place = Place::End;
  }
  onDone.RaiseGuarded();
  if (isOnce && !isInSequence && m_Turn == turn) Kill();
}

// ---- What it shows

double TweenBody::Part() const {
  // At the end m_Within is 0, but the last loop is shown complete, not the next one at its start.
  // A yoyo of two loops thus ends at 1 - 1 = 0, its start value.
  double part = m_Loop == m_Now.loops ? 1 : m_Now.duration ? double(m_Within) / double(m_Now.duration) : 0;
  return loopType == LoopType::Yoyo && ShownLoop() % 2 ? 1 - part : part;
}

float TweenBody::Eased(float part) const {
  if (curve) return curve->Evaluate(part);
  if (part == 0 || part == 1) return part;  // not every curve is exact there
  return Evaluate(FunctionOf(ease) ? ease : Ease::OutQuad, part);
}

TweenValue TweenBody::Blend(float way) {
  return way == 1 ? m_Now.to : TweenValue(LerpUnclamped(m_Now.from->parts, m_Now.to.parts, way));
}

void TweenBody::Show() {
  if (!m_Now.from) return;
  // Whole loops are added to the eased part: from 0 to 10, halfway through the third loop, the way
  // is 2.5 and the value 25.
  int loops = shift + (loopType == LoopType::Incremental ? ShownLoop() : 0);
  m_Property->Write(Blend(Eased(float(Part())) + float(loops)));
}

}  // namespace engine
