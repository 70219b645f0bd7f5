// Flat pictures: sprites, particles, lines, marks on the ground, interface and text.
uniform vec4 _Color;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 3) in vec2 uv;
layout(location = 7) in vec2 extra;
layout(location = 4) in vec4 color;
uniform vec4 _MainTex_ST;
out vec3 v_Place;
out vec2 v_Uv;
out vec2 v_Extra;
out vec4 v_Color;

void main() {
  gl_Position = toClip * vec4(position, 1);
  v_Place = position;
  v_Uv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
  v_Extra = extra;
  v_Color = color * _Color;
}

#else
in vec3 v_Place;
in vec2 v_Uv;
in vec2 v_Extra;
in vec4 v_Color;
out vec4 result;
uniform sampler2D _MainTex;

#ifdef GLYPHS
uniform vec4 _OutlineColor;
uniform float _OutlineWidth;      // in parts of the distance that the atlas holds
uniform vec4 _UnderlayColor;
uniform float _UnderlayOffsetX;   // in the same parts, to the right
uniform float _UnderlayOffsetY;   // upwards
uniform float _UnderlaySoftness;

// The atlas holds distances: 0.5 on the edge, more inside. extra.x makes letters thicker.
float Inside(vec2 at) { return texture(_MainTex, at).r - 0.5 + v_Extra.x; }

vec4 Over(vec4 top, vec4 under) {
  float a = top.a + under.a * (1.0 - top.a);
  return vec4((top.rgb * top.a + under.rgb * under.a * (1.0 - top.a)) / max(a, 1e-4), a);
}

vec4 Glyph() {
  float inside = Inside(v_Uv);
  float soft = max(fwidth(inside), 1e-4);
  vec4 color = vec4(v_Color.rgb, v_Color.a * clamp(inside / soft + 0.5, 0.0, 1.0));
  if (_OutlineWidth > 0.0)
    color = Over(color, vec4(_OutlineColor.rgb, _OutlineColor.a * v_Color.a * clamp((inside + _OutlineWidth) / soft + 0.5, 0.0, 1.0)));
  if (_UnderlayColor.a > 0.0) {
    // One texel of the atlas is an eighth of the distance that it holds.
    vec2 step = vec2(_UnderlayOffsetX, _UnderlayOffsetY) * 8.0 / vec2(textureSize(_MainTex, 0));
    float under = Inside(v_Uv - step) + _OutlineWidth;
    float blur = soft + _UnderlaySoftness;
    color = Over(color, vec4(_UnderlayColor.rgb, _UnderlayColor.a * v_Color.a * clamp(under / blur + 0.5, 0.0, 1.0)));
  }
  return color;
}
#endif

void main() {
#ifdef GLYPHS
  vec4 color = Glyph();
#else
  vec4 color = texture(_MainTex, v_Uv) * v_Color;
#endif
#ifdef GREYSCALE
  color.rgb = vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11)));
#endif
#ifdef CUTOUT
  if (color.a < 0.02) discard;
#endif
  result = vec4(ToScreen(color.rgb), clamp(color.a, 0.0, 1.0));
}
#endif
