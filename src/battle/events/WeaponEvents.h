#pragma once

#include <vector>

#include "core/events/EventRecord.h"

namespace Quillory {

enum class HideCorssType : int32_t;

struct WeaponOffer {
    int32_t weaponId = 0;
    /// Remaining number of times that the weapon can be chosen without watching an advertisement.
    int32_t remainCnt = 0;
};

/// Raised when the server has changed the local player's weapon, and when it offers a choice of weapons.
struct WeaponChangeEvent {
    /// ID of the player's new weapon. 0 if the server offers a choice of weapons (`isOffer`).
    int32_t weaponSkinId = 0;
    bool isOffer = false;
    /// The weapons from which the player can choose. Null if `isOffer` is false. The pointer is only valid while the
    /// event is being handled.
    const std::vector<WeaponOffer>* offers = nullptr;

    EVENT_RECORD(Quillory_ECS_UI_WeaponChange, (weaponSkinId, iParam), (isOffer, bParam), (offers, oParam))
};

/// Raised when the local player's weapon or its level has changed.
struct OverLayRefreshEvent {
    int32_t weaponSkinId = 0;
    /// Level of the weapon, which rises when the player finds the same weapon again.
    int32_t overLay = 0;
    /// Whether the HUD shows the level. False for the weapon that every player starts with.
    bool isShown = false;

    EVENT_RECORD(Quillory_ECS_UI_OverLayRefresh, (weaponSkinId, iParam), (overLay, iParam2), (isShown, bParam))
};

/// Raised when the number of rounds in the local player's magazine has changed.
struct WeaponRemainRefreshEvent {
    /// Number of rounds left in the magazine, and number of rounds that the magazine can hold.
    int32_t rounds = 0, magazine = 0;

    EVENT_RECORD(Quillory_ECS_UI_WeaponRemainRefresh, (rounds, iParam), (magazine, iParam2))
};

/// Raised when an actor zooms in or out, just before `WeaponZoomComponent::IsZooming()` changes.
struct ZoomChangeEvent {
    GameEntity* actor = nullptr;
    bool isZooming = false;

    EVENT_RECORD(Quillory_ECS_UI_ZoomChange, (actor, eParam), (isZooming, bParam))
};

/// Raised for each shot (`isShooting` is true), and when an actor has finished throwing grenades or using a skill that
/// shoots (`isShooting` is false).
struct ShootingEvent {
    GameEntity* shooter = nullptr;
    bool isShooting = false;
    /// End point of the shot, or zero if it isn't known yet.
    Vector3 end;

    EVENT_RECORD(Quillory_ECS_GamePlay_Shooting, (shooter, eParam), (isShooting, bParam), (end, position))
};

/// Raised when a charged melee attack is released, and at the end of each round of football.
struct MeleeChargeEvent {
    bool isCharging = false;
    /// Charge of the attack, from 0 to 1. The crosshair can show it, but currently it is always 0.
    float charge = 0;

    EVENT_RECORD(Quillory_ECS_UI_MeleeCharge, (isCharging, bParam), (charge, fParam))
};

/// Hides the crosshair for the given reason, or removes this reason. The crosshair is visible again once there are no
/// reasons left. If the event is raised without parameters (`Event::evtParam` is null), hides the crosshair for the
/// reason `None`.
struct HideCrossHairEvent {
    bool isHidden = false;
    HideCorssType reason{};

    EVENT_RECORD(Quillory_ECS_UI_Hide_CorssHair, (isHidden, bParam), (reason, iParam))
};

/// Moves the monster-mode crosshair to a target, or hides it.
struct PVE2CrossHairEvent {
    bool isShown = false;
    bool isInRange = false;
    /// Position of the crosshair in its UI area, measured from the lower left corner of this area.
    Vector3 position;

    EVENT_RECORD(Quillory_ECS_UI_PVE2CrossHair, (isShown, bParam), (isInRange, iParam), (position, position))
};

}  // namespace Quillory
