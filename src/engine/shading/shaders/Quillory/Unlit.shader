keywords _ALPHATEST_ON
tag OverDrawTag Opaque
texture _MainTex white
vector _MainTex_ST 1 1 0 0
color _Color 1 1 1 1
float _Cutoff 0.5
float _SrcBlend 1
float _DstBlend 0
float _ZTest 4
float _ZWrite 1
float _Cull 2

@pass Forward
blend _SrcBlend _DstBlend
depth _ZTest _ZWrite
cull _Cull

@vertex
#include Flat

@fragment
#include Flat

void main() {
    oColor = FlatColor();
#ifdef _ALPHATEST_ON
    if (oColor.a < _Cutoff) discard;
#endif
}
