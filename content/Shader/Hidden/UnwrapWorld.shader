// Flattens a mesh by its second UV set, and writes the world position into each texel.
vector m_LightmapST 1 1 0 0

@pass Unwrap
depth always off
cull off

@vertex
out vec3 vPlace;

void main() {
    vPlace = WorldPosition();
    gl_Position = vec4((aUv1.xy * m_LightmapST.xy + m_LightmapST.zw) * 2. - 1., 0., 1.);
}

@fragment
in vec3 vPlace;

void main() { oColor = vec4(vPlace, 1.); }
