// A character whose silhouette shows through obstacles.
queue 2400
keywords _RIM
texture _MainTex white
texture _BaseMap white
color _Color 1 1 1 1
color _BaseColor 1 1 1 1
color _TeamColor 1 1 1 1
color _ChangeColor 1 1 1 1
vector _XRayColor 1 1 1 1
float _FadeAlpha 1

@pass XRay
blend src-alpha 1-src-alpha
depth greater off

@vertex
out float vFacing;

void main() {
    vec3 place = WorldPosition(), toEye = normalize(_CameraPosition.xyz - place);
    vFacing = dot(NormalToWorld(aNormal, ToWorld()), toEye);
    // Move the surface towards the camera by a body's depth, so that the character's own body doesn't count as an
    // obstacle.
    gl_Position = _ViewProjection * vec4(place + toEye * .8, 1.);
}

@fragment
in float vFacing;

void main() {
    float rim = 1. - clamp(vFacing, 0., 1.);
    oColor = vec4(mix(_XRayColor.rgb, vec3(1.), rim * rim * .7), _XRayColor.a * _FadeAlpha);
}

@pass Forward
blend src-alpha 1-src-alpha

@vertex
#include Lighting
out vec4 vShadow;
out vec3 vShade, vSunny;
out vec2 vUv;

void main() {
    vec3 place = WorldPosition(), normal = NormalToWorld(aNormal, ToWorld());
    vec3 paint = aColor.rgb * _Color.rgb * _BaseColor.rgb * mix(vec3(1.), _TeamColor.rgb * _ChangeColor.rgb, aUv1.y);
    Light(Surface(place, normal, ToLinear(paint), aColor.a, aUv1.x, 1., 1., ToLinear(_XRayColor.rgb) * .5), vShade, vSunny);
    vShadow = vec4(ShadowPlace(place, normal), dot(normal, _SunDirection.xyz));
    vUv = aUv.xy;
    gl_Position = _ViewProjection * vec4(place, 1.);
}

@fragment
#include Lighting
in vec4 vShadow;
in vec3 vShade, vSunny;
in vec2 vUv;

void main() {
    vec3 texel = texture(_MainTex, vUv).rgb * texture(_BaseMap, vUv).rgb;
    oColor = vec4(mix(vShade, vSunny, Sunlight(vShadow.xyz, vShadow.w)) * texel, _FadeAlpha);
}

@pass Shadow

@vertex
void main() { gl_Position = ClipPosition(); }

@fragment
void main() {}
