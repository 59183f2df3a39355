#pragma once

#include "render/paint/Brush.h"

namespace Quillory {

class Renderer;
class SplatObject;

/// Compute buffer entry that removes a splat. `matrix` transforms world space to the splat's unit cube.
struct ClearCommand {
    Matrix4x4 matrix;
    Vector4 scaleBias;
};
/// Compute buffer entry that paints a splat.
struct SplatCommand {
    Matrix4x4 matrix;
    Vector4 scaleBias;
    Vector4 channelMask;
};
static_assert(sizeof(ClearCommand) == 80 && sizeof(SplatCommand) == 96);

/// Holds the paintable objects, and the queue of splats for the `SplatManager`. Splats are only queued while the
/// `SplatManager` paints into a texture.
class SplatDataPool {
public:
    static SplatDataPool& Instance();
    /// Removes all paintable objects and queued splats.
    static void DestroySingleton();

    std::vector<Ref<Renderer>> SplatGOs;
    std::vector<Ref<SplatObject>> SplatObjWrapper;
    std::vector<SplatCommand> SplatCommands;
    std::vector<ClearCommand> ClearCommands;

    void UnInit() { *this = {}; }
    void AddRenderer(Renderer& renderer, SplatObject& object);

    void AddCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale, float rotate);
    void AddClearCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale,
                         float rotation);
    /// Queues a splat from a texture with 4 x 4 tiles.
    void AddCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile, const Vector3& scale,
                    float rotate);
    void AddClearCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile,
                         const Vector3& scale, float rotation);

    /// Places the marker on the surface, with its up axis along the normal.
    static void _setSplatObjectTransform(Transform& marker, const Vector3& position, const Vector3& normal,
                                         const Brush& brush, float rotate, const Vector3& scale);
};

}  // namespace Quillory
