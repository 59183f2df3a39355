// A picture that is cut off at the U coordinate `fillAmount`. Unlike a filled image, it can have a nine-slice border.
queue 3000
keywords UI_ALPHA_CLIP _GRAY
texture _MainTex white
color _Color 1 1 1 1
float _Stencil 0
float _StencilComp 0
float _StencilOp 0
float _StencilReadMask 255
float _StencilWriteMask 255
float fillAmount 1

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off
stencil _Stencil _StencilComp _StencilOp _StencilReadMask _StencilWriteMask

@vertex
#include Canvas

@fragment
#include Canvas

void main() {
    vec4 color = vColor * Picture();
    oColor = Finish(vec4(color.rgb, vUv.x <= fillAmount ? color.a : 0.));
}
