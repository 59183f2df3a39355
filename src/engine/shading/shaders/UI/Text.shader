// Draws text and images. If the second UV set of a vertex is 0, the vertex belongs to an image. For a glyph, the first
// UV set is a position in the distance field texture, in texels, and the second is the range of distances to fill.
queue 3000
keywords UI_ALPHA_CLIP _GRAY _SOFTCLIP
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
texture _GlyphAtlas clear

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
    float field = textureLod(_GlyphAtlas, vUv.xy / vec2(textureSize(_GlyphAtlas, 0)), 0.).r;
    // The field changes by 1/16 per texel. Don't use the slope of `field`, which is flat in the middle of a thin
    // stroke.
    float pixel = clamp(length(vec4(dFdx(vUv.xy), dFdy(vUv.xy))) * .7071 / 16., 1e-4, .25);
    float cover = clamp((field - vUv.z) / pixel + .5, 0., 1.) - clamp((field - vUv.w) / pixel - .5, 0., 1.);
    vec4 picture = Picture();
    oColor = Finish(vColor * (vUv.z == 0. ? picture : vec4(1., 1., 1., cover)));
}
