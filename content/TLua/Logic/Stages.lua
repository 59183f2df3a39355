-- The game is in one stage at a time. A stage may have these functions:
--   OnPrepare(ready, arguments)   before the switch, which happens in the frame after the call of `ready()`
--   OnEnter(...)                  with the arguments of the switch, or none if the player returns to the stage
--   OnExit()                      after the stage's windows were closed
Stages = {
    StartupStage = {},  -- the login
    MainStage = {},     -- the lobby
    LoadingStage = {},
    BattleStage = {},
    GuideStage = {},  -- a new player's first steps
}

-- The update screen stays visible behind the login. Hide it here, because the game doesn't.
function Stages.StartupStage.OnExit()
    local screen = SceneObject.Find("VersionUpdate")
    if screen then screen:SetActive(false) end
end

-- Called by the game when a stage is prepared, entered or left.
function StageManager.OnAction(action, name, ...)
    local stage = Stages[name] or {}
    if action == "OnPrepare" then
        local ready, arguments = ...
        if stage.OnPrepare then stage.OnPrepare(ready, arguments) else ready() end
        return
    end
    print(action, name)
    if action == "OnEnter" then
        -- At lower quality levels, fewer bones bend each part of a model in battles. The lobby always uses all of them.
        Util.GetManager("QualityLevelManager"):SetSkinWeigth(name, GlobalConst.CurQuality)
    end
    if stage[action] then stage[action](...) end
end
