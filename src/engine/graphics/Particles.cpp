/*
 * Moves particles on the CPU and turns them into quads for a DrawList. While a system plays,
 * OnLateFrame hands the frame's time to Advance, which ages and moves what lives, then lets
 * EmitFor add new particles through Emit. Draw and WorldBounds only read the resulting list. Two
 * separate things steer this: the state says whether time passes, and m_IsEmitting whether new
 * particles come by themselves, so a system can go on playing after its emission has ended.
 * Positions and velocities are in world space or in the transform's space, as settings.worldSpace
 * says, and each step has to convert accordingly.
 */
#include "engine/graphics/Particles.h"

#include "engine/base/Json.h"
#include "engine/graphics/DrawList.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "engine/world/Resources.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(FloatRange);
REGISTER(ColorRange);
REGISTER(ParticleBurst);
REGISTER(ParticleSettings);
REGISTER(ParticleEffect);
REGISTER(ParticleSystem);

namespace {

// An array of exactly two gives both ends; anything else is read whole into both. So 5 becomes 5
// to 5, [1, 3] becomes 1 to 3, and a colour written as three or four numbers is still one colour.
template <class Range>
void ReadRange(Range& range, const Value& value, JsonReader& reader) {
  const Value::Array* both = value.AsArray();
  const Type& type = TypeOf<decltype(range.min)>();
  bool isPair = both && both->Count() == 2;
  reader.ReadValue(type, &range.min, isPair ? (*both)[0] : value);
  reader.ReadValue(type, &range.max, isPair ? (*both)[1] : value);
}

float Any(const FloatRange& range) { return range.min == range.max ? range.min : Random::Float(range.min, range.max); }

// Somewhere in the shape, and the way from there.
std::pair<Vector3, Vector3> StartOf(const ParticleSettings& settings) {
  float radius = settings.radius;
  switch (settings.shape) {
    case ParticleShape::Sphere:
    case ParticleShape::HalfSphere: {
      Vector3 way = Random::OnSphere();
      // Folds the rear half onto the front, so z is the axis of the half sphere.
      if (settings.shape == ParticleShape::HalfSphere) way.z = std::abs(way.z);
      return {way * radius * Random::Float(0, 1), way};
    }
    case ParticleShape::Circle: {
      // Normalizing puts the start on the rim, not inside the circle.
      Vector2 way = Normalized(Random::InCircle());
      return {Vector3(way * radius), Vector3(way)};
    }
    case ParticleShape::Box:
      return {Vector3(Random::Float(-radius, radius), Random::Float(-radius, radius), Random::Float(-radius, radius)),
              Vector3::Forward()};
    case ParticleShape::Cone:
      break;
  }
  // The tilt grows with the distance from the middle: a start halfway out along x leans by half of
  // settings.angle, one in the centre goes straight ahead.
  Vector2 place = Random::InCircle();
  Vector3 way = Euler(-place.y * settings.angle, place.x * settings.angle, 0) * Vector3::Forward();
  return {Vector3(place * radius), way};
}

// Spreads the colours evenly over a life. With three colours, t = 0.75 gives place 1.5, so halfway
// between the second and the third. The index stops at the last but one, so t = 1 blends fully
// into the last colour, and a single colour blends with itself.
Color OverLife(const List<Color>& colors, float t) {
  if (colors.IsEmpty()) return Color::White();
  float place = t * float(colors.Count() - 1);
  int index = std::clamp(int(place), 0, std::max(colors.Count() - 2, 0));
  return LerpUnclamped(colors[index], colors[std::min(index + 1, colors.Count() - 1)], place - float(index));
}

}  // namespace

void FloatRange::ReadJson(const Value& value, JsonReader& reader) { ReadRange(*this, value, reader); }
void ColorRange::ReadJson(const Value& value, JsonReader& reader) { ReadRange(*this, value, reader); }

// Each system works on its own copy, so changes made through this reference leave the effect
// alone. They last until another effect is set, when the next call copies afresh.
ParticleSettings& ParticleSystem::Settings() {
  if (!m_Settings || m_SettingsFrom != effect) m_Settings = effect ? effect->settings : ParticleSettings();
  m_SettingsFrom = effect;
  return *m_Settings;
}

Ref<Material> ParticleSystem::DefaultMaterial() const {
  return effect && effect->material ? effect->material : Resources::Load<Material>("Materials/Particle");
}

// The calls below pass false on to the children, so that these don't walk their own children
// again.
template <class Call>
void ParticleSystem::ForChildren(Call call) {
  VisitComponents(*GetObject(), Where::Children, WithInactive, [&](Component& component) {
    if (auto* child = As<ParticleSystem>(component); child && child != this) call(*child);
    return false;
  });
}

void ParticleSystem::OnEnabled() {
  Renderer::OnEnabled();
  Active->Add(this);
  if (Settings().playOnCreation) Play(false);
}

void ParticleSystem::OnDisabled() {
  Renderer::OnDisabled();
  Active->Remove(this);
  Stop(true, false);
}

// Resumes a paused system where it was. Otherwise the clock and the emission start again, while
// living particles stay. Children are started even if this system itself is inactive.
void ParticleSystem::Play(bool withChildren) {
  if (withChildren) ForChildren([](ParticleSystem& child) { child.Play(false); });
  if (!IsActiveAndEnabled()) return;
  if (m_State != State::Paused) {
    m_Time = 0;
    m_Due = 0;
    // Emission by distance counts from here, not from where the system last emitted.
    m_Place = GetTransform()->Position();
    m_IsEmitting = true;
  }
  m_State = State::Playing;
}

void ParticleSystem::Pause(bool withChildren) {
  if (withChildren) ForChildren([](ParticleSystem& child) { child.Pause(false); });
  if (m_State == State::Playing) m_State = State::Paused;
}

// Without clear, living particles play out their lives, and Advance sets the state to Stopped
// after the last one.
void ParticleSystem::Stop(bool clear, bool withChildren) {
  if (withChildren) ForChildren([&](ParticleSystem& child) { child.Stop(clear, false); });
  m_IsEmitting = false;
  if (clear) m_Particles.clear();
  if (m_Particles.empty())
    m_State = State::Stopped;
  else if (m_State == State::Paused)
    m_State = State::Playing;  // what is left ends by itself
}

void ParticleSystem::Emit(int count) {
  for (int i = 0; i < count; ++i) Emit(Particle());
}

// What the caller leaves open is drawn from the settings. A wanted position or velocity is in
// world space, whichever space the system uses. At the limit the particle is dropped silently.
void ParticleSystem::Emit(const Particle& wanted) {
  const ParticleSettings& settings = Settings();
  if (int(m_Particles.size()) >= settings.most) return;
  auto [place, way] = StartOf(settings);
  const Transform& transform = *GetTransform();
  Live particle;
  particle.size = wanted.size ? *wanted.size : Any(settings.startSize);
  // Draw divides the age by this, so it must not be zero.
  particle.lifetime = std::max(wanted.lifetime ? *wanted.lifetime : Any(settings.startLifetime), 1e-3f);
  particle.age = 0;
  float mix = Random::Float(0, 1);
  particle.color = wanted.color ? *wanted.color : LerpUnclamped(settings.startColor.min, settings.startColor.max, mix);
  particle.rotation = wanted.rotation ? *wanted.rotation : Vector3(0, 0, Any(settings.startRotation));
  particle.spin = wanted.angularVelocity ? *wanted.angularVelocity : Vector3(0, 0, Any(settings.spin));
  float speed = Any(settings.startSpeed);
  if (settings.worldSpace) {
    particle.position = wanted.position ? *wanted.position : transform.ToWorld(place);
    particle.velocity = wanted.velocity ? *wanted.velocity : transform.DirectionToWorld(way) * speed;
  } else {
    particle.position = wanted.position ? transform.ToLocal(*wanted.position) : place;
    particle.velocity = wanted.velocity ? transform.DirectionToLocal(*wanted.velocity) : way * speed;
  }
  m_Particles.push_back(particle);
  // Without this, particles emitted by hand into a stopped system would not age or move.
  if (m_State == State::Stopped) m_State = State::Playing;
}

void ParticleSystem::OnLateFrame() {
  if (m_State == State::Playing) Advance(Clock::Delta());
}

void ParticleSystem::Advance(float seconds) {
  const ParticleSettings& settings = Settings();
  // Held at zero, or strong drag would turn particles round in a long step: drag 5 over 0.3
  // seconds would give -0.5.
  float keep = std::max(0.0f, 1 - settings.drag * seconds);
  Vector3 fall(0, -settings.gravity * seconds, 0);
  if (!settings.worldSpace) fall = GetTransform()->DirectionToLocal(fall);
  for (size_t i = 0; i < m_Particles.size();) {
    Live& particle = m_Particles[i];
    particle.age += seconds;
    if (particle.age >= particle.lifetime) {
      // The last particle fills the gap, so i stays to look at that one next. The order of
      // particles is not kept.
      particle = m_Particles.back();
      m_Particles.pop_back();
      continue;
    }
    particle.velocity = particle.velocity * keep + fall;
    particle.position += particle.velocity * seconds;
    particle.rotation += particle.spin * seconds;
    ++i;
  }
  // Comes after the movement, so new particles are first drawn at age 0 and at their start.
  if (m_IsEmitting) EmitFor(seconds);
  if (!m_IsEmitting && m_Particles.empty()) m_State = State::Stopped;
}

void ParticleSystem::EmitFor(float seconds) {
  const ParticleSettings& settings = Settings();
  float from = m_Time, to = m_Time + seconds, duration = std::max(settings.duration, 1e-3f);
  bool isLast = to >= duration;
  if (settings.isEmitting) {
    // A looping step may cross the end: with a duration of 2 and a step from 1.9 to 2.1, a burst
    // at 0.05 belongs to the next round and is due now. The clock then goes on from 0.1, so it
    // doesn't come twice.
    for (const ParticleBurst& burst : settings.bursts) {
      // The one at the start comes with the first step.
      bool isDue =
          burst.time < to && (burst.time >= from || (isLast && settings.looping && burst.time < to - duration));
      if (isDue && burst.time < duration) Emit(int(std::lround(Any(burst.count))));
    }
    Vector3 place = GetTransform()->Position();
    // Fractions carry over: 10 a second in steps of 0.25 gives 2, then 3 particles. A last step
    // counts only up to the duration.
    m_Due += settings.rate * (isLast && !settings.looping ? duration - from : seconds);
    m_Due += settings.ratePerMetre * Distance(place, std::exchange(m_Place, place));
    // Written as a negation because comparisons with NaN are false, so NaN is replaced too before
    // the cast to int.
    if (!(m_Due < float(settings.most) + 1)) m_Due = float(settings.most);  // also after a jump to nowhere
    int count = int(m_Due);
    m_Due -= float(count);
    Emit(count);
  }
  m_Time = to;
  if (!isLast) return;
  if (settings.looping)
    m_Time = std::fmod(to, duration);
  else
    m_IsEmitting = false;
}

Bounds ParticleSystem::WorldBounds() const {
  if (m_Particles.empty()) return {GetTransform()->Position(), {}};
  Vector3 low(1e9f), high(-1e9f);
  float largest = 0;
  for (const Live& particle : m_Particles) {
    low = Min(low, particle.position), high = Max(high, particle.position);
    largest = std::max(largest, particle.size);
  }
  Bounds bounds = Bounds::Between(low, high);
  // Settings() can't be called here, as it may make the copy and this method is const.
  bool isLocal = m_Settings && !m_Settings->worldSpace;
  if (isLocal) bounds = Moved(bounds, *GetTransform());
  bounds.extents += Vector3(largest * 2);
  return bounds;
}

void ParticleSystem::Draw(DrawList& list) {
  const Material* material = MaterialAt(0);
  if (!material || m_Particles.empty()) return;
  const ParticleSettings& settings = Settings();
  const View& view = list.GetView();
  const Transform& transform = *GetTransform();
  float scale = settings.worldSpace ? 1 : transform.WorldScale().x;
  // Four corners for each particle, filled in the same order as the list.
  DrawVertex* corner = list.AddQuads({.material = material}, int(m_Particles.size()));
  for (const Live& particle : m_Particles) {
    float t = particle.age / particle.lifetime;
    float half = particle.size * settings.sizeOverLife.Evaluate(t) * scale / 2;
    Color color = particle.color * OverLife(settings.colorOverLife, t);
    Vector3 position = settings.worldSpace ? particle.position : transform.ToWorld(particle.position);
    Vector3 right = view.right, up = view.up;
    if (settings.facing == ParticleFacing::Own) {
      Quaternion rotation = Euler(particle.rotation);
      if (!settings.worldSpace) rotation = transform.Rotation() * rotation;
      right = rotation * Vector3::Right(), up = rotation * Vector3::Up();
    } else if (settings.facing == ParticleFacing::Velocity) {
      Vector3 velocity = settings.worldSpace ? particle.velocity : transform.DirectionToWorld(particle.velocity);
      up = Normalized(velocity);
      right = Normalized(Cross(up, position - view.eye));
      // Lengthens the quad by speed times stretch. Size 0.2, speed 3 and stretch 0.1 give a factor
      // of 2.5, so a length of 0.5, which is 0.2 + 0.3.
      up *= 1 + Length(velocity) * settings.stretch / std::max(half * 2, 1e-4f);
    } else if (particle.rotation.z != 0) {
      // Turns the quad within the plane of the view, so only z counts here, unlike with
      // ParticleFacing::Own.
      float s = std::sin(particle.rotation.z * kDegToRad), c = std::cos(particle.rotation.z * kDegToRad);
      right = view.right * c + view.up * s;
      up = view.up * c - view.right * s;
    }
    right *= half, up *= half;
    corner[0] = {position - right - up, {0, 0}, {}, color};
    corner[1] = {position - right + up, {0, 1}, {}, color};
    corner[2] = {position + right + up, {1, 1}, {}, color};
    corner[3] = {position + right - up, {1, 0}, {}, color};
    corner += 4;
  }
}

}  // namespace engine
