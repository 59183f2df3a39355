// A rim in one colour, as a second material of a renderer or in a command list.
queue 2100
color _Color 0.1 0.1 0.2 1
float _OutlineWidth 2
float _ZTest 4

@pass Outline
blend src-alpha 1-src-alpha
depth _ZTest on
cull front

@vertex
#include Hull

void main() { gl_Position = HullPosition(_OutlineWidth); }

@fragment
void main() { oColor = _Color * _Tint; }
