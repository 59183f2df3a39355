/*
 * Runs small behaviour trees, built from JSON text, and compares the callbacks of their tasks with
 * an expected trace. `Act`, `If` and `Composite` write the JSON of a tree, `Template` puts it into
 * an object with a blackboard, and `Started` instantiates and starts that object. The tasks then
 * report to the shared `TreeTrace`, whose text `Ticks` and `Taken` return and clear. A test can
 * also hook into a callback with `CallAt`, to stop, destroy or replace the tree while its nodes
 * are running. The later tests cover pooling, malformed input, asset use and saving.
 */
#include "actions/tree/CreationUtility.h"
#include "actions/tree/TreeOwner.h"
#include "assets/pools/AssetPoolManager.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/strings/StringFunctions.h"
#include "engine/content/AssetUseCollector.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

namespace {

/// Records which callbacks of the tasks are called. Each entry consists of the task's name and the callback, such as
/// "a.update". "start" stands for `OnExecute`, and "abort" for `OnForcedStop`.
struct TreeTrace {
    // The entry is added before `action` runs, so whatever the action causes comes after it in the
    // trace. The trigger is compared even if the callback isn't in `shown`.
    void Note(const std::string& name, const std::string& hook) {
        if (silent) return;
        const std::string entry = name + "." + hook;
        if (shown.contains(hook)) text += entry + " ";
        // Replace the action before calling it: it may cause the same entry again, or throw, and
        // must still run only once. Each entry contains a dot, so the empty default trigger never
        // matches.
        if (entry == trigger) std::exchange(action, [] {})();
    }

    std::string text;
    /// Callbacks that are recorded.
    std::set<std::string> shown = {"start", "update", "stop", "check"};
    // Makes `Note` return before it builds the entry, so that recording doesn't count as an
    // allocation of the tree.
    bool silent = false;
    /// See `CallAt`.
    std::string trigger;
    std::function<void()> action;
};

// Tests change `shown` and `silent` without restoring them, so each test relies on starting with a
// new trace.
TreeTrace& Traced() {
    return Runtime::State<TreeTrace>();
}

/// Each update carries out the next word of `plan`, such as "continue succeed": "succeed" and "fail" end the task, and
/// "skip" calls `Skip`. After any other word, or at the end of the plan, the task continues.
class TracedAction final : public ActionTask {
public:
    FIELDS(TracedAction, n, plan)

    std::string n, plan;
    // Bound to the blackboard variable "Count", which `Template` declares with the value 0.
    BoundParameter<int> count{this, "Count"};

private:
    // Splits the plan here rather than in `OnExecute`, because this callback comes only once for
    // each task, while the task may start many times.
    void OnInit() override {
        mSteps = SplitText(plan, " ");
        Traced().Note(n, "init");
    }
    void OnExecute() override {
        // Each start carries out the plan from its first word again.
        mStep = 0;
        count.Set(count.Get() + 1);
        Traced().Note(n, "start");
    }
    void OnUpdate() override {
        // Comes before the step: if the hooked action throws here, the step isn't carried out.
        Traced().Note(n, "update");
        if (mStep == mSteps.size()) return;
        // Moves on before the step is carried out, so each update uses exactly one word. With
        // "continue fail", the first update does nothing, and the second one fails.
        const std::string& step = mSteps[mStep++];
        if (step == "skip") Skip();
        if (step == "fail") Fail();
        if (step == "succeed") {
            Succeed();
            // Has no effect, because the task has already ended.
            Fail();
        }
    }
    void OnStop() override { Traced().Note(n, "stop"); }
    void OnForcedStop() override { Traced().Note(n, "abort"); }
    void OnPause() override { Traced().Note(n, "pause"); }

    std::vector<std::string> mSteps;
    size_t mStep = 0;
};

/// `plan` contains the result of each check, such as "true false". At the end of the plan, the last result is repeated.
class TracedCondition final : public ConditionTask {
public:
    // The fields of the base class are needed too: "invert", for example, isn't declared here, but
    // a test sets it.
    FIELDS_AND_BASE(TracedCondition, ConditionTask, n, plan)

private:
    void OnInit() override { mResults = SplitText(plan, " "); }
    void OnEnter() override { Traced().Note(n, "enter"); }
    bool OnCheck() override {
        Traced().Note(n, "check");
        // The index stops at the last result: "true false" gives true, false, false and so on. An
        // empty list gives false.
        return !mResults.empty() && mResults[std::min(mStep++, mResults.size() - 1)] == "true";
    }
    void OnLeave() override { Traced().Note(n, "leave"); }

    std::string n, plan;
    std::vector<std::string> mResults;
    // Unlike in `TracedAction`, this isn't set back when the tree restarts, so the plan continues
    // where it was.
    size_t mStep = 0;
};

// The JSON texts below refer to both tasks by these class names.
REGISTER_NODE(TracedAction)
REGISTER_NODE(TracedCondition)

std::string Act(const std::string& name, const std::string& plan = "") {
    // For example, `Act("a", "fail")` returns {"class": "TracedAction", "n": "a", "plan": "fail"}.
    // Nothing is escaped, so the arguments must not contain quotes.
    return R"({"class": "TracedAction", "n": ")" + name + R"(", "plan": ")" + plan + "\"}";
}

// `more` is added directly after the plan, so it must start with a comma, as in `, "invert":
// true`.
std::string If(const std::string& name, const std::string& plan, const std::string& more = "") {
    return R"({"class": "TracedCondition", "n": ")" + name + R"(", "plan": ")" + plan + "\"" + more + "}";
}

std::string Composite(const std::string& type, const std::vector<std::string>& children, const std::string& more = "") {
    std::string list;
    // The list is still empty before the first child, so only later children get a comma in front.
    for (const std::string& child : children) list += (list.empty() ? "" : ", ") + child;
    return R"({"class": ")" + type + R"(", "children": [)" + list + "]" + more + "}";
}

// Takes the name without its folder: "Inner" refers to the asset "Data/Json/Inner".
std::string Nested(const std::string& name) {
    return R"({"class": "SubTree", "tree": ")" + name + "\"}";
}

// Additional fields for `Composite`.

const std::string kDynamic = R"(, "dynamic": true)";

// `condition` is the JSON of a task, usually from `If`. The result can be followed by `kDynamic`,
// because both start with a comma.
std::string WithCondition(const std::string& condition) {
    return R"(, "condition": )" + condition;
}

class BehaviourTreeTest : public AssetTest {
protected:
    void SetUp() override {
        const auto graph = [](const std::string& root) { return R"({"repeat": true, "root": )" + root + "}"; };
        // "AI2_7" contains "Middle", which contains "Inner", so one tree covers two levels of
        // nesting. "Loop" contains itself.
        TestContent()
            .Bundle("trees.vessand")
            .Add("Data/Json/AI2_7", "tree", graph(Composite("Parallel", {Act("a"), Nested("Middle")})))
            .Add("Data/Json/Middle", "tree", graph(Composite("Sequence", {Act("m", "succeed"), Nested("Inner")})))
            .Add("Data/Json/Inner", "tree", graph(Act("n")))
            .Add("Data/Json/Loop", "tree", graph(Composite("Sequence", {Act("l", "succeed"), Nested("Loop")})))
            .Write();
        // The bundle has to be written before the assets are started.
        StartAssets();
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.RegisterManager<AssetPoolManager>("global");
        managers.Init();
    }

    static std::string Template(const std::string& root, bool repeat = false) {
        // Declares "Count" as 0 for each new object, so the number of started tasks is counted
        // separately for each owner.
        return R"({"name": "Action", "components": [{"class": "Blackboard", "ints": {"Count": 0}},
            {"class": "TreeOwner", "graph": {"repeat": )" +
               std::string(repeat ? "true" : "false") + R"(, "root": )" + root + "}}]}";
    }
    static TreeOwner& Started(const std::string& root, bool repeat = false) {
        auto& owner = *ObjectTemplate::Parse(Template(root, repeat), "Action")->Instantiate().GetComponent<TreeOwner>();
        // This only prepares the run. No node is executed before the first tick.
        owner.StartTree();
        return owner;
    }
    /// Runs `count` ticks and returns the recorded entries, with a bar between ticks.
    static std::string Ticks(Ref<TreeOwner> owner, int count) {
        // `owner` is a `Ref`, so the loop ends if a callback destroys the object during a tick.
        for (int i = 0; i < count && owner; ++i) {
            // A bar is added even if a tick records nothing: three ticks of a tree that ends in
            // the first one give "... | | ".
            if (i > 0) Traced().text += "| ";
            owner->Tick();
        }
        return Taken();
    }
    static std::string Taken() { return std::exchange(Traced().text, {}); }
    /// Calls `action` as soon as the trace contains this entry, such as "a.start". Only calls it once.
    static void CallAt(const std::string& entry, std::function<void()> action) {
        Traced().trigger = entry;
        Traced().action = std::move(action);
    }
    /// Returns how many more starts than stops the trace contains.
    static int StartsWithoutStop(const std::string& trace) {
        // "a.start b.start b.stop" gives 1. Both callbacks must be in `shown`, or the difference
        // means nothing.
        int count = 0;
        for (const std::string& entry : SplitText(trace, " ")) {
            if (entry.ends_with(".start")) ++count;
            if (entry.ends_with(".stop")) --count;
        }
        return count;
    }
    /// Runs a new tree for three ticks. Expects these callbacks, with a bar between ticks, and the final status.
    static void ExpectTrace(const std::string& root, const std::string& trace, NodeStatus status) {
        TreeOwner& owner = Started(root);
        EXPECT_EQ(Ticks(&owner, 3), trace) << root;
        EXPECT_EQ(owner.RootStatus(), status) << root;
        // A tree that doesn't repeat is stopped by the tick in which it ends, so only an
        // unfinished one is still running.
        EXPECT_EQ(owner.IsRunning(), status == NodeStatus::Running) << root;
        // Destroying the object stops tasks that are still running. Discard their entries
        // afterwards, or they would appear in the next trace.
        owner.Object().DestroyImmediate();
        Taken();
    }
    /// Runs a new tree, and ends it as soon as the trace contains `hook`. Expects no further callback, and that each
    /// task that was started has stopped.
    static void ExpectNoCallbackAfterEnd(const std::string& root, const std::string& hook,
                                         const std::function<void(TreeOwner&)>& end) {
        // A `Ref`, because `end` may destroy the object before `Ticks` returns.
        const Ref<TreeOwner> owner = &Started(root);
        CallAt(hook, [&] {
            end(*owner);
            // Added after `end` has returned, so the "stop" entries that it causes come before the
            // mark.
            Traced().text += "ENDED ";
        });
        const std::string trace = Ticks(owner, 3);
        // Without this check, a hook that is never reached would let the test pass.
        ASSERT_NE(trace.find("ENDED"), trace.npos);
        // Callback entries contain a dot, but the bars between ticks don't. Any dot after the mark
        // is therefore a callback that came too late.
        EXPECT_EQ(trace.find('.', trace.find("ENDED")), trace.npos) << trace;
        EXPECT_EQ(StartsWithoutStop(trace), 0) << trace;
    }
    /// Returns how many tasks have been started so far. Each one increases the variable "Count".
    static int Count(TreeOwner& owner) { return owner.GetBlackboard()->Get<int>("Count"); }
};

}  // namespace

// In the following tests, `Act` creates a task with a name, and says what it does in each update. `If` does the same
// for the checks of a condition.

TEST_F(BehaviourTreeTest, SequenceRunsChildrenUntilOneFails) {
    // "b" is skipped in its second update: "c" starts in the same tick, and `OnStop` isn't called
    // for "b".
    ExpectTrace(Composite("Sequence", {Act("a", "succeed"), Act("b", "continue skip"), Act("c", "succeed")}),
                "a.start a.update a.stop b.start b.update | b.update c.start c.update c.stop | ", NodeStatus::Success);
    ExpectTrace(Composite("Sequence", {Act("a", "fail"), Act("b")}), "a.start a.update a.stop | | ",
                NodeStatus::Failure);
}

TEST_F(BehaviourTreeTest, OnlyDynamicSequenceChecksConditionsAgain) {
    // The second result of "q" is never used, because a sequence that isn't dynamic continues
    // directly with "a".
    ExpectTrace(Composite("Sequence", {If("q", "true false"), Act("a")}),
                "q.check a.start a.update | a.update | a.update ", NodeStatus::Running);
    // The first check comes from running the child, the other two from testing it again. The third
    // is false, so "a" is stopped without another update.
    ExpectTrace(Composite("Sequence", {If("q", "true true false"), Act("a")}, kDynamic),
                "q.check a.start a.update | q.check a.update | q.check a.stop ", NodeStatus::Failure);
}

TEST_F(BehaviourTreeTest, SelectorRunsChildrenUntilOneSucceeds) {
    ExpectTrace(Composite("Selector", {If("q", "false true"), Act("a", "continue fail"), Act("b", "succeed")}),
                "q.check a.start a.update | a.update a.stop b.start b.update b.stop | ", NodeStatus::Success);
    // "invert" turns the result of "q" into a failure, so the selector goes on to "a".
    ExpectTrace(Composite("Selector", {If("q", "true", R"(, "invert": true)"), Act("a", "fail")}),
                "q.check a.start a.update a.stop | | ", NodeStatus::Failure);
}

TEST_F(BehaviourTreeTest, DynamicSelectorTriesEarlierChildrenAgain) {
    const std::string first = Composite("Sequence", {If("q", "false true"), Act("a", "continue fail")});
    // In the second tick, the first child is reset and now succeeds in starting "a", so the
    // selector goes back to it and stops "c". This also resets "b", which is why "b" can start
    // again in the third tick, when "a" fails.
    ExpectTrace(Composite("Selector", {first, Act("b", "fail"), Act("c")}, kDynamic),
                "q.check b.start b.update b.stop c.start c.update | q.check a.start a.update c.stop | a.update a.stop "
                "b.start b.update b.stop c.start c.update ",
                NodeStatus::Running);
}

TEST_F(BehaviourTreeTest, ParallelRunsChildrenUntilAllOrFirstHaveEnded) {
    // The failure of "a" doesn't stop "b", but it decides the result once both have ended.
    ExpectTrace(Composite("Parallel", {Act("a", "fail"), Act("b", "continue succeed")}),
                "a.start a.update a.stop b.start b.update | b.update b.stop | ", NodeStatus::Failure);
    // "b" ends first in the second tick. "a" has already had its update by then, but "c" is
    // stopped before its turn.
    ExpectTrace(Composite("Parallel", {Act("a"), Act("b", "continue succeed"), Act("c")}, R"(, "untilFirst": true)"),
                "a.start a.update b.start b.update c.start c.update | a.update b.update b.stop a.stop c.stop | ",
                NodeStatus::Success);
}

TEST_F(BehaviourTreeTest, BinarySelectorChoosesChildByCondition) {
    // The condition is false, so the second child runs, and its failure becomes the result of the
    // node.
    ExpectTrace(Composite("BinarySelector", {Act("a"), Act("b", "continue continue fail")},
                          WithCondition(If("q", "false true"))),
                "q.check b.start b.update | b.update | b.update b.stop ", NodeStatus::Failure);
    // Only a dynamic one checks the condition again.
    ExpectTrace(
        Composite("BinarySelector", {Act("a"), Act("b")}, WithCondition(If("q", "false true false")) + kDynamic),
        "q.check b.start b.update | q.check b.stop a.start a.update | q.check a.stop b.start b.update ",
        NodeStatus::Running);
}

TEST_F(BehaviourTreeTest, WaitUntilDelaysNextChild) {
    // A false condition keeps the node running instead of failing, so the sequence waits. "a"
    // starts in the tick in which the check succeeds.
    ExpectTrace(Composite("Sequence", {Composite("WaitUntil", {}, WithCondition(If("q", "false true"))), Act("a")}),
                "q.check | q.check a.start a.update | a.update ", NodeStatus::Running);
}

TEST_F(BehaviourTreeTest, SubTreeRunsItsGraph) {
    // Here the graph is part of the node itself instead of being loaded from an asset.
    ExpectTrace(R"({"class": "SubTree", "graph": {"root": )" + Act("a", "continue succeed") + "}}",
                "a.start a.update | a.update a.stop | ", NodeStatus::Success);
}

/// The sequence fails at its third task, "c".
const std::string kFailingSequence =
    Composite("Sequence", {If("q", "true"), Act("a", "succeed"), Act("b", "continue succeed"), Act("c", "fail")});

TEST_F(BehaviourTreeTest, RepeatedTreeResetsAllTasks) {
    Traced().shown = {"init", "start", "stop", "abort", "pause", "enter", "leave"};
    TreeOwner& owner = Started(kFailingSequence, /*repeat=*/true);
    // The sequence fails in the second tick, and restarts in the third. "abort" is called when a task is reset that has
    // already ended.
    EXPECT_EQ(Ticks(&owner, 3),
              "q.enter a.init a.start a.stop b.init b.start | b.stop c.init c.start c.stop | q.leave a.abort b.abort "
              "c.abort q.enter a.start a.stop b.start ");
    // "b" was still running, so it gets "stop". "a" had already ended, so it gets "abort". "c"
    // hasn't run since the last reset and gets nothing.
    owner.Stop();
    EXPECT_EQ(Taken(), "q.leave a.abort b.stop ");
}

TEST_F(BehaviourTreeTest, TimeOfPauseDoesNotCount) {
    Traced().shown = {"pause"};
    TreeOwner& owner = Started(kFailingSequence);
    Ticks(&owner, 1);
    // Pause the running task "b" after 0.5 s.
    RunFrames(2, 0.25f);
    owner.Pause();
    // The second call must do nothing. Otherwise, "pause" would be recorded twice, and the start
    // of the pause would move.
    owner.Pause();
    RunFrames(4, 0.25f);
    // A paused tree ignores the tick. Only "b" is told about the pause, because "a" has ended and
    // "c" hasn't started.
    EXPECT_EQ(Ticks(&owner, 1), "b.pause ");
    EXPECT_TRUE(owner.IsRunning());
    // Resumes the paused tree instead of starting it again.
    owner.StartTree();
    RunFrames(1, 0.25f);
    // The nodes are the sequence, "q", "a", "b" and "c".
    const Task* b = owner.Tree().GetAllNodes()[3]->GetTask();
    // 0.5 s before the pause and 0.25 s after it make 0.75 s. The four frames in between, 1 s in
    // total, are left out.
    EXPECT_NEAR(static_cast<const ActionTask*>(b)->ElapsedTime(), 0.75f, 1e-4f);
}

TEST_F(BehaviourTreeTest, RunningTreeAgainAllocatesNothing) {
    TreeOwner& owner = Started(kFailingSequence);
    // The first run may allocate: it initializes "q", "a" and "b", which split their plans. The
    // measured runs get no further than "b" either.
    Ticks(&owner, 1);
    owner.Stop();
    Traced().silent = true;
    BlackboardVariables& variables = *owner.GetBlackboard();
    // Added once before measuring, so that `run` can only remove and add a variable that has
    // existed before.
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
    // The nested tree "Middle" (see `SetUp`) runs the tasks "m" and "n".
    const std::string root = Composite("Parallel", {Act("a"),
                                                    Composite("BinarySelector", {Act("b"), Nested("Middle")},
                                                              WithCondition(If("q", "true false")) + kDynamic),
                                                    Act("z")});
    Traced().shown = {"init", "start", "update", "stop", "enter", "check"};
    // "q" is true in the first tick, so "b" runs. In the second it is false: "b" stops, and
    // "Middle" runs "m" and then "n". The hooks therefore cover both ticks and the nested trees.
    for (const char* hook : {"a.init", "a.start", "a.update", "q.enter", "q.check", "b.start", "b.stop", "m.init",
                             "m.update", "m.stop", "n.start", "z.update"}) {
        SCOPED_TRACE(hook);
        ExpectNoCallbackAfterEnd(root, hook, [](TreeOwner& owner) { owner.Stop(); });
        // The tree is destroyed during its own tick. `Tick` holds the nodes in a `shared_ptr`, so
        // they outlive it.
        ExpectNoCallbackAfterEnd(root, hook, [](TreeOwner& owner) { owner.Object().DestroyImmediate(); });
        ExpectNoCallbackAfterEnd(root, hook,
                                 [](TreeOwner& owner) { owner.SetTree(CreationUtility::GetBehaviourTree(7)); });
        // The new nodes aren't started, so they must not cause callbacks in the remaining ticks.
        ExpectNoCallbackAfterEnd(root, hook, [](TreeOwner& owner) { owner.Tree().RecreateNodes(); });
    }
}

TEST_F(BehaviourTreeTest, RestartDuringTickStartsInNextTick) {
    TreeOwner& owner = Started(Composite("Sequence", {Act("a", "succeed"), Act("b", "succeed"), Act("c")}));
    // The restart doesn't clear `stopped`, which only the next tick does, so the current tick
    // still ends here. The nested call of `Tick` has no effect, because the tree is already
    // ticking.
    CallAt("b.update", [&] {
        owner.Stop();
        owner.StartTree();
        owner.Tick();
    });
    EXPECT_EQ(Ticks(&owner, 2),
              "a.start a.update a.stop b.start b.update b.stop | a.start a.update a.stop b.start b.update b.stop "
              "c.start c.update ");
}

TEST_F(BehaviourTreeTest, ExceptionOnlyEndsItsTask) {
    // The callback that throws the exception, and the expected trace. The task "b" must always continue.
    const std::pair<const char*, const char*> cases[] = {
        {"a.start", "a.start a.stop b.start b.update | b.update b.stop "},
        {"a.update", "a.start a.update a.stop b.start b.update | b.update b.stop "},
        {"a.stop", "a.start a.update b.start b.update | a.update b.update a.stop b.stop "}};
    for (const auto& [hook, trace] : cases) {
        TreeOwner& owner = Started(Composite("Parallel", {Act("a"), Act("b")}));
        // The exception leaves `Note` and therefore the callback itself. It is thrown only once,
        // because `Note` has already replaced the action.
        CallAt(hook, [] { throw Error("broken"); });
        const std::string ticks = Ticks(&owner, 2);
        // In the last case, "a.stop" is only reached here, so the exception is thrown while the
        // tree is being stopped. "b" must still stop.
        owner.Stop();
        EXPECT_EQ(ticks + Taken(), trace);
        EXPECT_EQ(TakeErrors().size(), 1u) << hook;
    }
}

TEST_F(BehaviourTreeTest, PooledTreeIsLikeNewForNextBot) {
    Traced().shown = {"init", "stop"};
    // Tree 7 is "AI2_7" (see `SetUp`): it runs "a" and, in nested trees, "m" and then "n".
    CreationUtility::ReloadBT(7);
    const BehaviourTree* first = nullptr;
    for (int bot = 0; bot < 2; ++bot) {
        TreeOwner& owner = Started(Act("unused"));
        owner.SetTree(CreationUtility::GetBehaviourTree(7));
        owner.StartTree();
        // "init" is expected for the second bot too, although the tree is reused. This shows that
        // its tasks were replaced by new ones.
        EXPECT_EQ(Ticks(&owner, 2), "a.init m.init m.stop n.init | ");
        // Each task adds 1 to this variable when it starts.
        EXPECT_EQ(Count(owner), 3) << "nested trees should share the blackboard";
        if (bot == 0) first = &owner.Tree();
        EXPECT_EQ(&owner.Tree(), first) << "the second bot should reuse the tree of the first";

        // The tree is still running when it is given back, so "a" and "n" have to be stopped. "m"
        // has already ended.
        CreationUtility::DeallocatedAllBT("any name", owner.PooledTree());
        EXPECT_EQ(Taken(), "a.stop n.stop ");
        EXPECT_TRUE(AssetPoolManager::Instance()->IsObjectInPool(AssetPool::BehaviourTree, "Data/Json/AI2_7",
                                                                 owner.PooledTree()));
    }
}

TEST_F(BehaviourTreeTest, TreeNestedInItselfFailsAndLogsOneError) {
    TreeOwner& owner = Started(Nested("Loop"), true);
    // The inner "Loop" fails, and so does the sequence around it. The outer tree repeats, so "l"
    // starts again in the second tick, but the error isn't logged again.
    EXPECT_EQ(Ticks(&owner, 2), "l.start l.update l.stop | l.start l.update l.stop ");
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"Action(Clone): the nested tree \"Loop\" contains itself"});
}

TEST_F(BehaviourTreeTest, MalformedNodesBecomeFailingLeaves) {
    // In this order: an unknown class, a number instead of a node, a sequence without children, a
    // missing condition, an action used as condition, and one child where two are needed.
    for (const std::string& broken :
         {std::string(R"({"class": "Nothing"})"), std::string("7"), Composite("Sequence", {}),
          Composite("WaitUntil", {}), Composite("WaitUntil", {}, WithCondition(Act("x"))),
          Composite("BinarySelector", {Act("x")}, WithCondition(If("q", "true")))}) {
        // The broken node fails, so the selector goes on to "a" in the same tick.
        EXPECT_EQ(Ticks(&Started(Composite("Selector", {broken, Act("a", "succeed")})), 1), "a.start a.update a.stop ")
            << broken;
        const std::vector<std::string> errors = TakeErrors();
        ASSERT_EQ(errors.size(), 1u) << broken;
        // The message must say where the node is. It is the first child of the root.
        EXPECT_NE(errors[0].find("root.children[0]"), std::string::npos) << errors[0];
    }
}

TEST_F(BehaviourTreeTest, StartedTasksOfDamagedTreeAlsoStop) {
    // The undamaged tree switches from "a" to the nested tree in the second tick, so tasks are
    // stopped both by the switch and at the end.
    const std::string sound = Template(
        Composite("BinarySelector", {Act("a"), Nested("Inner")}, WithCondition(If("q", "true false")) + kDynamic));
    for (const std::string& text : MutationsOf(sound)) {
        const auto objects = ObjectTemplate::Parse(text, "Action");
        auto* owner = objects ? objects->Instantiate().GetComponent<TreeOwner>() : nullptr;
        // Some of the changed texts can't be parsed or no longer contain a `TreeOwner`.
        if (!owner) continue;
        owner->StartTree();
        const std::string ticks = Ticks(owner, 2);
        owner->Stop();
        // Some tasks only stop in `Stop`, so its entries have to be counted together with those of
        // the ticks.
        const std::string trace = ticks + Taken();
        EXPECT_EQ(StartsWithoutStop(trace), 0) << text;
    }
    // Damaged texts may log errors. They don't matter here, so they are discarded.
    TakeErrors();
}

/// Runs "a" or a nested tree.
const std::string kSelector = Composite("BinarySelector", {Act("a"), Nested("Inner")}, WithCondition(If("q", "true")));

TEST_F(BehaviourTreeTest, NestedTreeCountsAsUsedAsset) {
    const AssetUseCollector collector;
    // The tree is never started: the use is reported although no node has run.
    ObjectTemplate::Parse(Template(kSelector), "Action")->Instantiate();
    ASSERT_EQ(collector.uses.size(), 1u);
    EXPECT_EQ(collector.uses[0].path, "Data/Json/Inner");
}

TEST_F(BehaviourTreeTest, TreeElementsShowTasksAndParameters) {
    const auto top = BehaviourTree::GetTreeNoddeElementNoConnect(*Started(kSelector).Tree().GetRootNodes().front());
    // For the root, `selfConnects` holds its condition, because that is the node's task.
    EXPECT_EQ(top->selfConnects.at(0)->reference->ClassName(), "TracedCondition");
    ASSERT_EQ(top->children.size(), 2u);
    EXPECT_EQ(top->children[0]->parent, top.get());
    // The path leads from the leaf to its task, and from there to the task's parameter.
    EXPECT_EQ(top->children[0]->selfConnects.at(0)->selfConnects.at(0)->parameter->name, "Count");
    // The second child is the nested tree. Its nodes aren't part of the elements.
    EXPECT_TRUE(top->children[1]->children.empty());
}

TEST_F(BehaviourTreeTest, SavedTreeCanBeLoadedAndRun) {
    const Json saved = TreeOwner::Fields().Write(&Started(kSelector), {});
    // Only the root is taken from the saved JSON, and `Started` puts it into a new object.
    EXPECT_EQ(Ticks(&Started(saved.Find("graph")->Find("root")->Print()), 1), "q.check a.start a.update ");
}

}  // namespace Quillory
