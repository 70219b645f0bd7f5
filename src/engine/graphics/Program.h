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
  static Program* For(const Material& material, Kind kind);  // null when it can't be compiled

  Program(const Shader& shader, Kind kind, uint32_t keywords);
  bool IsUsable() const { return m_Program != 0; }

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
  void FindUniforms(uint32_t program);

  GpuHandle m_Program;
  std::vector<Uniform> m_Uniforms;
};

}  // namespace engine
