// Used in place of a shader that is missing or invalid.
@pass Forward
cull off

@vertex
void main() { gl_Position = ClipPosition(); }

@fragment
void main() { oColor = vec4(1., 0., 1., 1.); }
