/*
 * Checks through Lua that a table row can be read but not written, and that changing a model's
 * material leaves the shared material alone.
 */
#include "battle/actors/views/LobbyModels.h"
#include "core/lua/ScriptTest.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using ModelExportsTest = ScriptTest;

TEST_F(ModelExportsTest, ScriptsReadAllFieldsOfModelRow) {
    PbProtocol::ActorInfosData row{.tblId = 7, .model_path_lobby = "Lobby", .deadfly_mass = 2.5f, .hit_action_id = 9};
    row.default_skin.Make().values = {4, 5};
    auto model = std::make_shared<SimpleEntity>();
    // The model holds just a pointer, so `row` has to outlive the script's reads.
    model->actorInfo = &row;
    Start();
    SetGlobal("model", model);
    // Lua counts from 1, so `values[2]` is 5. The missing `default_hat` gives nil, and the unset
    // `cg` an empty text after the last space.
    EXPECT_EQ(Eval("local row = model.actorInfo return row.tblId, row.model_path_lobby, row.deadfly_mass, "
                   "row.hit_action_id, row.default_skin.values[2], row.default_hat, row.cg"),
              "7 Lobby 2.5 9 5 nil ");
    EXPECT_EQ(Eval("model.actorInfo.cg = 'x'"), "Eval:1: ActorInfosData.cg: may only be read");
}

TEST_F(ModelExportsTest, ScriptsChangeMaterialOfOneModelOnly) {
    const auto shared = std::make_shared<Material>(std::string("Skin"));
    auto& own = SceneObject::Create("Own").AddComponent<MeshRenderer>();
    own.SetSharedMaterial(shared);
    Start();
    SetGlobal("own", &own);
    // Reading `material` twice must return the same copy, or changes would be lost.
    EXPECT_EQ(Eval("Util.SetMaterialRenderingMode(own.material, 1) return own.material == own.material"), "true");
    EXPECT_EQ(own.SharedMaterial()->renderQueue, Material::kTransparentQueue);
    EXPECT_EQ(shared->renderQueue, -1);
}

}  // namespace Quillory
