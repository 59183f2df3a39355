// Dials in the scene. In the second UV set, x is an index into the arrays below. A dial shows the first _AngleValue
// degrees of its picture, clockwise from the top. The pictures are in an atlas that is twice as wide as high.
queue 3000
tag OverDrawTag Transparent
texture _MainTex white

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off

@vertex
uniform float _AngleValue[128];
uniform float _UVXMidValue[128];
uniform float _UVYMidValue[128];
out vec2 vUv;
out vec3 vDial;

void main() {
    int slot = clamp(int(aUv1.x + .5), 0, 127);
    gl_Position = ClipPosition();
    vUv = aUv.xy;
    vDial = vec3((vUv - vec2(_UVXMidValue[slot], _UVYMidValue[slot])) * vec2(2., 1.), _AngleValue[slot]);
}

@fragment
in vec2 vUv;
in vec3 vDial;

void main() {
    oColor = texture(_MainTex, vUv);
    oColor.a *= step(mod(degrees(atan(vDial.x, vDial.y)), 360.), vDial.z);
}
