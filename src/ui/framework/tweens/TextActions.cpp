/*
 * Animates the text of labels. The number action computes its value from the progress ratio. The
 * typewriter action leaves the typing to a coroutine on `CCCoroutineController`, which keeps its
 * own time, so stopping the action has to stop the coroutine as well.
 */
#include "ui/framework/tweens/TextActions.h"

#include "core/strings/Utf16.h"
#include "engine/sound/AudioSource.h"
#include "engine/text/Label.h"
#include "ui/framework/tweens/CCActionMgr.h"

namespace Quillory {

namespace {

/// Types out `content`, character by character. May take slightly longer than `time` seconds, because each pause
/// between two characters is rounded up to whole frames.
Routine Typewrite(Ref<Label> label, std::u16string content, float time, Ref<AudioSource> source,
                  std::shared_ptr<const AudioClip> clip) {
    // The label can be destroyed during a pause, so it is checked again before each character. The
    // parameters are taken by value because the coroutine outlives the call that started it.
    for (size_t count = 1; count <= content.size() && label; ++count) {
        // A character made of two UTF-16 units must not be cut in half. If the text is "a"
        // followed by such a character, the passes show one, one and then three units.
        const bool endsInHighSurrogate = IsHighSurrogate(content[count - 1]);
        label->SetText(ToUtf8(std::u16string_view(content).substr(0, count - endsInHighSurrogate)));
        if (clip && source) source->PlayOneShot(clip);
        // The division is never by zero, because with empty content the loop body doesn't run.
        co_await Seconds{time / static_cast<float>(content.size())};
    }
}

}  // namespace

std::shared_ptr<CCNumberTurn> CCNumberTurn::Create(int start, int end, float time) {
    return std::make_shared<CCNumberTurn>(start, end, time);
}

void CCNumberTurn::OnUpdate(float ratio) {
    // The difference is taken in 64 bits, since it can overflow an `int`, for example from
    // -2,000,000,000 to 2,000,000,000. A float can't hold every integer above 2^24, but `EndRun`
    // shows the exact end number.
    Show(ToInt(static_cast<float>(int64_t{endNumber} - startNumber) * ratio + static_cast<float>(startNumber)));
}

void CCNumberTurn::Show(int number) const {
    if (auto* label = Target().Object().GetComponent<Label>()) label->SetTextFormat("{0}", number);
}

CCUITypewriting::CCUITypewriting(Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip)
    : CCActionTime(time), MyText(text), Content(std::move(content)), Audio(std::move(clip)) {}

CCUITypewriting::~CCUITypewriting() = default;

std::shared_ptr<CCUITypewriting> CCUITypewriting::Cerate(Label* text, std::string content, float time,
                                                         std::shared_ptr<const AudioClip> clip) {
    return std::make_shared<CCUITypewriting>(text, std::move(content), time, std::move(clip));
}

void CCUITypewriting::StartRun() {
    // The audio source is looked up or added on the first run, then reused.
    if (!Source) Source = &Target().Object().GetOrAddComponent<AudioSource>();
    mHost = &CCCoroutineController::Instance();
    mWriting = mHost->StartCoroutine(Typewrite(MyText, ToUtf16(Content), mDuration, Source, Audio));
}

void CCUITypewriting::EndRun() {
    if (Source) Source->Stop();
}

void CCUITypewriting::Stop() {
    // Before the first `StartRun` there is no host, and so no coroutine to stop.
    if (mHost) mHost->StopCoroutine(mWriting);
    CCAction::Stop();
}

}  // namespace Quillory
