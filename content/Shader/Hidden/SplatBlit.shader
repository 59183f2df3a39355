// The passes that modify the ink texture. C++ code selects them by index: 0 adds splats, 2 spreads the ink into empty
// texels, and 4 removes ink.
texture _MainTex white
texture _WorldPosTex clear
texture _LastSplatTex clear
vector _SplatTexSize 1 1 0 0
float _TotalSplats 0

@common
#ifdef FRAGMENT
uniform mat4 _SplatMatrix[10];
uniform vec4 _SplatScaleBias[10], _SplatChannelMask[10];

// Returns a texel's ink after all splats. If `paints` is 0, the splats remove ink instead of adding it.
vec4 Splatted(vec2 uv, float paints) {
    vec4 place = texture(_WorldPosTex, uv), ink = texture(_LastSplatTex, uv);
    for (int i = 0; i < int(_TotalSplats) && place.a > .5; ++i) {
        vec3 inside = (_SplatMatrix[i] * vec4(place.xyz, 1.)).xyz;
        if (any(greaterThan(abs(inside), vec3(.5)))) continue;
        float cover = textureLod(_MainTex, (inside.xz + .5) * _SplatScaleBias[i].xy + _SplatScaleBias[i].zw, 0.).a;
        ink = mix(ink, _SplatChannelMask[i] * paints, cover);
    }
    return ink;
}
#endif

@pass Paint
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = Splatted(vUv, 1.); }

@pass Empty
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = vec4(0.); }

@pass Bleed
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

// Fills an empty texel with the colour of a neighbour.
void main() {
    oColor = texture(_MainTex, vUv);
    for (int i = 0; i < 9 && oColor.a < .5; ++i) {
        oColor = textureLod(_MainTex, vUv + vec2(i % 3 - 1, i / 3 - 1) / _SplatTexSize.xy, 0.);
    }
}

@pass Copy
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = texture(_MainTex, vUv); }

@pass Wipe
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = Splatted(vUv, 0.); }
