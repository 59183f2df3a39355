#pragma once

#include <array>

#include "assets/pools/GameObjectPool.h"
#include "core/managers/MonoSingletion.h"
#include "engine/text/RichText.h"

namespace Quillory {

/// A pool of text labels. While a window is shown, its `TMPTextProxy` components borrow labels from the pool. Unused
/// labels are unnamed children of the pool's object, and are outside the screen.
class TMPTextPool final : public MonoSingletion<TMPTextPool> {
public:
    static constexpr std::array TXT_PROTO_PATH{"Prefab/UI/Nested/TextPoolObject", "Prefab/UI/Nested/BigTextPoolObject"};

    /// Creates the labels. If an object template is missing, logs an error; `Rent` then always returns null.
    void Init();
    /// Creates arrays that labels need for their characters.
    void InitTextCache();

    /// Lends a label from the font's pool, or from the first pool if the font has none. Returns null before `Init`.
    SceneObject* Rent(const Font* font);
    /// Returns a label to the pool. Restores the settings from the label's template, and removes the components and
    /// tweens that were added in the meantime.
    void Return(SceneObject& label, const Font* font);
    /// Returns the number of labels that are currently in use.
    int BorrowedCount() const;

protected:
    void OnDestroy() override;

private:
    struct LabelPool {
        std::shared_ptr<const ObjectTemplate> source;
        GameObjectPool pool;
        /// The template's settings, stored in a label that isn't attached to an object.
        std::unique_ptr<RichText> settings;
        /// Number of components that a label has when it is created.
        size_t componentCount = 0;
    };

    /// Adds a pool for an object template, and creates the given number of labels, which must be at least 1. Returns
    /// false if the template is missing or contains no label.
    bool AddLabelPool(const char* path, int count);
    /// Returns the pool of labels with the given font, or the first pool if there is none.
    LabelPool& LabelPoolOf(const Font* font);

    std::vector<LabelPool> mLabelPools;
    bool m_bInit = false;
    bool m_bCacheInit = false;
};

}  // namespace Quillory
