// For sprites, lines, trails and shapes. Transparent, and visible from both sides.
queue 3000
tag OverDrawTag Transparent
texture _MainTex white
vector _MainTex_ST 1 1 0 0
color _Color 1 1 1 1
float _ZTest 4

@pass Forward
blend src-alpha 1-src-alpha
depth _ZTest off
cull off

@vertex
#include Flat

@fragment
#include Flat

void main() { oColor = FlatColor(); }
