// Draws a single-colour outline around the whole shape. Used by outline features, as an additional material, and in
// command lists.
queue 2100
color _Color 1 1 1 1
float _OutlineWidth 3.5
float _ZTest 4

@pass Outline
blend src-alpha 1-src-alpha
depth _ZTest on
cull front

@vertex
#include Hull

void main() { gl_Position = HullPosition(_OutlineWidth, .3); }

@fragment
void main() { oColor = _Color * _Tint; }
