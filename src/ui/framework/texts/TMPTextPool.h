#pragma once

#include <array>

#include "assets/pools/GameObjectPool.h"
#include "core/managers/MonoSingletion.h"
#include "engine/text/RichText.h"

namespace Quillory {

/// The labels that the proxies of all windows borrow. Idle ones wait below the pool's object, nameless and moved out.
class TMPTextPool final : public MonoSingletion<TMPTextPool> {
public:
    static constexpr std::array TXT_PROTO_PATH{"Prefab/UI/Nested/TextPoolObject", "Prefab/UI/Nested/BigTextPoolObject"};

    /// A missing template is an error line, and then nothing is ever lent.
    void Init();
    void InitTextCache();

    /// Lends a label out of the pool of that font, or else out of the first. None until `Init`.
    SceneObject* Rent(const Font* font);
    /// Takes a label back. It gets the settings of its template, and loses what its user has added or started on it.
    void Return(SceneObject& label, const Font* font);
    /// How many labels are lent out.
    int Lent() const;

protected:
    void OnDestroy() override;

private:
    struct Kind {
        std::shared_ptr<const ObjectTemplate> source;
        GameObjectPool pool;
        /// The template's settings, on a label that stands on no object.
        std::unique_ptr<RichText> settings;
        size_t componentCount = 0;
    };

    bool AddKind(const char* path, int count);
    Kind& KindOf(const Font* font);

    std::vector<Kind> mKinds;
    bool m_bInit = false;
    bool m_bCacheInit = false;
};

}  // namespace Quillory
