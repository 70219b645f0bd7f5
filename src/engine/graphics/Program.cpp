/*
 * Builds one GPU program for each mix of shader, keywords and kind of drawing, and sets its
 * uniforms from a material. For finds or creates the program, whose constructor puts the text
 * together and queues the compiling on the driver's thread. The result comes back through
 * m_Making: IsCompiled looks without waiting, while IsUsable waits if it must and takes the
 * program over. Use relies on that, so IsUsable has to come before it.
 */
#include "engine/graphics/Program.h"

#include <GLES3/gl3.h>

#include <atomic>

#include "engine/base/Log.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Window.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

PerWorld<std::unordered_map<uint64_t, std::unique_ptr<Program>>> s_Programs;
PerWorld<Ref<Texture>> s_White;

// Parts of a program that would change nothing now, beside the keywords.
constexpr uint32_t kUntextured = 1 << 23, kMatte = 1 << 22, kDim = 1 << 21;

uint32_t IdleParts(const Material& material, const Program::Kind& kind) {
  // Other passes get none of these parts, so a material's gloss or colour doesn't multiply their
  // programs.
  if (kind.pass != Pass::Base) return 0;
  constexpr PropertyId kGloss = "_Gloss", kEmission = "_Emission";
  constexpr float kBright = 2;  // up to here colours are only cut off at 1
  auto most = [](Color color) { return std::max({color.r, color.g, color.b}); };
  uint32_t parts = 0;
  if (!kind.isQuads && !material.GetTexture(kMainTexture)) parts |= kUntextured;
  if (!(material.GetFloat(kGloss) > 0)) parts |= kMatte;
  const bool glows = kind.hasLights || most(material.GetColor(kEmission)) > 0;
  // A main colour of 1 at a brightness of 1.5 gives 1.5 and counts as dim; 1.5 at 1.5 gives 2.25
  // and doesn't. Lights or emission rule it out whatever the main colour is.
  if (!glows && most(material.MainColor()) * kind.brightness <= kBright) parts |= kDim;
  return parts;
}

Texture& White() {
  if (!*s_White) *s_White = Texture::Create(Picture(1, 1, Color32(255, 255, 255)), false);
  return **s_White;
}

std::string SourceText(const Text& name) {
  Ref<TextAsset> asset = Resources::Load<TextAsset>("Shaders/Source/" + name);
  return asset ? asset->text.Str() : "";
}

// On the driver's thread. Zero, and the driver's reasons, when it refuses.
uint32_t Build(const std::string& vertexText, const std::string& fragmentText, std::string& faults) {
  uint32_t program = glCreateProgram();
  char log[2000] = "";
  int isFine = 0;
  // The second shader is compiled even if the first fails, so that the log names the faults of
  // both. Linking then fails as well, which is why its status alone decides below.
  for (auto [kind, text] : {std::pair(GL_VERTEX_SHADER, &vertexText), std::pair(GL_FRAGMENT_SHADER, &fragmentText)}) {
    uint32_t name = glCreateShader(kind);
    const char* start = text->c_str();
    glShaderSource(name, 1, &start, nullptr);
    glCompileShader(name);
    glGetShaderiv(name, GL_COMPILE_STATUS, &isFine);
    if (!isFine) {
      glGetShaderInfoLog(name, sizeof(log), nullptr, log);
      faults += log;
    }
    glAttachShader(program, name);
    // Only marks it: an attached shader lives on until its program is deleted.
    glDeleteShader(name);
  }
  glLinkProgram(program);
  glGetProgramiv(program, GL_LINK_STATUS, &isFine);
  if (isFine) return program;
  glGetProgramInfoLog(program, sizeof(log), nullptr, log);
  faults += log;
  glDeleteProgram(program);
  return 0;
}

}  // namespace

struct Program::Making {
  Text name;  // for the log
  std::string vertexText, fragmentText, faults;
  uint32_t program = 0;
  // Set last by the driver's thread; whoever sees it true may read the other fields and the
  // uniforms.
  std::atomic<bool> isDone = false;
};

Program* Program::For(const Material& material, Kind kind) {
  if (!material.shader) return nullptr;
  uint32_t keywords = material.KeywordBits() | IdleParts(material, kind);
  // The shader's id fills the upper 32 bits. Below it are the keywords from bit 8, lights at 4,
  // the pass at 2 and 3, bones at 1 and quads at 0. Only 24 bits of keywords survive the shift,
  // and the idle parts take the top three of them, so a shader's own must stay below bit 21.
  uint64_t key = uint64_t(material.shader->Id()) << 32 | keywords << 8 | uint32_t(kind.hasLights) << 4 |
                 uint32_t(kind.pass) << 2 | uint32_t(kind.hasBones) << 1 | uint32_t(kind.isQuads);
  auto& program = (*s_Programs)[key];
  if (!program) program = std::make_unique<Program>(*material.shader, kind, keywords);
  return program.get();
}

Program::Program(const Shader& shader, Kind kind, uint32_t keywords) {
  // GLSL wants the version before anything else, so all defines are appended after it.
  std::string head = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
  if (Window::DrawsInSoftware()) head += "#define SOFTWARE 1\nprecision highp sampler2D;\n";
  auto define = [&](const std::string& name) { head += "#define " + name + " 1\n"; };
  for (const Text& name : shader.defines) define(name.Str());
  for (int i = 0; i < shader.keywords.Count(); ++i)
    if (keywords >> i & 1) define(shader.keywords[i].Str());
  constexpr const char* kPasses[] = {"PASS_BASE", "PASS_OUTLINE", "PASS_SILHOUETTE", "PASS_DEPTH"};
  define(kPasses[int(kind.pass)]);
  if (keywords & kUntextured) define("UNTEXTURED");
  if (keywords & kMatte) define("MATTE");
  if (keywords & kDim) define("DIM");
  if (shader.bothSides) define("BOTH_SIDES");
  if (kind.hasBones) define("BONES");
  if (kind.isQuads) define("QUADS");
  if (kind.hasLights) define("LIGHTS");

  // The line directive makes the driver count faults from the start of the shader's own source,
  // not from the head and the common part.
  const std::string body = SourceText("Common") + "\n#line 1\n" + SourceText(shader.source);
  m_Making = std::make_unique<Making>();
  m_Making->name = shader.Name() + " (" + shader.source + ")";
  m_Making->vertexText = head + "#define VERTEX 1\n" + body;
  m_Making->fragmentText = head + body;
  // The queued call holds bare pointers to this program and its Making, so neither may go before
  // isDone; the destructor waits for that.
  GpuThread::Add([this, making = m_Making.get()] {
    making->program = Build(making->vertexText, making->fragmentText, making->faults);
    if (making->program) FindUniforms(making->program);
    making->isDone = true;
  });
}

Program::~Program() {
  if (!IsCompiled()) GpuThread::Do([] {});
}

bool Program::IsCompiled() const { return !m_Making || m_Making->isDone; }

bool Program::IsUsable() {
  if (!m_Making) return m_Program;
  if (!IsCompiled()) GpuThread::Do([] {});
  if (m_Making->program)
    m_Program = {GpuKind::Program, m_Making->program};
  else
    Log::Error("Shader " + m_Making->name + ": " + m_Making->faults);
  // Runs once for each program, so a fault is logged a single time and later calls just return
  // whether there is a program.
  m_Making = nullptr;
  return m_Program;
}

void Program::FindUniforms(uint32_t program) {
  for (auto [block, place] : {std::pair("View", kViewBlock), std::pair("Bones", kBonesBlock)})
    if (uint32_t index = glGetUniformBlockIndex(program, block); index != GL_INVALID_INDEX)
      glUniformBlockBinding(program, index, place);

  // glUniform1i below acts on the program in use. Each sampler gets a unit of its own here, once,
  // and Use only has to bind textures to it.
  glUseProgram(program);
  int count = 0, units = 0;
  glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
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
      // Cuts the three characters of the ending: "_Detail_ST" asks for the tiling of "_Detail".
      m_Uniforms.push_back({location, name.substr(0, name.size() - 3), Source::Tiling, 0});
    } else {
      // Whatever is no single float is sent with glUniform4f, so outside of blocks a shader may
      // declare only float, vec4 and sampler2D.
      m_Uniforms.push_back({location, name, type == GL_FLOAT ? Source::Number : Source::Vector, 0});
    }
  }
}

void Program::Use(const Material& material, Texture* main) const {
  struct Value {
    Source source;
    int place;  // a location, or of a picture its unit
    uint32_t texture;
    Vector4 vector;
  };
  // The material is read now, on the caller's thread, so the queued call sees these values even if
  // the material changes before it runs.
  std::span<Value> values = GpuThread::Room<Value>(m_Uniforms.size());
  for (size_t i = 0; i < values.size(); ++i) {
    const Uniform& uniform = m_Uniforms[i];
    Value& value = *new (&values[i]) Value{uniform.source, uniform.location, 0, {}};
    if (uniform.source == Source::Picture) {
      Ref<Texture> texture = material.GetTexture(uniform.property);
      Texture* shown = main && uniform.property == kMainTexture ? main : texture.Get();
      uint32_t name = shown ? shown->GpuName() : 0;
      value.place = uniform.unit;
      // A missing texture, or one without a name yet, becomes white, which leaves a colour
      // unchanged when multiplied; texture 0 would give black.
      value.texture = name ? name : White().GpuName();
    } else {
      value.vector =
          uniform.source == Source::Tiling ? material.Tiling(uniform.property) : material.GetVector(uniform.property);
    }
  }
  GpuThread::Add([program = uint32_t(m_Program), values] {
    glUseProgram(program);
    for (const Value& value : values) {
      const Vector4& v = value.vector;
      if (value.source == Source::Picture) {
        glActiveTexture(GL_TEXTURE0 + uint32_t(value.place));
        glBindTexture(GL_TEXTURE_2D, value.texture);
      } else if (value.source == Source::Number) {
        glUniform1f(value.place, v.x);
      } else {
        glUniform4f(value.place, v.x, v.y, v.z, v.w);
      }
    }
  });
}

}  // namespace engine
