#include "actions/tree/CreationUtility.h"
#include "actions/tree/TreeOwner.h"
#include "assets/pools/AssetPoolManager.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/content/AssetUseCollector.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

namespace {

/// Records which callbacks of the tasks are called. Each entry is the task's name, followed by a character for the
/// callback: 'i' (init), '+' (execute), '.' (update), '-' (stop), 'x' (forced stop), 'p' (pause), '(' (enter), '?'
/// (check) or ')' (leave).
struct TreeTrace {
    void Note(const std::string& name, char hook) {
        if (silent) return;
        const std::string entry = name + hook;
        if (shown.find(hook) != shown.npos) text += entry + " ";
        if (entry == trigger) std::exchange(action, [] {})();
    }

    std::string text;
    std::string shown = "+.-?";
    bool silent = false;
    /// Entry of the trace, such as "a+". When this entry is recorded for the first time, `action` is called.
    std::string trigger;
    std::function<void()> action;
};

TreeTrace& Traced() {
    return Runtime::State<TreeTrace>();
}

/// Each update reads one letter of `plan`: s ends the task with success, f ends it with failure, and d calls
/// `Skip`. After any other letter, or at the end of the plan, the task continues.
class TracedAction final : public ActionTask {
public:
    FIELDS(TracedAction, n, plan)

    std::string n, plan;
    BoundParameter<int> count{this, "Count"};

private:
    void OnInit() override { Traced().Note(n, 'i'); }
    void OnExecute() override {
        mStep = 0;
        count.Set(count.Get() + 1);
        Traced().Note(n, '+');
    }
    void OnUpdate() override {
        Traced().Note(n, '.');
        const char step = mStep < plan.size() ? plan[mStep++] : ' ';
        if (step == 'd') Skip();
        if (step == 's' || step == 'f') End(step == 's');
        if (step == 's') Fail();
    }
    void OnStop() override { Traced().Note(n, '-'); }
    void OnForcedStop() override { Traced().Note(n, 'x'); }
    void OnPause() override { Traced().Note(n, 'p'); }

    size_t mStep = 0;
};

/// Each time the condition is checked, it reads the next letter of `plan`, and is true if that is a t. At the end of
/// the plan, the last letter is repeated.
class TracedCondition final : public ConditionTask {
public:
    FIELDS_AND_BASE(TracedCondition, ConditionTask, n, plan)

private:
    void OnEnter() override { Traced().Note(n, '('); }
    bool OnCheck() override {
        Traced().Note(n, '?');
        return !plan.empty() && plan[std::min(mStep++, plan.size() - 1)] == 't';
    }
    void OnLeave() override { Traced().Note(n, ')'); }

    std::string n, plan;
    size_t mStep = 0;
};

REGISTER_NODE(TracedAction)
REGISTER_NODE(TracedCondition)

std::string Act(const std::string& name, const std::string& plan = "") {
    return R"({"class": "TracedAction", "n": ")" + name + R"(", "plan": ")" + plan + "\"}";
}

std::string If(const std::string& name, const std::string& plan, const std::string& more = "") {
    return R"({"class": "TracedCondition", "n": ")" + name + R"(", "plan": ")" + plan + "\"" + more + "}";
}

std::string Over(const std::string& type, const std::vector<std::string>& children, const std::string& more = "") {
    std::string list;
    for (const std::string& child : children) list += (list.empty() ? "" : ", ") + child;
    return R"({"class": ")" + type + R"(", "children": [)" + list + "]" + more + "}";
}

std::string Nested(const std::string& name) {
    return R"({"class": "SubTree", "tree": ")" + name + "\"}";
}

const std::string kDynamic = R"(, "dynamic": true)";

std::string On(const std::string& condition) {
    return R"(, "condition": )" + condition;
}

class BehaviourTreeTest : public AssetTest {
protected:
    void SetUp() override {
        const auto graph = [](const std::string& root) { return R"({"repeat": true, "root": )" + root + "}"; };
        TestContent()
            .Bundle("trees.vessand")
            .Add("Data/Json/AI2_7", "tree", graph(Over("Parallel", {Act("a"), Nested("Middle")})))
            .Add("Data/Json/Middle", "tree", graph(Over("Sequence", {Act("m", "s"), Nested("Inner")})))
            .Add("Data/Json/Inner", "tree", graph(Act("n")))
            .Add("Data/Json/Loop", "tree", graph(Over("Sequence", {Act("l", "s"), Nested("Loop")})))
            .Write();
        StartAssets();
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.RegisterManager<AssetPoolManager>("global");
        managers.Init();
    }

    static std::string Template(const std::string& root, bool repeat = false) {
        return R"({"name": "Action", "components": [{"class": "Blackboard", "ints": {"Count": 0}},
            {"class": "TreeOwner", "graph": {"repeat": )" +
               std::string(repeat ? "true" : "false") + R"(, "root": )" + root + "}}]}";
    }
    static TreeOwner& Started(const std::string& root, bool repeat = false) {
        auto& owner = *ObjectTemplate::Parse(Template(root, repeat), "Action")->Instantiate().GetComponent<TreeOwner>();
        owner.StartTree();
        return owner;
    }
    /// Runs `count` ticks and returns the recorded entries, with a bar between ticks.
    static std::string Ticks(Ref<TreeOwner> owner, int count) {
        for (int i = 0; i < count && owner; ++i) {
            if (i > 0) Traced().text += "| ";
            owner->Tick();
        }
        return Taken();
    }
    static std::string Taken() { return std::exchange(Traced().text, {}); }
    static int Count(TreeOwner& owner) { return owner.GetBlackboard()->Get<int>("Count"); }
};

}  // namespace

TEST_F(BehaviourTreeTest, NodesFollowTheirRules) {
    using enum NodeStatus;
    const struct {
        std::string root, trace;
        NodeStatus status;
    } cases[] = {
        {Over("Sequence", {Act("a", "s"), Act("b", "-d"), Act("c", "s")}), "a+ a. a- b+ b. | b. c+ c. c- | ", Success},
        {Over("Sequence", {Act("a", "f"), Act("b")}), "a+ a. a- | | ", Failure},
        {Over("Sequence", {If("q", "tf"), Act("a")}), "q? a+ a. | a. | a. ", Running},
        {Over("Sequence", {If("q", "ttf"), Act("a")}, kDynamic), "q? a+ a. | q? a. | q? a- ", Failure},
        {Over("Selector", {If("q", "ft"), Act("a", "-f"), Act("b", "s")}), "q? a+ a. | a. a- b+ b. b- | ", Success},
        {Over("Selector", {If("q", "t", R"(, "invert": true)"), Act("a", "f")}), "q? a+ a. a- | | ", Failure},
        {Over("Selector", {Over("Sequence", {If("q", "ft"), Act("a", "-f")}), Act("b", "f"), Act("c")}, kDynamic),
         "q? b+ b. b- c+ c. | q? a+ a. c- | a. a- b+ b. b- c+ c. ", Running},
        {Over("Parallel", {Act("a", "f"), Act("b", "-s")}), "a+ a. a- b+ b. | b. b- | ", Failure},
        {Over("Parallel", {Act("a"), Act("b", "-s"), Act("c")}, R"(, "untilFirst": true)"),
         "a+ a. b+ b. c+ c. | a. b. b- a- c- | ", Success},
        {Over("BinarySelector", {Act("a"), Act("b", "--f")}, On(If("q", "ft"))), "q? b+ b. | b. | b. b- ", Failure},
        {Over("BinarySelector", {Act("a"), Act("b")}, On(If("q", "ftf")) + kDynamic),
         "q? b+ b. | q? b- a+ a. | q? a- b+ b. ", Running},
        {Over("Sequence", {Over("WaitUntil", {}, On(If("q", "ft"))), Act("a")}), "q? | q? a+ a. | a. ", Running},
        {R"({"class": "SubTree", "graph": {"root": )" + Act("a", "-s") + "}}", "a+ a. | a. a- | ", Success},
    };
    for (const auto& [root, trace, status] : cases) {
        TreeOwner& owner = Started(root);
        EXPECT_EQ(Ticks(&owner, 3), trace) << root;
        EXPECT_EQ(owner.RootStatus(), status) << root;
        EXPECT_EQ(owner.IsRunning(), status == Running) << root;
        owner.Object().DestroyImmediate();
        Taken();
    }
}

TEST_F(BehaviourTreeTest, HooksAreCalledInOrderDespiteRepeatsAndPauses) {
    Traced().shown = "i+-xp()";
    TreeOwner& owner = Started(Over("Sequence", {If("q", "t"), Act("a", "s"), Act("b", "-s"), Act("c", "f")}), true);
    EXPECT_EQ(Ticks(&owner, 3), "q( ai a+ a- bi b+ | b- ci c+ c- | q) ax bx cx q( a+ a- b+ ");

    RunFrames(2, 0.25f);
    owner.Pause();
    owner.Pause();
    RunFrames(4, 0.25f);
    EXPECT_EQ(Ticks(&owner, 1), "bp ");
    EXPECT_TRUE(owner.IsRunning());
    owner.StartTree();
    RunFrames(1, 0.25f);
    EXPECT_NEAR(static_cast<ActionTask*>(owner.Tree().GetAllNodes()[3]->GetTask())->ElapsedTime(), 0.75f, 1e-4f);

    owner.Stop();
    EXPECT_EQ(Taken(), "q) ax b- ");
    Traced().silent = true;
    BlackboardVariables& variables = *owner.GetBlackboard();
    variables.Add("A name too long for a short string", &owner);
    const auto run = [&] {
        variables.Remove("A name too long for a short string");
        variables.Add("A name too long for a short string", &owner);
        owner.StartTree();
        owner.Tick();
        owner.Stop();
    };
    EXPECT_EQ(AllocationsOf(run), 0u);
}

TEST_F(BehaviourTreeTest, AnyHookMayEndItsTree) {
    const std::function<void(TreeOwner&)> ends[] = {
        [](TreeOwner& owner) { owner.Stop(); },
        [](TreeOwner& owner) { owner.Object().DestroyImmediate(); },
        [](TreeOwner& owner) { owner.SetTree(CreationUtility::GetBehaviourTree(7)); },
        [](TreeOwner& owner) { owner.Tree().RecreateNodes(); },
    };
    const std::string root =
        Over("Parallel",
             {Act("a"), Over("BinarySelector", {Act("b"), Nested("Middle")}, On(If("q", "tf")) + kDynamic), Act("z")});
    Traced().shown = "i+.-(?";
    for (const auto& end : ends) {
        for (const char* hook : {"ai", "a+", "a.", "q(", "q?", "b+", "b-", "mi", "m.", "m-", "n+", "z."}) {
            const Ref<TreeOwner> owner = &Started(root);
            Traced().trigger = hook;
            Traced().action = [&] {
                end(*owner);
                Traced().text += "ENDED ";
            };
            const std::string trace = Ticks(owner, 3);
            ASSERT_NE(trace.find("ENDED"), trace.npos) << hook;
            EXPECT_EQ(trace.find_first_of("i+.-(?", trace.find("ENDED")), trace.npos) << hook << ": " << trace;
            EXPECT_EQ(std::ranges::count(trace, '+'), std::ranges::count(trace, '-')) << hook << ": " << trace;
        }
    }
}

TEST_F(BehaviourTreeTest, RestartDuringTickStartsInNextTick) {
    TreeOwner& owner = Started(Over("Sequence", {Act("a", "s"), Act("b", "s"), Act("c")}));
    Traced().trigger = "b.";
    Traced().action = [&] {
        owner.Stop();
        owner.StartTree();
        owner.Tick();
    };
    EXPECT_EQ(Ticks(&owner, 2), "a+ a. a- b+ b. b- | a+ a. a- b+ b. b- c+ c. ");
}

TEST_F(BehaviourTreeTest, ExceptionOnlyEndsItsTask) {
    const std::pair<const char*, const char*> cases[] = {
        {"a+", "a+ a- b+ b. | b. b- "}, {"a.", "a+ a. a- b+ b. | b. b- "}, {"a-", "a+ a. b+ b. | a. b. a- b- "}};
    for (const auto& [hook, trace] : cases) {
        TreeOwner& owner = Started(Over("Parallel", {Act("a"), Act("b")}));
        Traced().trigger = hook;
        Traced().action = [] { throw Error("broken"); };
        const std::string ticks = Ticks(&owner, 2);
        owner.Stop();
        EXPECT_EQ(ticks + Taken(), trace);
        EXPECT_EQ(TakeErrors().size(), 1u) << hook;
    }
}

TEST_F(BehaviourTreeTest, PooledTreeIsLikeNewForNextBot) {
    Traced().shown = "i-";
    CreationUtility::ReloadBT(7);
    const BehaviourTree* first = nullptr;
    for (int bot = 0; bot < 2; ++bot) {
        TreeOwner& owner = Started(Act("unused"));
        owner.SetTree(CreationUtility::GetBehaviourTree(7));
        owner.StartTree();
        EXPECT_EQ(Ticks(&owner, 2), "ai mi m- ni | ");
        EXPECT_EQ(Count(owner), 3) << "nested trees should share the blackboard";
        if (bot == 0) first = &owner.Tree();
        EXPECT_EQ(&owner.Tree(), first);

        CreationUtility::DeallocatedAllBT("any name", owner.PooledTree());
        EXPECT_EQ(Taken(), "a- n- ");
        EXPECT_TRUE(AssetPoolManager::Instance()->IsObjectInPool(AssetPool::BehaviourTree, "Data/Json/AI2_7",
                                                                 owner.PooledTree()));
    }
}

TEST_F(BehaviourTreeTest, TreeNestedInItselfFailsAndLogsOneError) {
    TreeOwner& owner = Started(Nested("Loop"), true);
    EXPECT_EQ(Ticks(&owner, 2), "l+ l. l- | l+ l. l- ");
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"Action(Clone): the nested tree \"Loop\" contains itself"});
}

TEST_F(BehaviourTreeTest, MalformedNodesBecomeFailingLeaves) {
    for (const std::string& broken :
         {std::string(R"({"class": "Nothing"})"), std::string("7"), Over("Sequence", {}), Over("WaitUntil", {}),
          Over("WaitUntil", {}, On(Act("x"))), Over("BinarySelector", {Act("x")}, On(If("q", "t")))}) {
        EXPECT_EQ(Ticks(&Started(Over("Selector", {broken, Act("a", "s")})), 1), "a+ a. a- ") << broken;
        const std::vector<std::string> errors = TakeErrors();
        ASSERT_EQ(errors.size(), 1u) << broken;
        EXPECT_NE(errors[0].find("root.children[0]"), std::string::npos) << errors[0];
    }
    const std::string sound =
        Template(Over("BinarySelector", {Act("a"), Nested("Inner")}, On(If("q", "tf")) + kDynamic));
    for (const std::string& text : MutationsOf(sound)) {
        const auto objects = ObjectTemplate::Parse(text, "Action");
        auto* owner = objects ? objects->Instantiate().GetComponent<TreeOwner>() : nullptr;
        if (!owner) continue;
        owner->StartTree();
        const std::string ticks = Ticks(owner, 2);
        owner->Stop();
        const std::string trace = ticks + Taken();
        EXPECT_EQ(std::ranges::count(trace, '+'), std::ranges::count(trace, '-')) << text;
    }
    TakeErrors();
}

TEST_F(BehaviourTreeTest, TreeElementsShowTasksParametersAndNestedFiles) {
    AssetUseCollector collector;
    const std::string root = Over("BinarySelector", {Act("a"), Nested("Inner")}, On(If("q", "t")));
    TreeOwner& owner = *ObjectTemplate::Parse(Template(root), "Action")->Instantiate().GetComponent<TreeOwner>();
    ASSERT_EQ(collector.uses.size(), 1u);
    EXPECT_EQ(collector.uses[0].path, "Data/Json/Inner");

    const auto top = BehaviourTree::GetTreeNoddeElementNoConnect(*owner.Tree().GetRootNodes().front());
    EXPECT_EQ(top->selfConnects.at(0)->reference->ClassName(), "TracedCondition");
    ASSERT_EQ(top->children.size(), 2u);
    EXPECT_EQ(top->children[0]->parent, top.get());
    EXPECT_EQ(top->children[0]->selfConnects.at(0)->selfConnects.at(0)->parameter->name, "Count");
    EXPECT_TRUE(top->children[1]->children.empty());

    const Json saved = TreeOwner::Fields().Write(&owner, {});
    EXPECT_EQ(Ticks(&Started(saved.Find("graph")->Find("root")->Print()), 1), "q? a+ a. ");
}

}  // namespace Quillory
