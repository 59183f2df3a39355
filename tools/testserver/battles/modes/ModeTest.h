#pragma once

#include "core/events/EventRecord.h"
#include "testserver/battles/hud/HudTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

/// Base class for tests of a mode and its window. The player fights against actor 2, an enemy that the test controls.
class ModeTest : public HudTest {
protected:
    /// Starts a battle and plays until the mode's window has opened.
    [[nodiscard]] bool EnterMode(const std::string& name, const std::string& windowName) {
        window = windowName;
        return EnterBattle(name) && PlayUntil([this] { return ObjectAt<CanvasGroup>("").Alpha() == 1; }, 10);
    }

    static Window* FindWindow(const std::string& name) { return Manager::Get<UIManager>()->GetWindow(name); }

    /// Returns an object in the mode's window. `path` is relative to `contentRoot`.
    SceneObject& ObjectAt(const std::string& path) const {
        return need(FindWindow(window), "window").Child(path.empty() ? contentRoot : contentRoot + "/" + path);
    }
    template <class T>
    T& ObjectAt(const std::string& path) const {
        return need(ObjectAt(path).GetComponent<T>(), "component");
    }
    std::string TextAt(const std::string& path) const { return ObjectAt<Label>(path).GetText(); }

    /// From now on, adds the `sParam` of each event of this type to `eventTexts`.
    void RecordEventTexts(int32_t event) {
        mEvents.Listen(event, {this, [this](const Event& raised) { eventTexts.push_back(ParamOf(raised).sParam); }});
    }

    void Kill(int32_t killer, int32_t victim) {
        Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 1'000'000});
    }

    /// Moves the player, and turns the player towards +x.
    void PlacePlayer(const Vector3& position) {
        Room().Find(kPlayer)->Place(position, 90);
        Room().SendActor(*Room().Find(kPlayer), PbProtocol::EActorInfoParseType_Position);
    }

    /// Returns the index of the first actor with this item, or 0.
    int32_t IndexOfItem(int32_t item) {
        for (const auto& [index, actor] : Room().actors) {
            if (actor.info.actorBaseData->actorItemId == item) return index;
        }
        return 0;
    }

    /// Waits until an actor with this item ID exists, and moves the local player onto it. Returns whether the item was
    /// picked up.
    [[nodiscard]] bool StepOnto(int32_t item) {
        if (!PlayUntil([&] { return IndexOfItem(item) != 0; }, 10)) return false;
        const int32_t index = IndexOfItem(item);
        Play(0.3f);
        PlacePlayer(Room().Find(index)->Position() + Vector3(0.2f, 0, 0));
        const bool taken = PlayUntil([&] { return !Room().Find(index); }, 3);
        Play(0.3f);
        return taken;
    }

    /// Name of the mode's window, and the path of the object in it that contains everything visible. This object fades
    /// in when the fight starts.
    std::string window, contentRoot = "DynamicRoot";
    std::vector<std::string> eventTexts;

private:
    Subscriptions mEvents;
};

}  // namespace Quillory
