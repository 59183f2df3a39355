#pragma once

#include "engine/animation/Animation.h"
#include "engine/text/Label.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Values of `PhraseData::text_type`. A defence phrase marks the player's own position, an attack phrase the position
/// at which the player is aiming. All other phrases mark nothing.
constexpr int32_t kDefencePhrase = 1, kAttackPhrase = 2;

/// An item of the phrase menu.
class PhraseItemView final : public Component {
public:
    Ref<Label> content;
    Color attackColor{1, 0, 0, 1}, defenseColor{0, 1, 0, 1}, normalColor{1, 1, 1, 1};

    void SetData(const PbProtocol::PhraseData* row);
    /// Sends the phrase. Does nothing if the phrase needs a position to mark but there is none.
    void OnClickPhraseItemHandler();

    FIELDS(PhraseItemView, content, attackColor, defenseColor, normalColor)
    METHODS(PhraseItemView, OnClickPhraseItemHandler)

private:
    const PbProtocol::PhraseData* phraseData = nullptr;
};

/// Shows a phrase that a player has sent.
class ScreenPhraseView final : public Component {
public:
    Ref<Animation> phraseAnimation;
    Ref<Label> content;

    FIELDS(ScreenPhraseView, phraseAnimation, content)

    /// Real time in seconds at which the phrase appeared. Despite its name, not the time left.
    double leftTime = 0;

    /// Shows a phrase that may contain the names of two actors. `first` and `second` are their indices.
    void SetData(const PbProtocol::PhraseData& row, int32_t first, int32_t second);
};

/// Marks a position in the world.
class MarkPointTipsView final : public Component {
public:
    /// Real time in seconds at which the mark was set.
    double StartTime = 0;
    Vector3 markPointPosition;
    int64_t sendPlayerIndex = 0;

    /// Returns whether the sender of a phrase has marked a position. If not, the phrase's `point` is (0, 0, 0).
    static bool IsMark(const Vector3& point) { return point.SquaredLength() >= 1e-10f; }
};

}  // namespace Quillory
