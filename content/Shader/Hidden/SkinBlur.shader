// Blurs the light on skin, first horizontally, then vertically. Red light spreads farther than the other colours.
texture _MainTex black

@common
#ifdef FRAGMENT
vec4 Diffused(vec2 uv, vec2 way) {
    vec4 sum = vec4(0.), all = vec4(0.);
    for (float i = -4.; i <= 4.; ++i) {
        vec4 weight = exp(-i * i / vec4(12., 3., 1.5, 12.));
        sum += weight * texture(_MainTex, uv + way * i / vec2(textureSize(_MainTex, 0)));
        all += weight;
    }
    return sum / all;
}
#endif

@pass Across
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = Diffused(vUv, vec2(1., 0.)); }

@pass Upwards
depth always off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = Diffused(vUv, vec2(0., 1.)); }
