// Paints make-up and other layers onto the skin of a face. The alpha of each map is the layer's coverage. Only the
// tattoo map also contains colours.
texture _MainTex white
texture _Mask clear
texture _Layer_1_Map clear
texture _Layer_2_Map clear
texture _BlusherMap clear
texture _EyeShadowMap clear
texture _EyeLinerMap clear
texture _TattooMap clear
color _Color 1 1 1 1
color _ColorOffset 0 0 0 0
color _MaskLayerColor 0 0 0 1
color _Layer1Color 0 0 0 1
color _Layer2Color 0 0 0 1
color _BlusherColor 0 0 0 1
color _EyeShadowColor 0 0 0 1
color _EyeLinerColor 0 0 0 1
float _MaskLayerColorIntensity 0
float _Layer1ColorIntensity 0
float _Layer2ColorIntensity 0
float _BlusherColorIntensity 0
float _EyeShadowColorIntensity 0

@pass Bake
depth always off
cull off

@vertex
out vec2 vUv;

void main() {
    gl_Position = ClipPosition();
    vUv = aUv.xy;
}

@fragment
in vec2 vUv;

void Paint(sampler2D map, vec4 color, float intensity) {
    oColor.rgb = mix(oColor.rgb, color.rgb, clamp(texture(map, vUv).a * intensity, 0., 1.));
}

void main() {
    oColor = texture(_MainTex, vUv) * _Color + vec4(_ColorOffset.rgb, 0.);
    Paint(_Mask, _MaskLayerColor, _MaskLayerColorIntensity);
    Paint(_Layer_1_Map, _Layer1Color, _Layer1ColorIntensity);
    Paint(_Layer_2_Map, _Layer2Color, _Layer2ColorIntensity);
    Paint(_BlusherMap, _BlusherColor, _BlusherColorIntensity);
    Paint(_EyeShadowMap, _EyeShadowColor, _EyeShadowColorIntensity);
    Paint(_EyeLinerMap, _EyeLinerColor, 1.);
    Paint(_TattooMap, texture(_TattooMap, vUv), 1.);
}
