#pragma once

#include "core/events/RaiseEvent.h"
#include "engine/application/Screen.h"
#include "engine/text/Label.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/testing/UIDriver.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/MonsterBattleTest.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// Base class for tests of the windows in the monster mode. The path of an object starts with the name of its window,
/// as in "IngamePVEBaseWindow/Clock".
class PVEWindowsTest : public MonsterBattleTest {
protected:
    /// Actor indices. There is only a teammate if `server.options.puppets` is 1.
    static constexpr int32_t kPlayer = 1, kTeammate = 2;
    /// The skills and items ("parts") are numbered from here.
    static constexpr int32_t kFirstPart = 550001;

    PVEWindowsTest() { Screen::SetSize(1280, 720); }

    /// Starts a battle without waves, and plays until the main window is open.
    [[nodiscard]] bool EnterQuietCave() { return EnterEmptyCave() && PlayUntilVisible("IngamePVEBaseWindow/Clock"); }

    static SceneObject& At(const std::string& path) {
        return need(Manager::Get<UIManager>()->UIRoot()->Find(path), path.c_str()).Object();
    }
    static std::string TextAt(const std::string& path) {
        return std::string(At(path).GetComponent<Label>()->GetText());
    }
    static const Sprite* SpriteAt(const std::string& path) { return At(path).GetComponent<Image>()->ActiveSprite(); }

    /// Returns whether the object is active, not faded out and not moved off the screen.
    static bool IsVisible(const std::string& path) {
        const Transform* transform = Manager::Get<UIManager>()->UIRoot()->Find(path);
        for (const Transform* part = transform; part; part = part->Parent()) {
            const auto* group = part->Object().GetComponent<CanvasGroup>();
            if (!part->Object().ActiveSelf() || (group && group->Alpha() < 1) || part->LocalPosition().x < -4000)
                return false;
        }
        return transform;
    }
    [[nodiscard]] bool PlayUntilVisible(const std::string& path, float seconds = 10) {
        if (!PlayUntil([&] { return IsVisible(path); }, seconds)) return false;
        RunFrames(2);
        return true;
    }

    /// The ID of a killer that the server doesn't know: a monster that exists only on this client.
    static constexpr int32_t kMonsterOfClient = 1'000'000;

    /// Offers skills or items to the player, as the server does. `stamp` identifies the offer. The player has reached
    /// `level` of each of them.
    void Offer(PbProtocol::EPVESkillChooseType kind, const std::vector<int32_t>& parts, int64_t stamp,
               int32_t level = 0) {
        PbProtocol::Battle2CChooseSkillNotify offer{.chooseType = kind, .actorIndex = kPlayer, .timeStamp = stamp};
        for (const int32_t part : parts) offer.skills.Add() = {.skillId = part, .level = level};
        Room().SendAll(PbProtocol::MSGID_BATTLE2C_CHOOSESKILL_NOTIFY, offer);
        RunFrames(3);
    }

    // Make the server handle a message, as if the client of the player or the teammate had sent it.
    void SendAsPlayer(int32_t messageId, const std::string& body) {
        Room().Receive(Room().players[0], messageId, body);
    }
    void SendAsTeammate(int32_t messageId, const std::string& body = {}) {
        Room().Receive(Room().players[1], messageId, body);
    }

    /// Returns how many messages with this ID the player's client has sent.
    int Sent(int32_t messageId) { return Room().players[0].messageCounts[messageId]; }
    template <class Message>
    Message Last(int32_t messageId) {
        return Decode<Message>(Room().players[0].lastMessages[messageId]);
    }
    int Choices() { return Sent(PbProtocol::MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ); }
    auto LastChoice() {
        return Last<PbProtocol::C2BattlePassiveSkillChooseReq>(PbProtocol::MSGID_C2BATTLE_CHOOSEPASSIVESKILL_REQ);
    }

    /// Taps a control, and runs enough frames for the server to answer.
    [[nodiscard]] UIDriver::Result Tap(const std::string& path) {
        const UIDriver::Result result = ui.Tap(path);
        RunFrames(4);
        return result;
    }

    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
