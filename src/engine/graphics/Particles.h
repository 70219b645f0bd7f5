#pragma once

#include "engine/base/Curve.h"
#include "engine/graphics/Renderer.h"

namespace engine {

// One value, or any between two: 2 or [1, 2] in content.
struct FloatRange {
  DESCRIBED(FloatRange)
  FIELD(min, float) = 0;
  FIELD(max, float) = 0;

  FloatRange(float value = 0) : min(value), max(value) {}
  FloatRange(float min, float max) : min(min), max(max) {}
  void ReadJson(const Value& value, JsonReader& reader);
};
struct ColorRange {  // "#FFAA00" or ["#FFAA00", "#FFFFFF"]
  DESCRIBED(ColorRange)
  FIELD(min, Color) = Color::White();
  FIELD(max, Color) = Color::White();

  ColorRange(Color value = Color::White()) : min(value), max(value) {}
  ColorRange(Color min, Color max) : min(min), max(max) {}
  void ReadJson(const Value& value, JsonReader& reader);
};

struct ParticleBurst {
  DESCRIBED(ParticleBurst)
  FIELD(time, float) = 0;
  FIELD(count, FloatRange) = 10;
};

enum class ParticleShape { Sphere, HalfSphere, Cone, Circle, Box };
ENUM_NAMES(ParticleShape, Sphere, HalfSphere, Cone, Circle, Box)

enum class ParticleFacing { Camera, Velocity, Own };  // Own: as its rotation says
ENUM_NAMES(ParticleFacing, Camera, Velocity, Own)

// All of it may be changed at run time and counts for new particles.
struct ParticleSettings {
  DESCRIBED(ParticleSettings)

  FIELD(duration, float) = 5;  // of emission, seconds
  FIELD(looping, bool) = true;
  FIELD(playOnCreation, bool) = true;  // at each activation
  FIELD(startLifetime, FloatRange) = 1;
  FIELD(startSize, FloatRange) = 0.2f;
  FIELD(startSpeed, FloatRange) = 1;
  FIELD(startColor, ColorRange);
  FIELD(startRotation, FloatRange);  // degrees, in the picture's plane
  FIELD(spin, FloatRange);           // degrees in a second

  FIELD(isEmitting, bool) = true;
  FIELD(rate, float) = 10;         // particles in a second
  FIELD(ratePerMetre, float) = 0;  // and on its way
  FIELD(bursts, List<ParticleBurst>);

  FIELD(shape, ParticleShape) = ParticleShape::Cone;
  FIELD(radius, float) = 0.1f;
  FIELD(angle, float) = 25;        // of the cone, which opens along z
  FIELD(worldSpace, bool) = true;  // else they move with the object

  FIELD(sizeOverLife, Curve) = Curve::Constant(1);
  FIELD(colorOverLife, List<Color>);  // evenly spread over its life; it is multiplied
  FIELD(gravity, float) = 0;          // m/s² downwards
  FIELD(drag, float) = 0;             // part of the speed that is lost in a second

  FIELD(facing, ParticleFacing) = ParticleFacing::Camera;
  FIELD(stretch, float) = 0;  // seconds of its way that it is long
  FIELD(most, int) = 1000;
};

class ParticleEffect : public Asset {
  DESCRIBED(ParticleEffect, Asset)

 public:
  FIELD(settings, ParticleSettings);
  FIELD(material, Ref<Material>);
};

// What a particle starts with; the settings decide what is absent.
struct Particle {
  std::optional<Vector3> position;  // in the world
  std::optional<Vector3> velocity;
  std::optional<float> size;
  std::optional<Vector3> rotation;  // degrees
  std::optional<Vector3> angularVelocity;
  std::optional<float> lifetime;
  std::optional<Color> color;
};

class ParticleSystem : public Renderer {
  DESCRIBED(ParticleSystem, Renderer)

 public:
  static inline PerWorld<Registry<ParticleSystem>> Active;

  FIELD(effect, Ref<ParticleEffect>);
  ParticleSettings& Settings();  // its own, taken from the effect

  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  void Stop(bool clear = false, bool withChildren = true);  // emission only, unless it clears
  void Emit(int count);                                     // in any state
  void Emit(const Particle& particle);

  bool IsPlaying() const { return m_State == State::Playing; }  // until the last particle is gone
  bool IsPaused() const { return m_State == State::Paused; }
  int ParticleCount() const { return int(m_Particles.size()); }

  Bounds WorldBounds() const override;
  void Draw(DrawList& list) override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 protected:
  Ref<Material> DefaultMaterial() const override;

 private:
  enum class State { Stopped, Playing, Paused };
  struct Live {
    Vector3 position, velocity;  // in the world, or in the object's space
    Vector3 rotation, spin;
    Color color;
    float size, age, lifetime;
  };
  void Advance(float seconds);
  void EmitFor(float seconds);
  template <class Call>
  void ForChildren(Call call);

  std::optional<ParticleSettings> m_Settings;
  Ref<ParticleEffect> m_SettingsFrom;
  std::vector<Live> m_Particles;
  State m_State = State::Stopped;
  bool m_IsEmitting = false;
  float m_Time = 0;  // in this round of emission
  float m_Due = 0;   // part of the next particle
  Vector3 m_Place;   // as it emitted last
};

}  // namespace engine
