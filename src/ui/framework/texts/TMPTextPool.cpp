#include "ui/framework/texts/TMPTextPool.h"

#include "core/collections/ArrayPool.h"
#include "engine/text/TextGenerator.h"
#include "engine/tween/Tween.h"
#include "ui/framework/tweens/CCActionMgr.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

namespace {

/// Number of labels created in advance for each template.
constexpr int kInitialLabels[] = {200, 20};

/// Makes sure that the pool of character arrays contains `nCount` arrays for `nSize` characters.
void _initForBucket(int nSize, int nCount) {
    auto* arrays = ArrayPool<TextGenerator::CharacterInfo>::Shared();
    if (!arrays) return;
    // Rent all arrays before returning the first one. Otherwise, the pool would reuse it instead of creating more.
    std::vector<decltype(arrays->Rent(nSize))> rented;
    for (int i = 0; i < nCount; ++i) rented.push_back(arrays->Rent(nSize));
    for (auto& array : rented) arrays->Return(std::move(array));
}

}  // namespace

void TMPTextPool::InitTextCache() {
    if (m_bCacheInit) return;
    m_bCacheInit = true;
    // Most texts are short, so they need many small arrays and only a few large ones.
    for (const auto& [size, count] : {std::pair(2, 256), {4, 256}, {8, 50}, {16, 20}, {32, 2}, {64, 2}}) {
        _initForBucket(size, count);
    }
}

void TMPTextPool::Init() {
    if (m_bInit) return;
    InitTextCache();
    mLabelPools.clear();
    for (size_t i = 0; i < TXT_PROTO_PATH.size(); ++i) {
        if (AddLabelPool(TXT_PROTO_PATH[i], kInitialLabels[i])) continue;
        return Debug::LogError("Load Text Pool Failed:{0}", TXT_PROTO_PATH[i]);
    }
    m_bInit = true;
}

bool TMPTextPool::AddLabelPool(const char* path, int count) {
    const auto source = AssetPaths::Load<ObjectTemplate>(path);
    if (!source) return false;
    LabelPool& fontPool =
        mLabelPools.emplace_back(source, GameObjectPool(*source, /*actionOnGet=*/{}, /*actionOnRelease=*/{}, &Object()),
                                 std::make_unique<RichText>());

    // Take all labels before returning the first one. Otherwise, the pool would reuse it instead of creating more.
    std::vector<SceneObject*> labels;
    for (int i = 0; i < count; ++i) labels.push_back(&fontPool.pool.Get());

    // Store the original state of a label, which `Return` restores.
    const SceneObject& newLabel = *labels.front();
    const auto* text = newLabel.GetComponent<RichText>();
    if (text) RichText::Fields().Copy(fontPool.settings.get(), text);
    fontPool.componentCount = newLabel.Components().size();

    for (SceneObject* label : labels) {
        // While a label is in use, it has the children of its text proxy. Reserve memory for a few of them.
        constexpr size_t kExpectedChildren = 4;
        label->GetTransform().ReserveChildren(kExpectedChildren);
        label->SetName({});
        // Labels in the pool stay active, but are moved outside the screen.
        SetActiveByLocal(*label, false);
        fontPool.pool.Release(label);
    }
    // Without a text, `Init` fails, and the pool isn't used.
    return text != nullptr;
}

TMPTextPool::LabelPool& TMPTextPool::LabelPoolOf(const Font* font) {
    for (LabelPool& fontPool : mLabelPools) {
        if (fontPool.settings->OwnFont().Get() == font) return fontPool;
    }
    return mLabelPools.front();
}

SceneObject* TMPTextPool::Rent(const Font* font) {
    return m_bInit ? &LabelPoolOf(font).pool.Get() : nullptr;
}

void TMPTextPool::Return(SceneObject& label, const Font* font) {
    if (!m_bInit) return;
    LabelPool& fontPool = LabelPoolOf(font);
    Tween::KillAll(label);
    CCExtension::StopAllAction(label.GetTransform());

    // Remove the components that were added to the label, the newest first.
    for (size_t count = label.Components().size(); count > fontPool.componentCount; --count) {
        // When a component is destroyed, it may destroy others, too.
        const bool exists = count <= label.Components().size();
        if (exists) SceneObject::DestroyImmediate(*label.Components()[count - 1]);
    }

    if (auto* text = label.GetComponent<RichText>()) {
        RichText::Fields().Copy(text, fontPool.settings.get());
        text->OnFieldsWritten();
        // The text and these two colours aren't part of the settings. The colours multiply that of the label.
        text->SetText({});
        text->SetDrawColor(Color::White());
        text->SetTint(Color::White());
    }
    fontPool.pool.Release(&label);
}

int TMPTextPool::BorrowedCount() const {
    int count = 0;
    for (const LabelPool& fontPool : mLabelPools) count += fontPool.pool.countActive();
    return count;
}

void TMPTextPool::OnDestroy() {
    m_bInit = false;
    mLabelPools.clear();
}

}  // namespace Quillory
