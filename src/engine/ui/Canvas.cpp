#include "engine/ui/Canvas.h"

#include "engine/application/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/SortingLayers.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/DrawListBuilder.h"
#include "engine/ui/UIState.h"

namespace Quillory {

namespace {

int DepthInTree(const Transform* transform) {
    int depth = 0;
    for (; transform; transform = transform->Parent()) ++depth;
    return depth;
}

/// Returns whether `a` comes before `b` in the object tree. Parents come before their children, and siblings are sorted
/// by their index.
bool ComesFirstInTree(const Transform* a, const Transform* b) {
    const int depthA = DepthInTree(a), depthB = DepthInTree(b);
    for (int depth = depthA; depth > depthB; --depth) a = a->Parent();
    for (int depth = depthB; depth > depthA; --depth) b = b->Parent();
    if (a == b) return depthA < depthB;
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    return a->SiblingIndex() < b->SiblingIndex();
}

/// A canvas with its sort key, which is cached because the canvas's getters walk up the object tree.
struct SortedCanvas {
    explicit SortedCanvas(Canvas& canvas) : canvas(&canvas) {
        const bool overlay = canvas.GetRenderMode() == RenderMode::Overlay;
        const Camera* camera = overlay ? nullptr : canvas.EventCamera();
        rank = {overlay, camera ? camera->depth : 0.0f, SortingLayers::Rank(canvas.SortingLayer()),
                canvas.SortingOrder()};
    }
    bool operator<(const SortedCanvas& other) const {
        return rank != other.rank ? rank < other.rank
                                  : ComesFirstInTree(&canvas->GetTransform(), &other.canvas->GetTransform());
    }

    Canvas* canvas;
    /// Sort key: whether the canvas is an overlay, the camera's depth, the sorting layer's rank, and the sorting order.
    std::tuple<bool, float, int, int> rank;
};

struct SortedCanvases {
    std::vector<SortedCanvas> list;
};

/// Sorts canvases back to front. Only works for root canvases and for those that override sorting.
void Sort(std::vector<Canvas*>& canvases) {
    std::vector<SortedCanvas>& ranks = Runtime::State<SortedCanvases>().list;
    ranks.clear();
    for (Canvas* canvas : canvases) ranks.emplace_back(*canvas);
    std::sort(ranks.begin(), ranks.end());
    std::ranges::transform(ranks, canvases.begin(), &SortedCanvas::canvas);
}

Vector2 PixelsOf(const Camera* camera) {
    if (camera) return {float(camera->PixelWidth()), float(camera->PixelHeight())};
    return {float(Screen::Width()), float(Screen::Height())};
}

/// Moves a canvas. Only writes values that have changed, because each write notifies all descendants of the canvas.
void PlaceCanvas(Transform& transform, const Vector3& position, const Quaternion& rotation, float scale) {
    const Transform* parent = transform.Parent();
    // In a parent with a scale of 0, no local scale leads to the requested one.
    const Vector3 above = parent ? parent->LossyScale() : Vector3::One();
    if (above.x == 0 || above.y == 0 || above.z == 0) return;
    const auto same = [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof a) == 0; };
    const Vector3 localScale{scale / above.x, scale / above.y, scale / above.z};
    const Vector3 localPosition = parent ? parent->InverseTransformPoint(position) : position;
    const Quaternion localRotation = parent ? parent->Rotation().Inverse() * rotation : rotation;
    if (!same(transform.LocalScale(), localScale)) transform.SetLocalScale(localScale);
    if (!same(transform.LocalRotation(), localRotation.Normalized())) transform.SetLocalRotation(localRotation);
    if (!same(transform.LocalPosition(), localPosition)) transform.SetLocalPosition(localPosition);
}

}  // namespace

Canvas* Canvas::Nearest(const Transform& transform) {
    for (const Transform* above = &transform; above; above = above->Parent()) {
        const RectTransform* rectangle = RectTransform::Of(*above);
        if (rectangle && rectangle->roles.canvas) return rectangle->roles.canvas.Get();
    }
    return nullptr;
}

Canvas* Canvas::ParentCanvas() const {
    const Transform* parent = GetTransform().Parent();
    return parent ? Nearest(*parent) : nullptr;
}

bool Canvas::IsRoot() const {
    return !ParentCanvas();
}

Canvas& Canvas::Root() const {
    const Canvas* above = ParentCanvas();
    return above ? above->Root() : const_cast<Canvas&>(*this);
}

const Canvas& Canvas::SortingCanvas() const {
    const Canvas* above = mOverrideSorting ? nullptr : ParentCanvas();
    return above ? above->SortingCanvas() : *this;
}

bool Canvas::IsShown() const {
    const Canvas* above = ParentCanvas();
    return IsActiveAndEnabled() && (!above || above->IsShown());
}

std::span<Canvas* const> Canvas::Roots() {
    UIState& state = UIState::Get();
    state.roots.clear();
    std::ranges::copy_if(state.canvases, std::back_inserter(state.roots), &Canvas::IsRoot);
    Sort(state.roots);
    return state.roots;
}

void Canvas::CollectSorted(std::vector<Canvas*>& sorted, const Canvas* root) {
    sorted.clear();
    for (Canvas* canvas : UIState::Get().canvases) {
        if (root && &canvas->Root() != root) continue;
        if (&canvas->SortingCanvas() == canvas && canvas->IsShown()) sorted.push_back(canvas);
    }
    Sort(sorted);
}

RenderMode Canvas::GetRenderMode() const {
    const Canvas& root = Root();
    return root.mRenderMode == RenderMode::Camera && !root.mCamera ? RenderMode::Overlay : root.mRenderMode;
}

Camera* Canvas::EventCamera() const {
    if (GetRenderMode() == RenderMode::Overlay) return nullptr;
    Camera* camera = WorldCamera();
    return camera ? camera : Camera::Main();
}

void Canvas::SetRenderMode(RenderMode mode) {
    mRenderMode = mode;
    OnFieldsWritten();
}

void Canvas::SetWorldCamera(Camera* camera) {
    mCamera = camera;
    OnFieldsWritten();
}

void Canvas::SetOverrideSorting(bool separate) {
    mOverrideSorting = separate;
    UIState::DrawChanged();
}

void Canvas::SetSortingOrder(int order) {
    mSortingOrder = order;
    UIState::DrawChanged();
}

void Canvas::SetSortingLayer(std::string name) {
    mSortingLayer = std::move(name);
    UIState::DrawChanged();
}

void Canvas::OnFieldsWritten() {
    UIState::DrawChanged();
    Fit();
}

float Canvas::ScaleFactor() const {
    const Canvas& root = Root();
    const auto* scaler = root.GetComponent<CanvasScaler>();
    if (!scaler || !scaler->Enabled() || root.mRenderMode == RenderMode::World) return 1;
    return scaler->ScaleFor(PixelsOf(EventCamera()));
}

void Canvas::Fit() {
    if (!IsRoot()) return RestoreRectangle();
    if (!IsActiveAndEnabled() || mRenderMode == RenderMode::World) return;
    RectTransform& rect = Rectangle();
    // Save the original rectangle, in case the canvas is moved into another one later.
    if (!mSavedRectangle) {
        mSavedRectangle = {rect.AnchorMin(),        rect.AnchorMax(), rect.Pivot(),
                           rect.AnchoredPosition(), rect.SizeDelta(), GetTransform().LocalScale()};
        rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        rect.SetPivot({0.5f, 0.5f});
    }

    Camera* camera = EventCamera();
    const Vector2 pixels = PixelsOf(camera);
    const float scale = ScaleFactor();
    if (camera) {
        FitToCamera(*camera, pixels.y / scale);
    } else {
        PlaceCanvas(GetTransform(), {pixels.x / 2, pixels.y / 2, 0}, {}, scale);
    }
    rect.SetSizeDelta(pixels / scale);
}

void Canvas::FitToCamera(Camera& camera, float height) {
    Transform& transform = GetTransform();
    Transform& eye = camera.GetTransform();
    const Quaternion eyeRotation = eye.Rotation();
    const float visibleHeight = camera.HeightAt(mPlaneDistance);
    const float scale = visibleHeight / height;
    if (!eye.IsChildOf(transform)) {
        const Vector3 position = eye.Position() + eye.Forward() * mPlaneDistance;
        return PlaceCanvas(transform, position, eyeRotation, scale);
    }

    // If the camera is a descendant of the canvas, it moves with the canvas, and would never reach the right distance.
    // Only scale the canvas, and move the camera instead.
    PlaceCanvas(transform, transform.Position(), transform.Rotation(), scale);
    const Vector3 cameraPosition = transform.Position() - transform.Forward() * mPlaneDistance;

    // Rounding errors must not move the camera in each frame, because each movement notifies its descendants.
    const float distanceTolerance = visibleHeight * 1e-5f;
    constexpr float kToleranceInDegrees = 0.1f;
    const bool mustMove = Distance(eye.Position(), cameraPosition) > distanceTolerance ||
                          Angle(eyeRotation, transform.Rotation()) > kToleranceInDegrees;
    if (mustMove) eye.SetPositionAndRotation(cameraPosition, transform.Rotation());
}

void Canvas::RestoreRectangle() {
    const std::optional<SavedRectangle> saved = std::exchange(mSavedRectangle, {});
    if (!saved) return;
    RectTransform& rect = Rectangle();
    rect.SetAnchors(saved->anchorMin, saved->anchorMax);
    rect.SetPivot(saved->pivot);
    rect.SetAnchoredPosition3D({saved->at.x, saved->at.y, 0});
    rect.SetSizeDelta(saved->size);
    GetTransform().SetLocalScale(saved->scale);
}

Rect Canvas::ToScreen(const Rect& rect) const {
    const Transform& root = Root().GetTransform();
    // Null for an overlay canvas, whose world space is already in pixels.
    const Camera* camera = EventCamera();
    const auto toPixel = [&](float x, float y) {
        const Vector2 point = RectTransform::WorldToScreenPoint(root.TransformPoint({x, y, 0}), camera);
        return Vector3{point.x, point.y, 0};
    };
    // The canvas may be rotated, so use the bounding box of all four corners.
    const Vector3 corners[] = {toPixel(rect.x, rect.y), toPixel(rect.x, rect.YMax()), toPixel(rect.XMax(), rect.YMax()),
                               toPixel(rect.XMax(), rect.y)};
    const Vector3 low = Min(Min(corners[0], corners[1]), Min(corners[2], corners[3]));
    const Vector3 high = Max(Max(corners[0], corners[1]), Max(corners[2], corners[3]));
    return Rect::MinMax({low.x, low.y}, {high.x, high.y});
}

const std::vector<DrawItem>& Canvas::DrawList() {
    Canvas& root = Root();
    UIState& state = UIState::Get();
    if (root.mDrawListRevision != state.drawRevision) {
        DrawListBuilder::Build(root, root.mDrawList);
        root.mDrawListRevision = state.drawRevision;
        ++state.rebuildCounts.drawLists;
    }
    return root.mDrawList;
}

void Canvas::Awake() {
    Rectangle().roles.canvas = this;
}

void Canvas::OnEnable() {
    UIState::Get().canvases.push_back(this);
    OnFieldsWritten();
}

void Canvas::OnDisable() {
    std::erase(UIState::Get().canvases, this);
    UIState::DrawChanged();
}

void Canvas::OnParentChanged() {
    if (!IsRoot()) RestoreRectangle();
}

REGISTER_COMPONENT(Canvas)

}  // namespace Quillory
