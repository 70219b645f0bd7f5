// Everything that is made of meshes: scenery, heroes, their clothes. Pixels cost most: what can do without them, or keeps
// its value over a triangle, belongs to the vertices.
uniform vec4 _Color;

#if !defined(SOFTWARE) || defined(VERTEX)
#define HORIZON skyHorizon.rgb
#define HAZE haze.xy
#else  // such a driver looks up a uniform for each pixel again, which takes longer than all else
flat in vec3 v_Horizon;
flat in vec2 v_Haze;
#define HORIZON v_Horizon
#define HAZE v_Haze
#endif

vec3 InHaze(vec3 color, float away) {
  float share = clamp((away - HAZE.x) * HAZE.y, 0.0, 1.0);
  return mix(color, HORIZON, share * share * (3.0 - 2.0 * share) * 0.85);
}

#ifdef VERTEX
uniform vec4 _MainTex_ST;
#ifdef PASS_OUTLINE
uniform float _OutlineWidth;
uniform vec4 _OutlineColorVertex;
#endif
#ifdef PASS_SILHOUETTE
uniform vec4 _SilhouetteColor;
#endif
#ifdef DISSOLVE
uniform float _DissolveValue;
#endif
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 hull;
layout(location = 3) in vec2 uv;
layout(location = 4) in vec4 color;
#ifdef BONES
layout(location = 5) in vec4 bones;
layout(location = 6) in vec4 weights;
layout(std140) uniform Bones { vec4 rows[64 * 3]; };
#else
layout(location = 7) in vec4 row0;
layout(location = 8) in vec4 row1;
layout(location = 9) in vec4 row2;
#endif

out vec3 v_Way;  // to the eye
out vec3 v_Normal;
out vec2 v_Uv;
out vec4 v_Color;
out vec4 v_Dark;    // in the shade; alpha: how much light gets there
out vec4 v_Bright;  // in the sun; alpha: how far it faces that
flat out float v_Alpha;
#ifdef SOFTWARE
flat out vec3 v_Horizon;
flat out vec2 v_Haze;
#endif

void main() {
#ifdef BONES
  vec4 r0 = vec4(0), r1 = vec4(0), r2 = vec4(0);
  for (int i = 0; i < 4; ++i) {
    int at = int(bones[i]) * 3;
    r0 += rows[at] * weights[i];
    r1 += rows[at + 1] * weights[i];
    r2 += rows[at + 2] * weights[i];
  }
#else
  vec4 r0 = row0, r1 = row1, r2 = row2;
#endif
  vec4 p = vec4(position, 1);
  vec3 place = vec3(dot(r0, p), dot(r1, p), dot(r2, p));
  mat3 turn = transpose(mat3(r0.xyz, r1.xyz, r2.xyz));
#ifdef PASS_OUTLINE
  // As many pixels wide at any distance: 2 on a picture of 1080 lines. Between a swollen glove and its arm bones nearly
  // cancel each other out in one direction, so the longest counts.
  float away = dot(place - eye.xyz, viewForward.xyz);
  float longest = max(length(turn[0]), max(length(turn[1]), length(turn[2])));
  place += turn * hull.xyz / longest * _OutlineWidth * 2.0 * screen.y / 1080.0 * screen.z * max(away, 0.0);
#endif
  gl_Position = toClip * vec4(place, 1);
#ifdef PASS_OUTLINE
  gl_Position.z += 0.0002 * gl_Position.w;  // creases inside a shape stay clean
#endif
  v_Way = eye.xyz - place;
  v_Normal = turn * normal.xyz;
  v_Uv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
#if defined(PASS_OUTLINE)
  v_Color = vec4(InHaze(_OutlineColorVertex.rgb, length(v_Way)), 1);
#elif defined(PASS_SILHOUETTE)
  v_Color = _SilhouetteColor;
#else
  v_Color = color;
#endif
  float open = color.a;
#ifdef DISSOLVE
  if (_DissolveValue > 0.001) open = max(open, 0.8);  // its inside comes to light
#endif
  vec3 tint = _Color.rgb * color.rgb;
  v_Dark = vec4(tint * shade.rgb, open);
#ifdef UNLIT
  v_Bright = vec4(tint, 0);
#else
  v_Bright = vec4(tint * light.rgb, -dot(v_Normal, lightWay.xyz));
#endif
  v_Alpha = _Color.a;
#ifdef SOFTWARE
  v_Horizon = HORIZON;
  v_Haze = HAZE;
#endif
}

#else
in vec3 v_Way;
in vec3 v_Normal;
in vec2 v_Uv;
in vec4 v_Color;
in vec4 v_Dark;
in vec4 v_Bright;
flat in float v_Alpha;
out vec4 result;

uniform sampler2D _MainTex;
#ifdef EMISSION
uniform vec4 _Emission;
#endif
#ifdef GLOSS
uniform float _Gloss;
#endif
#ifdef DISSOLVE
uniform float _DissolveValue;
uniform float _DissolveGradientWidth;
uniform sampler2D _DissolveMap;
uniform sampler2D _DissolveGradientTexture;

// How far this place is from being gone; it is gone below 0.
float Left() { return texture(_DissolveMap, v_Uv).r * 0.98 + 0.01 - _DissolveValue; }
#endif
#ifdef INVISIBLE
uniform vec4 _RimColor;
uniform float _RimMinVert;
uniform float _RimMaxVert;
#endif

// Two bold tones with a soft border, and a little more light from above.
vec3 Lit(vec3 texel, vec3 n, vec3 look, float sun) {
  float open = v_Dark.a;
  float bright = smoothstep(-0.08, 0.22, sun) * 0.86 + smoothstep(0.0, 1.0, sun) * 0.14;
  vec3 lit = texel * mix(v_Dark.rgb * (0.94 + 0.12 * n.y), v_Bright.rgb, bright * mix(0.35, 1.0, open));
  lit *= mix(vec3(0.58, 0.54, 0.72), vec3(1), open);
#ifdef LIGHTS
  for (int i = 0; i < int(haze.w); ++i) {
    vec3 way = lightPlaces[i].xyz - eye.xyz + v_Way;
    float away = length(way);
    float near = clamp(1.0 - away / lightPlaces[i].w, 0.0, 1.0);
    lit += texel * _Color.rgb * v_Color.rgb * lightColors[i].rgb * near * near *
           smoothstep(-0.3, 0.5, dot(n, way / max(away, 1e-4)));
  }
#endif
  float rim = 1.0 - max(dot(n, look), 0.0);
  lit += (0.25 + 0.75 * HORIZON) * (smoothstep(0.55, 1.0, rim) * (0.12 + 0.1 * n.y) * open);
#if defined(GLOSS) && !defined(MATTE)
  float shine = dot(n, normalize(look - lightWay.xyz));
  lit += light.rgb * _Gloss * smoothstep(0.93, 0.985, shine) * open;
#endif
  return lit;
}

#ifdef TCP2_SKETCH
// Pencil strokes on paper, closer where it is dark; they stand still on the screen.
vec3 Sketched(vec3 color) {
  float dark = 1.0 - dot(color, vec3(0.3, 0.6, 0.1));
  vec2 at = gl_FragCoord.xy * 1080.0 / screen.y;
  float wave = sin(at.x * 0.05) * 1.2 + sin(at.y * 0.043) * 1.2;
  float first = abs(fract((at.x + at.y + wave) / 9.0) - 0.5) * 2.0;
  float second = abs(fract((at.x - at.y + wave) / 9.0) - 0.5) * 2.0;
  float ink = smoothstep(0.0, 0.25, dark * 1.1 - 0.1 - first) + 0.7 * smoothstep(0.0, 0.25, dark * 1.1 - 0.45 - second);
  vec3 paper = mix(vec3(0.97, 0.95, 0.9), color, 0.7);
  return mix(paper, vec3(0.13, 0.11, 0.18), min(ink, 1.0) * 0.85);
}
#endif

void main() {
#ifdef DISSOLVE
  float left = Left();
  if (left < 0.0) discard;
#endif
#if defined(PASS_DEPTH)
  result = vec4(0);
#elif defined(PASS_OUTLINE)
#ifdef DISSOLVE
  if (_DissolveValue > 0.001) discard;  // it would show through the holes
#endif
  result = v_Color;
#elif defined(PASS_SILHOUETTE)
  result = v_Color;
#else
  vec4 color = vec4(1, 1, 1, v_Alpha);
#ifndef UNTEXTURED
  color *= texture(_MainTex, v_Uv);
#endif
  float apart = dot(v_Way, v_Way), near = inversesqrt(apart), unit = inversesqrt(dot(v_Normal, v_Normal));
#ifdef BOTH_SIDES
  if (!gl_FrontFacing) unit = -unit;
#endif
  vec3 n = v_Normal * unit, look = v_Way * near;
#ifdef UNLIT
  color.rgb *= v_Bright.rgb;
#else
  color.rgb = Lit(color.rgb, n, look, v_Bright.a * unit);
#endif
#ifdef SNAPSHOT
  color.rgb = _Color.rgb * (0.75 + 0.5 * pow(1.0 - max(dot(n, look), 0.0), 2.0));
#endif
#if defined(MIRROR_CLONE) || defined(SHADOW_CLONE)  // in one colour, but with their faces and markings
  float tone = dot(v_Color.rgb, vec3(0.3, 0.6, 0.1)), edge = 1.0 - max(dot(n, look), 0.0);
#ifdef MIRROR_CLONE
  color.rgb = mix(_Color.rgb * (0.02 + 0.9 * tone) * vec3(1, 0.6, 1), vec3(1), 0.4 * pow(tone, 3.0) + 0.5 * smoothstep(0.6, 0.95, edge));
#else
  color.rgb = vec3(0.01, 0.005, 0.03) + _Color.rgb * max(0.12 * pow(tone, 4.0), smoothstep(0.45, 0.9, edge));
#endif
  color.a = mix(_Color.a, 1.0, max(0.5, edge));
#endif
#ifdef INVISIBLE
  float rim = smoothstep(_RimMinVert, _RimMaxVert, 1.0 - max(dot(n, look), 0.0));
  color = mix(color, vec4(_RimColor.rgb, max(_RimColor.a, color.a)), rim);
#endif
#ifdef TCP2_SKETCH
  color.rgb = Sketched(color.rgb);
#endif
#ifdef DISSOLVE
  if (!gl_FrontFacing) color.rgb = texture(_DissolveGradientTexture, vec2(0)).rgb * 0.55;
  if (_DissolveValue > 0.001 && left < _DissolveGradientWidth)
    color.rgb += texture(_DissolveGradientTexture, vec2(left / _DissolveGradientWidth, 0.5)).rgb;
#endif
#if defined(EMISSION) && !defined(DIM)
  float form = dot(color.rgb, vec3(0.3, 0.6, 0.1));
  color.rgb += _Emission.rgb;
#endif
#ifndef NO_HAZE
  color.rgb = InHaze(color.rgb, apart * near);
#endif
#ifndef DIM
  color.rgb = ToScreen(color.rgb);
#ifdef EMISSION
  color.rgb *= mix(1.0, min(0.72 + 0.5 * form, 1.0), smoothstep(1.0, 4.0, _Emission.r));  // it keeps its form
#endif
#endif
  result = color;
#endif
}
#endif
