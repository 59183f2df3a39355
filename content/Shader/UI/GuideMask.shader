// A picture with a hole. The position and size of the hole are in canvas units.
queue 3000
keywords UI_ALPHA_CLIP _GRAY
texture _MainTex white
color _Color 1 1 1 1
float _Stencil 0
float _StencilComp 0
float _StencilOp 0
float _StencilReadMask 255
float _StencilWriteMask 255
vector _ToCanvasX 1 0 0 0  // The first two rows of the matrix from the world to the canvas.
vector _ToCanvasY 0 1 0 0
vector _Center 0 0 0 0
float _Width 0  // Half of the hole's width and height.
float _Height 0
float _IsRect 1

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off
stencil _Stencil _StencilComp _StencilOp _StencilReadMask _StencilWriteMask

@vertex
out vec4 vColor;
out vec2 vPlace;

void main() {
    gl_Position = ClipPosition();
    vColor = aColor * _Color * _Tint;
    vec4 world = vec4(WorldPosition(), 1.);
    vPlace = vec2(dot(_ToCanvasX, world), dot(_ToCanvasY, world));
}

@fragment
in vec4 vColor;
in vec2 vPlace;

void main() {
    vec2 size = max(vec2(_Width, _Height), .001), away = abs(vPlace - _Center.xy);
    float outside = _IsRect > .5 ? max(away.x - size.x, away.y - size.y) : (length(away / size) - 1.) * min(size.x, size.y);
    oColor = vec4(vColor.rgb, vColor.a * smoothstep(0., 6., outside));
}
