#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// An item of the phrase menu.
class PhraseItemView final : public Component {
public:
    Ref<Label> content;
    Color attackColor{1, 0, 0, 1}, defenseColor{0, 1, 0, 1}, normalColor{1, 1, 1, 1};

    void SetData(const PbProtocol::PhraseData* row);
    /// Sends the phrase, unless it needs a mark and there is none.
    void OnClickPhraseItemHandler();

    FIELDS(PhraseItemView, content, attackColor, defenseColor, normalColor)
    METHODS(PhraseItemView, OnClickPhraseItemHandler)

private:
    const PbProtocol::PhraseData* phraseData = nullptr;
};

/// A phrase on the screen.
class ScreenPhraseView final : public Component {
public:
    Ref<Animation> phraseAnimation;
    Ref<Label> content;

    FIELDS(ScreenPhraseView, phraseAnimation, content)

    /// The real time in seconds at which the phrase was shown.
    double leftTime = 0;

    /// Shows a phrase with the names of these two actors.
    void SetData(const PbProtocol::PhraseData& row, int32_t first, int32_t second);
};

/// The mark of a place.
class MarkPointTipsView final : public Component {
public:
    /// The real time in seconds at which the mark was set.
    double StartTime = 0;
    Vector3 markPointPosition;
    int64_t sendPlayerIndex = 0;

    /// Whether a phrase's point is a mark: the origin stands for none.
    static bool IsMark(const Vector3& point) { return point.SquaredLength() >= 1e-10f; }
};

}  // namespace Quillory
