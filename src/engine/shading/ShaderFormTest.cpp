#include "engine/shading/ShaderForm.h"

#include "engine/render/materials/Material.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ShaderFormTest = GameTest;

TEST_F(ShaderFormTest, ErrorsNameLineAndReason) {
    const std::pair<const char*, const char*> broken[] = {
        {"", "a shader needs a @pass or a @kernel"},
        {"// a note\n\nfloat _A one", "line 3: one is no number"},
        {"float _A inf", "line 1: inf is no number"},
        {"queue 99999999999", "line 1: 99999999999 is no number"},
        {"color _A 1 1 1", "line 1: color takes 5 value(s)"},
        {"float _A 1\ntexture _A white", "line 2: a second property _A"},
        {"float a;b 1", "line 1: a;b is no name"},
        {"texture _A pink", "line 1: pink is no default of a texture"},
        {"keywords a b c d e f g h i j k l m n o p q r s t u v w x y", "line 1: too many keywords"},
        {"@vertex", "line 1: @vertex outside a @pass"},
        {"@pass A\n@vertex\n@pass A", "line 3: a second pass A"},
        {"@pass A\n@vertex", "the pass A needs @vertex and @fragment"},
        {"@pass A\nwhen X", "line 2: X is no keyword of the shader"},
        {"@pass A\ncolormask 256", "line 2: 256 is no number"},
        {"color _C 0 0 0 0\n@pass A\ncull _C", "line 3: _C is neither a choice here nor a float property"},
        {"@kernel A\n#include ../secret", "line 2: nothing to include under the name ../secret"},
    };
    for (const auto& [text, reason] : broken) {
        try {
            ShaderForm::Parse(text);
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), reason);
        }
    }
}

TEST_F(ShaderFormTest, MaterialHasPropertiesOfItsShader) {
    Material own("Quillory/UI/Default");
    EXPECT_TRUE(own.HasProperty("_SoftClipSize"));
    EXPECT_FALSE(own.HasProperty("_Nothing"));
    EXPECT_EQ(own.GetColor("_Color"), Color::White());
    own.SetFloat("_DstBlend", 0);
    EXPECT_EQ(own.GetFloat("_SrcBlend"), 5);
    EXPECT_EQ(own.GetFloat("_DstBlend"), 0);

    AssetPaths::Put("Shader/UI/Default", std::make_shared<Shader>("UI/Default", "float _SrcBlend 3\r\n@kernel A\r\n"));
    EXPECT_EQ(Material("UI/Default").GetFloat("_SrcBlend"), 3)
        << "a shader from the content should replace the built-in one";
}

}  // namespace Quillory
