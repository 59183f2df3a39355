// For scenery and actors. Vertex colours: RGB is the colour of the surface, and alpha is the ambient light that reaches
// it, which is less in corners. Second UV set: x is the glow, and y is how strongly `_TeamColor` applies.
keywords _RIM _OUTLINE _ALPHATEST_ON
tag OverDrawTag Opaque
texture _MainTex white
vector _MainTex_ST 1 1 0 0
color _Color 1 1 1 1
color _TeamColor 1 1 1 1
color _BaseColor 1 1 1 1
color _FresnalColor 0 0 0 1  // Lights up the edges of an actor. Needs _RIM.
float _FresnalIntensity 0
float _FadeAlpha 1
float _Glow 0
float _Shine 1
float _Haze 1
float _Cutoff 0.5
float _OutlineWidth 2.5
float _SrcBlend 1
float _DstBlend 0
float _ZWrite 1
float _Cull 2

@common
#if DETAIL >= 300 || defined(TEXTURED)
#define PER_PIXEL
#endif
#define EDGE (_FresnalColor.rgb * _FresnalIntensity)
#define ALPHA (_Color.a * _BaseColor.a * _Tint.a * _FadeAlpha)
#ifdef VERTEX
vec3 Paint() { return aColor.rgb * _Color.rgb * _BaseColor.rgb * _Tint.rgb * mix(vec3(1.), _TeamColor.rgb, aUv1.y); }
#endif

@pass Forward
blend _SrcBlend _DstBlend
depth less-equal _ZWrite
cull _Cull

@vertex
#include Lighting
out vec4 vShadow;
#ifdef PER_PIXEL
out vec4 vPlace, vNormal;
out vec3 vPaint;
#ifdef TEXTURED
out vec2 vUv;
#endif
#else
out vec3 vShade, vSunny;
#endif

void main() {
    mat3x4 toWorld = ToWorld();
    vec3 place = vec4(aPosition, 1.) * toWorld, normal = NormalToWorld(aNormal, toWorld);
    float glow = min(aUv1.x + _Glow, 1.);
    gl_Position = _ViewProjection * vec4(place, 1.);
    float facing = dot(normal, _SunDirection.xyz);
    bool isBackInSun = _Cull == 0. && facing < 0.;
    vShadow = vec4(ShadowPlace(place, isBackInSun ? -normal : normal), facing);
#ifdef PER_PIXEL
    vPlace = vec4(place, aColor.a);
    vNormal = vec4(normal, glow);
    vPaint = Paint();
#ifdef TEXTURED
    vUv = aUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
#endif
#else
    Light(Surface(place, normal, ToLinear(Paint()), aColor.a, glow, _Shine, _Haze, EDGE), vShade, vSunny);
#endif
}

@fragment
#include Lighting
in vec4 vShadow;
#ifdef PER_PIXEL
in vec4 vPlace, vNormal;
in vec3 vPaint;
#ifdef TEXTURED
in vec2 vUv;
#endif
#else
in vec3 vShade, vSunny;
#endif

void main() {
    float alpha = ALPHA, side = gl_FrontFacing ? 1. : -1.;
#ifdef PER_PIXEL
    vec3 paint = vPaint, shade, sunny;
#ifdef TEXTURED
    vec4 texel = texture(_MainTex, vUv);
    paint *= texel.rgb;
    alpha *= texel.a;
#endif
    Light(Surface(vPlace.xyz, normalize(vNormal.xyz) * side, ToLinear(paint), vPlace.w, vNormal.w, _Shine, _Haze, EDGE), shade, sunny);
#else
    vec3 shade = vShade, sunny = vSunny;
#endif
#ifdef _ALPHATEST_ON
    if (alpha < _Cutoff * _FadeAlpha) discard;
#endif
    oColor = vec4(mix(shade, sunny, Sunlight(vShadow.xyz, vShadow.w * side)), alpha);
}

@pass Outline
when _OUTLINE
depth less-equal _ZWrite
cull front

@vertex
#include Hull
out vec3 vInk;

void main() {
    vec3 paint = Paint();
    vInk = sqrt(paint * paint * .07 + vec3(.008, .006, .025));
    // A fading object has no outline, because it would show through.
    gl_Position = ALPHA < 1. ? vec4(0., 0., 2., 1.) : HullPosition(_OutlineWidth, .085);
}

@fragment
in vec3 vInk;

void main() { oColor = vec4(vInk, 1.); }

@pass Shadow
cull _Cull

@vertex
#ifdef _ALPHATEST_ON
out vec2 vUv;
#endif

void main() {
    // An object that has almost faded out casts no shadow.
    gl_Position = _FadeAlpha < .5 ? vec4(0., 0., 2., 1.) : ClipPosition();
#ifdef _ALPHATEST_ON
    vUv = aUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
#endif
}

@fragment
#ifdef _ALPHATEST_ON
in vec2 vUv;
#endif

void main() {
#ifdef _ALPHATEST_ON
    if (texture(_MainTex, vUv).a * _Color.a < _Cutoff) discard;
#endif
}
