#pragma once

#include <map>

#include "engine/graphics/Gpu.h"
#include "engine/graphics/Material.h"

namespace engine {

enum class Pass : uint8_t { Base, Outline, Silhouette, Depth };

// A shader as the driver runs it, for one kind of vertices and one set of keywords.
class Program {
 public:
  struct Kind {
    Pass pass = Pass::Base;
    bool hasBones = false;
    bool isQuads = false;
    bool hasLights = false;  // beside the sun
    float brightness = 1;    // of the sun, or of quads' corners
  };
  static Program* For(const Material& material, Kind kind);  // null without a shader

  Program(const Shader& shader, Kind kind, uint32_t keywords);  // the driver's thread compiles it
  ~Program();
  bool IsCompiled() const;
  bool IsUsable();  // false when it can't be compiled; waits until that is known

  // Makes it the present one and hands over the material's values; `main` may replace its main texture.
  void Use(const Material& material, Texture* main) const;

  static constexpr uint32_t kViewBlock = 0, kBonesBlock = 1;
  static constexpr int kMostBones = 64;

 private:
  enum class Source { Number, Vector, Tiling, Picture };
  struct Uniform {
    int location;
    PropertyId property;
    Source source;
    int unit;  // of a picture
  };
  struct Making;
  void FindUniforms(uint32_t program);

  std::unique_ptr<Making> m_Making;  // until it is first used
  GpuHandle m_Program;
  std::vector<Uniform> m_Uniforms;
};

}  // namespace engine
