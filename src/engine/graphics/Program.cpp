#include "engine/graphics/Program.h"

#include <GLES3/gl3.h>

#include "engine/base/Log.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

PerWorld<std::unordered_map<uint64_t, std::unique_ptr<Program>>> s_Programs;
PerWorld<Ref<Texture>> s_White;

constexpr uint32_t kUntextured = 1 << 23;  // beside the keywords: looking up white is dear in software

Texture& White() {
  if (!*s_White) *s_White = Texture::Create(Picture(1, 1, Color32(255, 255, 255)), false);
  return **s_White;
}

std::string SourceText(const Text& name) {
  Ref<TextAsset> asset = Resources::Load<TextAsset>("Shaders/Source/" + name);
  return asset ? asset->text.Str() : "";
}

uint32_t Compile(uint32_t kind, const std::string& head, const Shader& shader) {
  uint32_t name = glCreateShader(kind);
  std::string text = head + SourceText("Common") + "\n#line 1\n" + SourceText(shader.source);
  const char* start = text.c_str();
  glShaderSource(name, 1, &start, nullptr);
  glCompileShader(name);
  int isFine = 0;
  glGetShaderiv(name, GL_COMPILE_STATUS, &isFine);
  if (!isFine) {
    char log[2000] = "";
    glGetShaderInfoLog(name, sizeof(log), nullptr, log);
    Log::Error("Shader " + shader.Name() + " (" + shader.source + "): " + log);
  }
  return name;
}

}  // namespace

Program* Program::For(const Material& material, Kind kind) {
  if (!material.shader) return nullptr;
  uint32_t keywords = material.KeywordBits();
  if (!kind.isQuads && kind.pass == Pass::Base && !material.GetTexture(kMainTexture)) keywords |= kUntextured;
  uint64_t key = uint64_t(material.shader->Id()) << 32 | keywords << 8 | uint32_t(kind.pass) << 2 |
                 uint32_t(kind.hasBones) << 1 | uint32_t(kind.isQuads);
  auto& program = (*s_Programs)[key];
  if (!program) program = std::make_unique<Program>(*material.shader, kind, keywords);
  return program->IsUsable() ? program.get() : nullptr;
}

Program::Program(const Shader& shader, Kind kind, uint32_t keywords) {
  std::string head = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
  auto define = [&](const std::string& name) { head += "#define " + name + " 1\n"; };
  for (const Text& name : shader.defines) define(name.Str());
  for (int i = 0; i < shader.keywords.Count(); ++i)
    if (keywords >> i & 1) define(shader.keywords[i].Str());
  constexpr const char* kPasses[] = {"PASS_BASE", "PASS_OUTLINE", "PASS_SILHOUETTE", "PASS_DEPTH"};
  define(kPasses[int(kind.pass)]);
  if (keywords & kUntextured) define("UNTEXTURED");
  if (kind.hasBones) define("BONES");
  if (kind.isQuads) define("QUADS");

  uint32_t program = glCreateProgram();
  for (uint32_t part : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
    uint32_t name = Compile(part, head + (part == GL_VERTEX_SHADER ? "#define VERTEX 1\n" : ""), shader);
    glAttachShader(program, name);
    glDeleteShader(name);
  }
  glLinkProgram(program);
  int isFine = 0, count = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &isFine);
  if (!isFine) {
    glDeleteProgram(program);
    Log::Error("Shader " + shader.Name() + " can't be linked.");
    return;
  }
  m_Program = {GpuKind::Program, program};
  for (auto [block, place] : {std::pair("View", kViewBlock), std::pair("Bones", kBonesBlock)})
    if (uint32_t index = glGetUniformBlockIndex(program, block); index != GL_INVALID_INDEX)
      glUniformBlockBinding(program, index, place);

  glUseProgram(program);
  glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
  int units = 0;
  for (int i = 0; i < count; ++i) {
    char text[100];
    int size = 0;
    uint32_t type = 0;
    glGetActiveUniform(program, uint32_t(i), sizeof(text), nullptr, &size, &type, text);
    int location = glGetUniformLocation(program, text);
    if (location < 0) continue;  // of a block
    std::string_view name = text;
    if (type == GL_SAMPLER_2D) {
      m_Uniforms.push_back({location, name, Source::Picture, units});
      glUniform1i(location, units++);
    } else if (name.ends_with("_ST")) {
      m_Uniforms.push_back({location, name.substr(0, name.size() - 3), Source::Tiling, 0});
    } else {
      m_Uniforms.push_back({location, name, type == GL_FLOAT ? Source::Number : Source::Vector, 0});
    }
  }
}

void Program::Use(const Material& material, Texture* main) const {
  glUseProgram(m_Program);
  auto set = [](int location, Vector4 value) { glUniform4f(location, value.x, value.y, value.z, value.w); };
  for (const Uniform& uniform : m_Uniforms) {
    switch (uniform.source) {
      case Source::Number:
        glUniform1f(uniform.location, material.GetFloat(uniform.property));
        break;
      case Source::Vector:
        set(uniform.location, material.GetVector(uniform.property));
        break;
      case Source::Tiling:
        set(uniform.location, material.Tiling(uniform.property));
        break;
      case Source::Picture: {
        Ref<Texture> texture = material.GetTexture(uniform.property);
        Texture* shown = main && uniform.property == kMainTexture ? main : texture.Get();
        glActiveTexture(GL_TEXTURE0 + uint32_t(uniform.unit));
        uint32_t name = shown ? shown->GpuName() : 0;
        glBindTexture(GL_TEXTURE_2D, name ? name : White().GpuName());
        break;
      }
    }
  }
}

}  // namespace engine
