#pragma once

#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/events/Subscriptions.h"
#include "engine/application/Screen.h"
#include "engine/text/Label.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "testserver/battles/hud/HudTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Base class for tests of what the player sees in the windows during a battle.
class InfoTest : public HudTest {
protected:
    InfoTest() { Screen::SetSize(1280, 720); }

    static SceneObject& At(const std::string& path) { return need(SceneObject::Find(path), path.c_str()); }
    template <class T>
    static T& At(const std::string& path) {
        return need(At(path).GetComponent<T>(), path.c_str());
    }
    /// Returns whether the object is active, on the screen, and not faded out.
    static bool IsVisible(const std::string& path) {
        const SceneObject* object = SceneObject::Find(path);
        if (!object || !object->ActiveInHierarchy()) return false;
        for (const Transform* transform = &object->GetTransform(); transform; transform = transform->Parent()) {
            const auto* group = transform->Object().GetComponent<CanvasGroup>();
            if ((group && group->Alpha() < 0.9f) || transform->LocalPosition().x < -3000) return false;
        }
        return true;
    }
    /// Returns the text of a label, or an empty string if the player can't see it.
    static std::string VisibleText(const std::string& path) { return IsVisible(path) ? At<Label>(path).GetText() : ""; }
    [[nodiscard]] bool PlayUntilText(const std::string& path, const std::string& text, float seconds = 5) {
        return PlayUntil([&] { return VisibleText(path) == text; }, seconds);
    }

    static UIManager& Windows() { return need(Manager::Get<UIManager>(), "windows"); }
    static SceneInfoComponent& Scene() { return need(GetSceneComponent<SceneInfoComponent>(), "scene"); }
    void Kill(int32_t killer, int32_t victim) {
        Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 100'000});
    }
    int Sent(int32_t messageId) { return Room().players[0].messageCounts[messageId]; }
    /// From now on, counts how often this event is raised. The number is stored in `eventCounts`.
    void CountEvents(int32_t event) {
        mCounted.Listen(event, {this, [this, event](const Event&) { ++eventCounts[event]; }});
    }

    std::map<int32_t, int> eventCounts;

private:
    Subscriptions mCounted;
};

}  // namespace Quillory
