#ifdef VERTEX
// Returns the clip space position of an outline vertex. An outline consists of enlarged back faces. `pixels` is how far
// they extend beyond the shape, in pixels of an image 720 pixels high. `push` moves them away from the camera, in
// metres, because they would otherwise show as specks on small parts. If the tangent's w is 0, the tangent contains a
// normal that is smoothed across all edges.
vec4 HullPosition(float pixels, float push) {
    mat3x4 toWorld = ToWorld();
    vec3 place = vec4(aPosition, 1.) * toWorld, fromEye = place - _CameraPosition.xyz;
    if (_Projection[3][3] != 0.) fromEye = vec3(0., 0., -1.) * mat3(_View);
    vec3 normal = NormalToWorld(aTangent.w == 0. && aTangent.xyz != vec3(0.) ? aTangent.xyz : aNormal, toWorld);
    float pixel = (_ViewProjection * vec4(place, 1.)).w / (_Projection[1][1] * 360.);
    return _ViewProjection * vec4(place + normal * min(pixel, .02) * pixels + normalize(fromEye) * push, 1.);
}
#endif
