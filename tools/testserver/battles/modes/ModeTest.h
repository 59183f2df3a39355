#pragma once

#include "testserver/battles/hud/HudTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/EventParams.h"

namespace Quillory {

/// A battle of one mode against a puppet, actor 2, and a look at the mode's window.
class ModeTest : public HudTest {
protected:
    /// On until the window has opened.
    [[nodiscard]] bool EnterMode(const std::string& name, const std::string& windowName) {
        window = windowName;
        return EnterBattle(name) && PlayUntil([this] { return Part<CanvasGroup>("").Alpha() == 1; }, 10);
    }

    static Window* FindWindow(const std::string& name) { return Manager::Get<UIManager>()->GetWindow(name); }

    /// By its path below `curtain`.
    SceneObject& Part(const std::string& path) const {
        return need(FindWindow(window), "window").Child(path.empty() ? curtain : curtain + "/" + path);
    }
    template <class T>
    T& Part(const std::string& path) const {
        return need(Part(path).GetComponent<T>(), "component");
    }
    std::string TextAt(const std::string& path) const { return Part<Label>(path).GetText(); }

    /// Keeps the `sParam` of each such event in `heard`.
    void Hear(int32_t event) {
        mEvents.Listen(event, {this, [this](const Event& told) { heard.push_back(ParamOf(told).sParam); }});
    }

    void Kill(int32_t killer, int32_t victim) {
        Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 1'000'000});
    }

    /// He then looks along x.
    void PutPlayer(const Vector3& place) {
        Room().Find(1)->Place(place, 90);
        Room().Tell(*Room().Find(1), PbProtocol::EActorInfoParseType_Position);
    }

    /// The first such item of the room; 0 for none.
    int32_t IndexOfItem(int32_t item) {
        for (const auto& [index, actor] : Room().actors) {
            if (actor.info.actorBaseData->actorItemId == item) return index;
        }
        return 0;
    }

    /// Waits for such an item, and puts the local player onto it.
    [[nodiscard]] bool StepOnto(int32_t item) {
        if (!PlayUntil([&] { return IndexOfItem(item) != 0; }, 10)) return false;
        const int32_t index = IndexOfItem(item);
        Play(0.3f);
        PutPlayer(Room().Find(index)->Position() + Vector3(0.2f, 0, 0));
        const bool taken = PlayUntil([&] { return !Room().Find(index); }, 3);
        Play(0.3f);
        return taken;
    }

    /// The mode's window, and its part that opens with the fight.
    std::string window, curtain = "DynamicRoot";
    std::vector<std::string> heard;

private:
    Subscriptions mEvents;
};

}  // namespace Quillory
