-- The range: pads in the scene "Yard" that start actions, and barrels that come back.
local Range = {name = "range", mode = 1, scene = 3, scoreless = true}

local SUMMON_BARREL = 16
local EVENT_DESTROYED = 69
local RETURN_SECONDS = 2

local places = {{-8, 0, 13}, {-4, 0, 16}, {0, 0, 13}, {4, 0, 16}, {8, 0, 13}}
local standing

local function SetUpBarrels()
    standing = #places
    for _, place in ipairs(places) do Offline.Summon(SUMMON_BARREL, place) end
end

function Range.OnRoom(room)
    return Offline.ListActors(room, {})
end

function Range.OnReady()
    SetUpBarrels()
    Battle.Listen(EVENT_DESTROYED, function()
        standing = standing - 1
        if standing == 0 then Battle.After(RETURN_SECONDS, SetUpBarrels) end
    end)
end

return Range
