#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/Bounds.h"

namespace Quillory {

class CommandList;
class Renderer;
class RenderTexture;
class Shader;

enum class CameraClear { Skybox, SolidColor, Depth, Nothing };
ENUM_NAMES(CameraClear, "skybox", "color", "depth", "nothing")

/// An overlay camera only renders as part of a base camera's stack, on top of the base camera's image.
enum class CameraRenderType { Base, Overlay };
ENUM_NAMES(CameraRenderType, "base", "overlay")

/// The points at which command lists can run while a camera renders.
enum class CameraEvent { BeforeOpaque, AfterOpaque, AfterTransparent, AfterEverything };

/// The settings that `Camera::CopyFrom` copies.
struct CameraSettings {
    /// Vertical field of view, in degrees.
    float fieldOfView = 60;
    float nearPlane = 0.3f;
    float farPlane = 1000;
    bool orthographic = false;
    /// Half the height of the visible area, in metres.
    float orthographicSize = 5;
    /// Width divided by height; 0 to use the aspect ratio of the target.
    float aspect = 0;
    uint32_t cullingMask = ~0u;
    /// Base cameras with a higher depth render later.
    float depth = 0;
    CameraClear clear = CameraClear::Skybox;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 0};
    bool allowHDR = false;
    bool useOcclusionCulling = true;
    bool postProcessing = false;
    /// Whether to sharpen the image when it is scaled up. Ignored by this engine.
    bool upscaling = false;
    /// Index of the pipeline's renderer for this camera. Ignored by this engine.
    int32_t rendererIndex = 0;
    /// Texture to draw to; null for the screen.
    std::shared_ptr<RenderTexture> target;

    FIELDS(CameraSettings, fieldOfView, nearPlane, farPlane, orthographic, orthographicSize, aspect, cullingMask, depth,
           clear, backgroundColor, allowHDR, useOcclusionCulling, postProcessing, upscaling, rendererIndex)
};

/// A result of culling: a renderer that a camera has to draw, and the renderer's bounds in world space at that time.
struct CulledRenderer {
    Ref<Renderer> renderer;
    Bounds bounds;
};

/// Draws the scene. The position and rotation of the camera are those of the object that it is attached to. Without a
/// graphics device, a camera can still convert screen positions and determine what is visible.
class Camera final : public Component, public CameraSettings {
public:
    static constexpr const char* kMainTag = "MainCamera";

    CameraRenderType renderType = CameraRenderType::Base;
    /// The overlay cameras of a base camera, in the order in which they render.
    std::vector<Ref<Camera>> stack;
    /// If set, replaces the shaders of all materials. If there is also a `replacementTag`, only renderers whose own
    /// shader has that tag are drawn.
    std::shared_ptr<Shader> replacementShader;
    std::string replacementTag;
    /// If set, the scene is drawn into these buffers first, and then copied to the target.
    std::shared_ptr<RenderTexture> colorBuffer, depthBuffer;

    FIELDS_AND_BASE(Camera, CameraSettings, renderType, stack)

    /// Replaces all settings. Values that aren't given are reset to their defaults.
    void ReplaceSettings(const CameraSettings& settings) { static_cast<CameraSettings&>(*this) = settings; }

    /// Returns the first enabled camera with the tag "MainCamera"; null if there is none.
    static Camera* Main();
    /// Returns all enabled cameras.
    static std::span<Camera* const> All();
    /// Returns the cameras that render in this frame: the base cameras in order of depth, each followed by its stack.
    /// Updated at `FrameStage::Culling`.
    static std::span<const Ref<Camera>> RenderOrder();

    /// Copies the settings, the position and the rotation.
    void CopyFrom(const Camera& other);
    bool Sees(int layer) const { return cullingMask >> layer & 1; }

    /// Returns the size of the target, or of the screen if there is no target.
    int PixelWidth() const;
    int PixelHeight() const;
    float Aspect() const;
    /// Returns the height of the visible area at the given distance from the camera, in metres.
    float HeightAt(float distance) const;
    /// Returns the view matrix. In camera space, the camera looks along -z. Ignores the scale of the camera's object.
    Matrix4x4 WorldToCameraMatrix() const;
    Matrix4x4 ProjectionMatrix() const;

    /// Screen points are in pixels from the lower left corner, and viewport points go from 0 to 1. In both cases, z is
    /// the distance in front of the camera, in metres. For a point behind the camera, z is negative, and x and y are
    /// mirrored.
    Vector3 WorldToScreenPoint(const Vector3& point) const {
        return ViewportToScreenPoint(WorldToViewportPoint(point));
    }
    Vector3 ScreenToWorldPoint(const Vector3& point) const {
        return ViewportToWorldPoint(ScreenToViewportPoint(point));
    }
    Vector3 WorldToViewportPoint(const Vector3& point) const;
    Vector3 ViewportToWorldPoint(const Vector3& point) const;
    Vector3 ViewportToScreenPoint(const Vector3& point) const;
    Vector3 ScreenToViewportPoint(const Vector3& point) const;
    /// `ScreenPointToRay` and `ViewportPointToRay` return rays that start on the near plane.
    Ray ScreenPointToRay(Vector2 pixel) const;
    Ray ViewportPointToRay(Vector2 point) const;

    struct TimedList {
        CameraEvent event;
        std::shared_ptr<CommandList> list;
    };
    /// Runs the list each time this camera renders. The list may be changed later.
    void AddCommandList(CameraEvent event, std::shared_ptr<CommandList> list);
    void RemoveCommandList(CameraEvent event, const CommandList* list);
    const std::vector<TimedList>& CommandLists() const { return mLists; }

    /// Draws one frame immediately, with all callbacks, even if the camera is disabled.
    void Render();
    /// Returns the renderers in view. The list is updated just before the camera renders, even if there is no graphics
    /// device. Excludes renderers hidden by the culling mask or an `LODGroup`.
    const std::vector<CulledRenderer>& Visible() const { return mVisible; }
    /// Returns the renderers that cast shadows and are within the shadow distance, even if they are out of view.
    const std::vector<CulledRenderer>& ShadowCasters() const { return mCasters; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RenderLoop;

    std::vector<TimedList> mLists;
    std::vector<CulledRenderer> mVisible, mCasters;
    /// Whether the camera is culling or drawing. Prevents its callbacks from calling `Render` again.
    bool mBusy = false;
};

/// Makes bright parts of the image glow. Affects the camera on the same object while its `postProcessing` is set.
class Bloom final : public Component {
public:
    float threshold = 1;
    float intensity = 0.5f;
    /// How narrow the glow is, from 0 (widest) to 8 (narrowest).
    int32_t skipIterations = 0;

    FIELDS(Bloom, threshold, intensity, skipIterations)
};

}  // namespace Quillory
