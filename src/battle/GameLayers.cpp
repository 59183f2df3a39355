#include "battle/GameLayers.h"

#include "battle/GameValues.h"
#include "engine/application/Screen.h"
#include "engine/base/Debug.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

/// Returns the number of a layer. If it doesn't exist, logs an error and returns -1.
int32_t Find(std::string_view name) {
    const int32_t layer = Layers::NameToLayer(name);
    if (layer < 0) Debug::LogError("No layer {0}", name);
    return layer;
}

/// Returns a mask that contains only the given layer. For an unknown layer (-1), returns the mask of layer 31, which no
/// object uses.
uint32_t Bit(int32_t layer) {
    return 1u << (layer & 31);
}

void FindLayers(GameLayers& layers) {
    layers._groundLayer = Find("Ground");
    layers._groundNoFlareLayer = Find("Ground_NoFlare");
    layers._decorateLayer = Find("Decorate");
    layers.PoolItemLayer_ = Find("PoolItem");
    layers.SceneItemLayer_ = Find("Scene_Item");
    layers._player_NoCollision = Find("Player_NoCollision");
    layers._player_Collision = Find("Player_Collision");
    layers._player_XRay = Find("Player_XRay");
    layers._player_XRay_Friend = Find("Player_XRay_Friend");
    layers._player_layer = Find("Player_Light");
    layers._player_outline_friend_layer = Find("Player_Light_outline_friend");
    layers._player_outline_enemy_layer = Find("Player_Light_outline_enemy");
    layers._sceneCheck_ColliderLayer = Find("SceneCheck_Collider");
}

/// Combines the layers to masks. The purpose of each mask is described at its declaration.
void MakeMasks(GameLayers& layers) {
    layers._groundMask = Bit(layers._groundLayer);
    layers._groundNoFlareMask = Bit(layers._groundNoFlareLayer);
    layers._player_NoCollisionMask = Bit(layers._player_NoCollision);
    layers._player_CollisionMask = Bit(layers._player_Collision);
    layers._player_XRayMask = Bit(layers._player_XRay);
    layers._shoot_PlayerMask = layers._player_NoCollisionMask | layers._player_CollisionMask | layers._player_XRayMask;
    layers._obstacleMask =
        layers._groundMask | layers._player_CollisionMask | layers._player_XRayMask | Bit(layers._player_XRay_Friend);
    layers._barrierMask = layers._groundMask | layers._groundNoFlareMask | layers._player_CollisionMask;
    layers._parabolaObstaclesMask = layers._groundMask | layers._groundNoFlareMask;
    layers._sceneFallingBoxMask = Bit(Find("SceneFallingArea"));
}

/// Adapts the HUD's reference resolution to the aspect ratio of the screen, by increasing its width or its height.
void FitCanvas() {
    // `BattleValues()` may already contain an adapted resolution, so start with the default values of its fields.
    const SharedValues defaults;
    const int32_t width = defaults.OriginalResolutionWidth;
    const int32_t height = defaults.OriginalResolutionHeight;
    const int32_t screenWidth = Screen::Width();
    const int32_t screenHeight = Screen::Height();

    const auto aspect = [](int32_t high, int32_t wide) { return static_cast<float>(high) / static_cast<float>(wide); };
    const bool isTall = aspect(height, width) < aspect(screenHeight, screenWidth);
    BattleValues().OriginalResolutionWidth = isTall ? width : screenWidth * height / screenHeight;
    BattleValues().OriginalResolutionHeight = isTall ? screenHeight * width / screenWidth : height;
}

}  // namespace

void InitConstants() {
    auto& layers = Runtime::State<GameLayers>();
    FindLayers(layers);
    MakeMasks(layers);
    // If more than 10 received poses of a remote actor wait to be displayed, the actor jumps to the newest one.
    BattleValues().EntityInterpMaxSkipFrameCount = 10;

    FitCanvas();
    // Remove the listener of an earlier call, so that there is never more than one.
    Screen::RemoveOnSizeChange(&FitCanvas);
    Screen::OnSizeChange(&FitCanvas);
}

}  // namespace Quillory
