/*
 * Checks that object and scene templates build live objects from JSON, print back to the same text
 * and report mistakes, and that `Instantiate` copies a live tree. The small types at the top
 * supply fields of many kinds, and `kCart` is a template that several tests share. A typical test
 * parses a text, instantiates or checks it, then compares the resulting objects or messages.
 * Errors that parsing logs are fetched with `TakeErrors`, while `Check` returns its errors
 * directly.
 */
#include "engine/content/ObjectTemplate.h"

#include "engine/content/FieldList.h"
#include "engine/physics/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "engine/testing/GameTest.h"
#include "engine/testing/MakeWithReferences.h"

namespace Quillory {

namespace {

// A plain record, not a component. It is read as part of a cart's list and also on its own by
// `ReadRecord`. An entry without "count", such as the pear in `kCart`, keeps the default of 1.
struct Reward {
    std::string item;
    int count = 1;

    FIELDS(Reward, item, count)
};

class Wheel : public Component {
public:
    float radius = 0.3f;

    FIELDS(Wheel, radius)
};

class Cart : public Component {
public:
    std::vector<Reward> rewards;
    std::map<std::string, float> prices;
    Vector3 seat;
    Ref<Wheel> front;
    Ref<SceneObject> box;
    std::map<std::string, std::vector<Ref<Wheel>>> spares;
    /// Whether the references, and the fields of the objects that they refer to, were already set in `Awake`.
    bool wasCompleteInAwake = false;

    // `mSpeed` appears in files as "speed". `wasCompleteInAwake` is left out on purpose: it is
    // neither read nor copied, so a copied cart can only get true from its own `Awake`.
    FIELDS(Cart, mSpeed, rewards, prices, seat, front, box, spares)

protected:
    // The radius 0.5 comes from the templates and differs from the default of 0.3. An `Awake` that
    // runs before the wheel's fields are set therefore leaves the flag false.
    void Awake() override { wasCompleteInAwake = front && box && front->radius == 0.5f; }

private:
    int64_t mSpeed = 3;
};

// Templates name component classes as text, and copying a tree skips a component whose class isn't
// registered, so both classes need this.
REGISTER_COMPONENT(Wheel)
REGISTER_COMPONENT(Cart)

constexpr const char* kCart = R"({
  "name": "Cart", "position": [1, 2, 0.1], "rotation": [0, 90, 0],
  "components": [{"class": "Cart", "speed": 7, "seat": [0, 1, 0], "front": "Wheels/Front", "box": ".",
                  "rewards": [{"item": "apple", "count": 2}, {"item": "pear"}], "prices": {"apple": 1.5}}],
  "children": [{"name": "Wheels", "active": false,
                "children": [{"name": "Front", "components": [{"class": "Wheel", "enabled": false, "radius": 0.5}]}]}]
})";

}  // namespace

class ObjectTemplateTest : public GameTest {};

TEST_F(ObjectTemplateTest, CreatesWholeTreeBeforeAwake) {
    SceneObject& object = ObjectTemplate::Parse(kCart, "Cart")->Instantiate();
    EXPECT_EQ(object.Name(), "Cart(Clone)");
    const Cart& cart = *object.GetComponent<Cart>();
    EXPECT_TRUE(cart.wasCompleteInAwake);
    // The fields must have the values from `kCart`.
    EXPECT_EQ(cart.rewards.at(1).item, "pear");
    EXPECT_EQ(cart.rewards.at(0).count, 2);
    EXPECT_EQ(cart.box, &object) << "the path \".\" is the root object";
    EXPECT_FALSE(cart.front->Enabled());
    // "Front" is not switched off itself; its parent "Wheels" is.
    EXPECT_FALSE(cart.front->Object().ActiveInHierarchy());

    // The references are redirected to the copies before `Awake` is released, so the copied cart
    // must also find itself complete.
    SceneObject& copy = Instantiate(object);
    EXPECT_TRUE(copy.GetComponent<Cart>()->wasCompleteInAwake);
    EXPECT_NE(copy.GetComponent<Cart>()->front, cart.front) << "the copy must refer to its own wheel";
}

TEST_F(ObjectTemplateTest, StoresInheritedFields) {
    const auto crate = ObjectTemplate::Parse(
        R"({"name": "Crate", "components": [{"class": "BoxCollider", "trigger": true, "size": [1, 2, 3]}]})", "Crate");
    // The object is instantiated from the template and then copied, so a field that gets lost in
    // either step fails the test.
    const auto& box = *Instantiate(crate->Instantiate()).GetComponent<BoxCollider>();
    EXPECT_TRUE(box.IsTrigger());
    EXPECT_EQ(box.Size(), Vector3(1, 2, 3));
}

TEST_F(ObjectTemplateTest, SurvivesSavingAndLoading) {
    // Compares two printed texts rather than `kCart`, whose layout differs from what `Print`
    // writes.
    const std::string saved = ObjectTemplate::Parse(kCart, "Cart")->Print();
    EXPECT_EQ(ObjectTemplate::Parse(saved, "Cart")->Print(), saved);
    SceneObject& made = ObjectTemplate::Parse(saved, "Cart")->Instantiate();
    // Removes the "(Clone)" suffix that `Instantiate` has added to the root's name.
    made.SetName("Cart");
    const std::string live = ObjectTemplate::Of(made)->Print();
    EXPECT_THAT(live, ::testing::HasSubstr("\"speed\": 7"));
    // The live pointer must be turned back into a path that starts at the root.
    EXPECT_THAT(live, ::testing::HasSubstr("\"front\": \"Wheels/Front\""));
    EXPECT_EQ(ObjectTemplate::Parse(live, "Cart")->Print(), live);
}

TEST_F(ObjectTemplateTest, ReportsLineOfSyntaxError) {
    // The error is found at the closing brace, after two line breaks, so the line is 1 + 2 = 3.
    EXPECT_EQ(ObjectTemplate::Parse("{\n\"name\": \n}", "Broken"), nullptr);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::StartsWith("Broken: line 3")));
}

TEST_F(ObjectTemplateTest, CheckReportsErrorsInFieldsOfComponents) {
    const auto odd = ObjectTemplate::Parse(R"({"name": "Odd", "colour": 1, "components": [{"class": "Ghost"},
        {"class": "Wheel", "radius": "wide", "tyre": 1}]})",
                                           "Odd");
    EXPECT_THAT(TakeErrors(),
                ::testing::ElementsAre("Odd.colour: unknown field", "Odd: unknown component class Ghost"));
    // The fields of components are only read when the objects are created. `Check` does this, and returns all errors.
    EXPECT_THAT(odd->Check(), ::testing::ElementsAre("Odd.colour: unknown field", "Odd: unknown component class Ghost",
                                                     "Odd.Wheel.radius: invalid value; a valid one is 0.3",
                                                     "Odd.Wheel.tyre: unknown field"));
}

TEST_F(ObjectTemplateTest, CheckReportsReferenceToMissingObject) {
    const auto lost =
        ObjectTemplate::Parse(R"({"components": [{"class": "Cart", "front": "Wheels", "box": "."}]})", "Lost");
    // The template has no object "Wheels", while "." is the root itself, so only "front" is wrong.
    EXPECT_THAT(lost->Check(), ::testing::ElementsAre("Lost.Cart.front: invalid value"));
    EXPECT_TRUE(SceneObject::Roots().empty()) << "`Check` must destroy the objects that it has created";
}

TEST_F(ObjectTemplateTest, InvalidValueDoesNotChangeField) {
    // The item must be a text, and the count is too large for an `int`.
    const auto reward = ReadRecord<Reward>(R"({"item": 1, "count": 5000000000})", "Reward");
    EXPECT_EQ(reward->count, 1);
    // One error for each field: a bad "item" must not stop "count" from being read.
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(ObjectTemplateTest, ReportsSecondClassWithSameName) {
    ComponentClass::Of<Wheel>("Cart");
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("Two component classes Cart; the first one holds"));
}

TEST_F(ObjectTemplateTest, DeeplyNestedListsDoNotOverflowStack) {
    // The builder refuses the 201st open list, which ends the parsing. The parser itself works
    // iteratively, so the depth of the text doesn't use up the call stack.
    const std::string deep(100'000, '[');
    EXPECT_EQ(ObjectTemplate::Parse(deep, "Deep"), nullptr);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ObjectTemplateTest, SceneReplacesAllObjectsNotKept) {
    SceneObject::Create("old");
    SceneObject::Create("kept").DontDestroyOnLoad();
    SceneTemplate::Parse(R"({"objects": [{"name": "Front", "components": [{"class": "Wheel", "radius": 0.5}]},
        {"name": "Cart", "components": [{"class": "Cart", "front": "Front", "box": "kept"}]}]})",
                         "Yard")
        ->Load();
    EXPECT_EQ(SceneObject::Find("old"), nullptr);
    EXPECT_TRUE(SceneObject::Find("Cart")->GetComponent<Cart>()->wasCompleteInAwake)
        << "references between root objects must work, including those to a kept object";
}

TEST_F(ObjectTemplateTest, BareComponentHasItsReferencesFilled) {
    const Cart& cart = MakeWithReferences<Cart>();
    // Nothing here sets these references, so they can only come from `MakeWithReferences`.
    EXPECT_TRUE(cart.front);
    EXPECT_TRUE(cart.box);
}

TEST_F(ObjectTemplateTest, CopyKeepsOuterReferencesAndDistinguishesTwins) {
    SceneObject& window = SceneObject::Create("window");
    SceneObject& item = SceneObject::Create("item", &window.GetTransform());
    item.SetLayer(22);
    // There are two objects named "twin". The cart refers to the second wheel of the second one, and to the window,
    // which isn't copied.
    SceneObject::Create("twin", &item.GetTransform()).AddComponent<Wheel>();
    SceneObject& twin = SceneObject::Create("twin", &item.GetTransform());
    twin.AddComponent<Wheel>();
    Cart& cart = item.AddComponent<Cart>();
    cart.front = &twin.AddComponent<Wheel>();
    cart.box = &window;
    // Puts a reference into a list inside a map, to check that redirecting reaches nested
    // containers.
    cart.spares = {{"left", {cart.front}}};

    // The copy becomes a child of its own original.
    const SceneObject& copy = Instantiate(item, &twin.GetTransform());
    const Cart& other = *copy.GetComponent<Cart>();
    EXPECT_EQ(copy.Layer(), 22);
    EXPECT_EQ(other.box, &window);
    const SceneObject& secondTwin = copy.GetTransform().Children().at(1)->Object();
    // Both indices are 1, the second twin and its second wheel. A lookup by name or class would
    // end at the first ones.
    EXPECT_EQ(other.front, secondTwin.GetComponents<Wheel>().at(1));
    EXPECT_EQ(other.spares.at("left").at(0), other.front);
}

TEST_F(ObjectTemplateTest, CheckReportsInvalidStructureAndMissingReferences) {
    for (const char* text : {R"({"components": {}})", R"({"children": {"name": "a"}})",
                             R"({"components": [{"class": "Wheel", "enabled": "no"}]})"}) {
        // `Check` must return the error that `Parse` has already found, without adding it twice or
        // logging it again.
        EXPECT_EQ(ObjectTemplate::Parse(text, "Odd")->Check().size(), 1u) << text;
        EXPECT_EQ(TakeErrors().size(), 1u);
    }
    // A `Cart` has the references "front" and "box". Here, "box" is null on purpose, but "front" may have been
    // forgotten.
    TemplateReferences references;
    ObjectTemplate::Parse(R"({"components": [{"class": "Cart", "box": null}]})", "Bare")->Check(&references);
    EXPECT_EQ(references.emptyReferences, std::vector<std::string>{"Bare.Cart.front"});
}

TEST_F(ObjectTemplateTest, LeavesOutObjectsThatWouldBeNestedTooDeep) {
    Transform* deep = nullptr;
    // The cart becomes level 499, "Wheels" 500 and "Front" 501, so only "Front" exceeds the limit.
    for (int level = 0; level < 498; ++level) deep = &SceneObject::Create("Level", deep).GetTransform();
    const Transform& cart = ObjectTemplate::Parse(kCart, "Cart.json")->Instantiate(deep).GetTransform();
    ASSERT_TRUE(cart.Find("Wheels"));
    EXPECT_FALSE(cart.Find("Wheels/Front"));
    EXPECT_FALSE(TakeErrors().empty());
}

}  // namespace Quillory
