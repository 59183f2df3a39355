// A character assembled from parts. The y of the second UV set is how strongly the player's colour tints a vertex.
color _ChangeColor 1 1 1 1
tag OverDrawTag Opaque
texture _BaseMap white
color _BaseColor 1 1 1 1

@pass Forward

@vertex
#include Lighting
out vec4 vShadow, vPaint, vUv;
out vec3 vPlace, vNormal;

void main() {
    mat3x4 toWorld = ToWorld();
    vPlace = vec4(aPosition, 1.) * toWorld;
    vNormal = NormalToWorld(aNormal, toWorld);
    vShadow = vec4(ShadowPlace(vPlace, vNormal), dot(vNormal, _SunDirection.xyz));
    vPaint = aColor * _BaseColor;
    vUv = vec4(aUv.xy, aUv1.xy);
    gl_Position = _ViewProjection * vec4(vPlace, 1.);
}

@fragment
#include Lighting
in vec4 vShadow, vPaint, vUv;
in vec3 vPlace, vNormal;

void main() {
    vec3 paint = vPaint.rgb * texture(_BaseMap, vUv.xy).rgb, shade, sunny;
    paint *= mix(vec3(1.), _ChangeColor.rgb, vUv.w);
    Light(Surface(vPlace, normalize(vNormal), ToLinear(paint), vPaint.a, 0., 1., 1., vec3(0.)), shade, sunny);
    oColor = vec4(mix(shade, sunny, Sunlight(vShadow.xyz, vShadow.w)), 1.);
}

@pass Shadow

@vertex
void main() { gl_Position = ClipPosition(); }

@fragment
void main() {}
