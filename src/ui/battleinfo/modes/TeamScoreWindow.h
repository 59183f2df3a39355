#pragma once

#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/hud/common/HostWindow.h"

namespace Quillory {

/// Base class for views of modes with two teams.
class TeamScoreView : public Component, public IUIView {
public:
    HudText TeamBlueScoreText, TeamRedScoreText;
    Ref<Image> TeamBlueScoreImage, TeamRedScoreImage;
    Ref<SceneObject> PartyInfoButton, PartyInfoButton_2;
    Ref<AnimationOperation> windowAnimation;

    FIELDS(TeamScoreView, TeamBlueScoreImage, TeamRedScoreImage, PartyInfoButton, PartyInfoButton_2, windowAnimation)

    void DestroyView() override {}

protected:
    /// Finds both score texts. `path` is relative to each team's part of the score bar.
    void FindScoreTexts(const SceneObject& root, const std::string& path) {
        TeamBlueScoreText = HudText::Find(&root, "DynamicRoot/ScoreBar/Team_Blue/" + path);
        TeamRedScoreText = HudText::Find(&root, "DynamicRoot/ScoreBar/Team_Red/" + path);
    }
};

/// Base class for windows of modes with two teams.
template <class View>
class TeamScoreWindow : public HostWindow<View> {
protected:
    void SetUp(const ScriptValues&) override {
        const View& view = *this->m_View;
        maxCount = ModeHud::TargetScore();
        mBlue = {view.TeamBlueScoreText, view.TeamBlueScoreImage};
        mRed = {view.TeamRedScoreText, view.TeamRedScoreImage};
        ModeHud::BindPartyButtons(this->mPersistentWidgets, view.PartyInfoButton, view.PartyInfoButton_2);
    }

    void DrawScores() {
        mBlue.Draw(mBlue.score, maxCount);
        mRed.Draw(mRed.score, maxCount);
    }

    ScoreBar& ScoreBarOf(bool isOwnCamp) { return isOwnCamp ? mBlue : mRed; }
    /// Returns whether the camp is leading and close to the target score.
    bool IsAboutToWin(bool isOwnCamp) {
        const int32_t score = ScoreBarOf(isOwnCamp).score;
        return score > ScoreBarOf(!isOwnCamp).score && score >= ModeHud::RushScore() && score < maxCount;
    }

    ScoreBar mBlue, mRed;
    /// The score that ends the match.
    int32_t maxCount = 0;
};

}  // namespace Quillory
