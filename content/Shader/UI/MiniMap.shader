// A map that shows the poison outside the red circle, and the next safe zone as a white ring. Both circles are in
// canvas units, relative to the centre of the screen.
queue 3000
keywords UI_ALPHA_CLIP _GRAY
texture _MainTex white
color _Color 1 1 1 1
float _Stencil 0
float _StencilComp 0
float _StencilOp 0
float _StencilReadMask 255
float _StencilWriteMask 255
vector _WhiteCirclePos 0 0 0 0
vector _RedCirclePos 0 0 0 0
float _WhiteCircleRadius 10000
float _RedCircleRadius 10000

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off
stencil _Stencil _StencilComp _StencilOp _StencilReadMask _StencilWriteMask

@vertex
out vec4 vColor;
out vec2 vUv, vPlace;

void main() {
    gl_Position = ClipPosition();
    vColor = aColor * _Color * _Tint;
    vUv = aUv.xy;
    // Convert pixels to canvas units. The canvas is at least 1920 by 1080 units.
    vPlace = (aPosition.xy - _TargetSize.xy * .5) / min(_TargetSize.x / 1920., _TargetSize.y / 1080.);
}

@fragment
in vec4 vColor;
in vec2 vUv, vPlace;

float Ring(float beyond) { return 1. - smoothstep(1., 2.5, abs(beyond)); }

void main() {
    oColor = texture(_MainTex, vUv) * vColor;
    float red = distance(vPlace, _RedCirclePos.xy) - _RedCircleRadius;
    float white = distance(vPlace, _WhiteCirclePos.xy) - _WhiteCircleRadius;
    oColor.rgb = mix(oColor.rgb, vec3(.5, .2, .8), step(0., red) * .55);
    oColor.rgb = mix(oColor.rgb, vec3(.93, .29, .31), Ring(red));
    oColor.rgb = mix(oColor.rgb, vec3(1.), Ring(white));
}
