#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct KillInfoEvent;

/// The banner for the local player's kills. If there are further kills while the banner is visible, only the latest one
/// is queued.
class KillTipsController final : public UIController<IngameBaseView> {
public:
    explicit KillTipsController(std::shared_ptr<PlayerDataModel> players) : m_PlayerDataModel(std::move(players)) {}

private:
    /// How long the banner is visible, in seconds.
    static constexpr float m_animationLenght = 2;
    static constexpr int32_t kNobody = -1;

    /// A kill that the banner shows.
    struct Info {
        /// Number of kills in the streak.
        int32_t killCnt = 0;
        /// Whether the victim was the last to kill the local player.
        bool revenge = false;
        /// Whether this is the first kill of the battle.
        bool isFB = false;
        /// Seconds until the banner disappears.
        float lifetime = m_animationLenght;
        /// Whether the banner has been drawn.
        bool init = false;
    };

    void Attach() override;
    void Tick() override;
    void OnKill(const KillInfoEvent& kill);
    void _InitKillTips(const Info& info);
    /// Shows the length of a kill streak, which has one or two digits.
    void DrawStreak(int32_t count);

    std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    /// The visible banner, and the one that follows it.
    std::optional<Info> m_curInfo, m_queueInfo;
    /// Index of the player who last killed the local player, used to detect revenge. `kNobody` if there is none, or if
    /// that player has died since.
    int32_t killerId = kNobody;
};

/// Starts the action that displays a kill streak on an actor.
class ContinuousKillTipsController final : public UIController<IngameBaseView> {
private:
    /// `kStreakAction` is the ID of the action. A streak is shown if it has at least `kMinStreak` kills.
    static constexpr int32_t kStreakAction = 173, kMinStreak = 3;

    void Attach() override;
    void HandleBattleInfoChange(const EvtParam& event);
};

/// Animations that announce a kill streak or its end. Each of them contains a number.
class ContinuousKillTipsView final : public Component, public IUIView {
public:
    std::vector<Ref<SceneObject>> Anime_KillNull, Anime_MultiKill;

    FIELDS(ContinuousKillTipsView, Anime_KillNull, Anime_MultiKill)

    /// The texts at the path "Text/Num" below the objects in `Anime_KillNull` and `Anime_MultiKill`.
    std::vector<HudText> Text_KillNull, Text_MultiKill;

    void CreateView(SceneObject&) override;
    void DestroyView() override {}
};

}  // namespace Quillory
