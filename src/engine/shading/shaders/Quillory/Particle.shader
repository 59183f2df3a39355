// Draws particles; without a texture, as round dots. Also draws the shadow under a monster, on a dark quad.
queue 3000
tag OverDrawTag Transparent
texture _MainTex white
vector _MainTex_ST 1 1 0 0
color _Color 1 1 1 1
float _Cover 0.85    // 1 covers the background. 0 only adds light, which turns white on bright ground.
float _Softness 0.7  // Fraction of the dot's radius over which it fades out.
float _ZTest 4

@pass Forward
blend one 1-src-alpha
depth _ZTest off
cull off

@vertex
#include Flat

@fragment
#include Flat

void main() {
    vec4 color = FlatColor();
#ifndef TEXTURED
    color.a *= smoothstep(0., max(_Softness, .02), 1. - length(vUv * 2. - 1.));
#endif
    oColor = vec4(color.rgb * color.a, color.a * _Cover);
}
