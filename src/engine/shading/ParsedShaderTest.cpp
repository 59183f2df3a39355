#include "engine/shading/ParsedShader.h"

#include "engine/render/materials/Material.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ParsedShaderTest = GameTest;

TEST_F(ParsedShaderTest, ErrorsNameLineAndReason) {
    const std::pair<const char*, const char*> broken[] = {
        {"", "a shader needs a @pass or a @kernel"},
        {"// a note\n\nfloat _A one", "line 3: one is not a valid number"},
        {"float _A inf", "line 1: inf is not a valid number"},
        {"queue 99999999999", "line 1: 99999999999 is not a valid number"},
        {"color _A 1 1 1", "line 1: color takes 5 value(s)"},
        {"float _A 1\ntexture _A white", "line 2: there are two properties named _A"},
        {"float a;b 1", "line 1: a;b is not a valid name"},
        {"texture _A pink", "line 1: pink is not a valid default for a texture"},
        {"keywords a b c d e f g h i j k l m n o p q r s t u v w x y", "line 1: too many keywords"},
        {"@vertex", "line 1: @vertex must be inside a @pass"},
        {"@pass A\n@vertex\n@pass A", "line 3: there are two passes named A"},
        {"@pass A\n@vertex", "the pass A needs @vertex and @fragment"},
        {"@pass A\nwhen X", "line 2: X is not a keyword of this shader"},
        {"@pass A\ncolormask 256", "line 2: 256 is not a valid number"},
        {"color _C 0 0 0 0\n@pass A\ncull _C", "line 3: _C is neither a valid value here nor a float property"},
        {"@kernel A\n#include ../secret", "line 2: there is no file ../secret to include"},
    };
    for (const auto& [text, reason] : broken) {
        try {
            ParsedShader::Parse(text);
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), reason);
        }
    }
}

TEST_F(ParsedShaderTest, MaterialHasPropertiesOfItsShader) {
    // The file of this shader contains "float _SrcBlend 5", "float _DstBlend 10" and the property "_SoftClipSize".
    Material own("Quillory/UI/Default");
    EXPECT_TRUE(own.HasProperty("_SoftClipSize"));
    EXPECT_FALSE(own.HasProperty("_Nothing"));
    EXPECT_EQ(own.GetColor("_Color"), Color::White());
    own.SetFloat("_DstBlend", 0);
    EXPECT_EQ(own.GetFloat("_SrcBlend"), 5) << "should be the default value in the shader";
    EXPECT_EQ(own.GetFloat("_DstBlend"), 0);

    AssetPaths::Put("Shader/UI/Default", std::make_shared<Shader>("UI/Default", "float _SrcBlend 3\r\n@kernel A\r\n"));
    EXPECT_EQ(Material("UI/Default").GetFloat("_SrcBlend"), 3)
        << "a shader from the content should replace the built-in one";
}

}  // namespace Quillory
