-- The game is in one stage at a time. Each may have these functions:
--   OnPrepare(ready, arguments)   before the switch, which comes in the frame after `ready()` was called
--   OnEnter(...)                  with the arguments of the switch, or none when the player comes back to it
--   OnExit()                      its windows are gone by then
Stages = {
    StartupStage = {},  -- the login
    MainStage = {},     -- the lobby
    LoadingStage = {},
    BattleStage = {},
    GuideStage = {},    -- the first steps of a new player
}

-- The update screen stays behind the login, and nothing but the scripts takes it away.
function Stages.StartupStage.OnExit()
    local screen = SceneObject.Find("VersionUpdate")
    if screen then screen:SetActive(false) end
end

-- The game calls this for every stage.
function StageManager.OnAction(action, name, ...)
    local stage = Stages[name] or {}
    if action == "OnPrepare" then
        local ready, arguments = ...
        if stage.OnPrepare then stage.OnPrepare(ready, arguments) else ready() end
        return
    end
    print(action, name)
    if stage[action] then stage[action](...) end
end
