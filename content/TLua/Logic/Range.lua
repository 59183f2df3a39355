-- The shooting range in the scene "Yard". It has pads that start actions, barrels that return after they are destroyed,
-- and a dummy behind each wall.
local Range = {name = "range", scene = 3, scoreless = true, endless = true}

local SUMMON_BARREL, SUMMON_DUMMY = 16, 20
local EVENT_DESTROYED = EventDefine.Quillory_ECS_UI_EntityDestory
local RETURN_SECONDS = 2

local barrels = {{-8, 0, 13}, {-4, 0, 16}, {0, 0, 13}, {4, 0, 16}, {8, 0, 13}}
local dummies = {{-8, 0, 9.5}, {8, 0, 9.5}}

-- Summons all objects of one type. Once all of them are destroyed, they return together.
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
    -- Barrels have no camp, so they report 0.
    Battle.Listen(EVENT_DESTROYED, function(_, told)
        local action, places, yaw = SUMMON_BARREL, barrels
        if told.iParam ~= 0 then action, places, yaw = SUMMON_DUMMY, dummies, 180 end
        places.standing = places.standing - 1
        if places.standing == 0 then Battle.After(RETURN_SECONDS, function() SetUp(action, places, yaw) end) end
    end)
end

return Range
