queue 3000
keywords UI_ALPHA_CLIP _GRAY _SOFTCLIP _ATLASMODE_ALPHA
tag OverDrawTag Transparent
texture _MainTex white
color _Color 1 1 1 1
vector _SoftClipSize 0 0 0 0  // Left, bottom, right, top, in pixels of an image 1080 pixels high.
float _SrcBlend 5
float _DstBlend 10
float _ZTest 4
float _ColorMask 15
float _Stencil 0
float _StencilComp 0
float _StencilOp 0
float _StencilReadMask 255
float _StencilWriteMask 255
texture _AlphaTex white

@pass Forward
blend _SrcBlend _DstBlend
depth _ZTest off
cull off
colormask _ColorMask
stencil _Stencil _StencilComp _StencilOp _StencilReadMask _StencilWriteMask

@vertex
#include Canvas

@fragment
#include Canvas

void main() {
    vec4 texel = Picture();
#ifdef _ATLASMODE_ALPHA
    texel.a *= texture(_AlphaTex, vUv.xy).r;
#endif
    oColor = Finish(vColor * texel);
}
