-- The shooting range in the scene "Yard". It has pads that trigger actions, barrels that reappear after they are
-- destroyed, and a dummy behind each wall.
local Range = {name = "range", scene = 3, scoreless = true, endless = true}

local SUMMON_BARREL, SUMMON_DUMMY = 16, 20
local EVENT_DESTROYED = EventDefine.Quillory_ECS_UI_EntityDestory
local RETURN_SECONDS = 2

local barrels = {{-8, 0, 13}, {-4, 0, 16}, {0, 0, 13}, {4, 0, 16}, {8, 0, 13}}
local dummies = {{-8, 0, 9.5}, {8, 0, 9.5}}

-- Summons all barrels or all dummies. They are summoned again once all of them have been destroyed.
local function SetUp(action, places, yaw)
    places.standing = #places
    for _, place in ipairs(places) do Offline.Summon(action, place, yaw) end
end

function Range.OnRoom(room)
    return Offline.ListActors(room, {})
end

function Range.OnReady()
    SetUp(SUMMON_BARREL, barrels)
    SetUp(SUMMON_DUMMY, dummies, 180)
    -- The event contains the camp of the destroyed object. For barrels, which have none, it is 0.
    Battle.Listen(EVENT_DESTROYED, function(_, event)
        local action, places, yaw = SUMMON_BARREL, barrels
        if event.iParam ~= 0 then action, places, yaw = SUMMON_DUMMY, dummies, 180 end
        places.standing = places.standing - 1
        if places.standing == 0 then Battle.After(RETURN_SECONDS, function() SetUp(action, places, yaw) end) end
    end)
end

return Range
