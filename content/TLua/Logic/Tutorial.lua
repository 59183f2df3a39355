-- The tutorial. Its steps are the rows of GuideInfo; what they show stands in the template of "IngameGuideWindow" and
-- below "Tutorial" in the scene "Yard".
local Tutorial = {name = "tutorial", scene = 1, endless = true}

local PASSED = "Tutorial_Passed"
local WHOLE_TUTORIAL = 1
-- It has a scope.
local TRAINING_RIFLE = 3000101

GuideManager = GuideManager or {}

-- The game tells each step that has ended, and at last the whole.
function GuideManager.SavePass(step, skipped)
    if step == WHOLE_TUTORIAL then Util.SetPersistenceString(PASSED, skipped and "skipped" or "played") end
end

function Tutorial.IsDone()
    return Util.GetPersistenceString(PASSED, "") ~= ""
end

function Tutorial.OnRoom(room)
    return Offline.ListActors(room, {{name = Lang("newbie_robot"), camp = 2}}, TRAINING_RIFLE)
end

function Tutorial.OnLoaded()
    SceneObject.Find("Pads"):SetActive(false)
end

return Tutorial
