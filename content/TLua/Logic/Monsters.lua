-- The monster modes: functions that their windows call, and windows that only scripts open.
Monsters = {}

local EVENT_PLAY_GUIDE = EventDefine.Quillory_ECS_UI_PvePlayUIGuide
local EVENT_ADVERT_OVER = EventDefine.Quillory_ECS_RewardAd_ShowComplete
local EVENT_HEALTH = EventDefine.Quillory_ECS_UI_HpChange
-- The sound of a hit on the player, and the minimum time between two such sounds in seconds.
local HURT, HURT_PAUSE = 35, 0.3

-- The sample game shows no adverts, and treats each one as watched immediately.
SDKManager = SDKManager or {}

function SDKManager.CheckNeedFetchAd(source) return true end

function SDKManager.FetchRewardAd(source, reward, count)
    Util.TriggerEvent(EVENT_ADVERT_OVER, source, type(reward) == "number" and reward or 0)
end

-- Closes all windows that pause the battle. Otherwise, the last scores wouldn't arrive.
local function CloseQuestions()
    for _, name in ipairs({"IngamePVERebirthWindow", "InGamePartsWindow", "InGamePartsWindow1", "IngamePVELuckyWheelWindow",
                           "PVEWeaponSelectWindow", "IngamePVEPauseWindow", "IngamePVEOpenShowWindow",
                           "IngamePVESkillUnlockWindow", "MonsterButtonsWindow"}) do
        Windows.Destroy(name)
    end
    TimeManager.PauseFightGameClient(false)
end

-- Plays a sound when the player is hit. In these modes the server doesn't report the hits, only the remaining health.
local function SoundHurts()
    local current = Battle.current
    local health, soundedAt, player = 0, 0
    for _, actor in ipairs(current.room.actorInfoList) do
        if actor.actorBaseData.id == current.match.playerId then player = actor.index end
    end
    Battle.Listen(EVENT_HEALTH, function(_, event)
        -- If `bParam` is false, the event is about the shield, not the health.
        if event.iParam ~= player or not event.bParam then return end
        local now = Time.realtimeSinceStartup
        if event.iParam3 < health and now - soundedAt >= HURT_PAUSE then
            soundedAt = now
            Util.PlaySoundByClipID(HURT)
        end
        health = event.iParam3
    end)
end

Monsters.horde = {name = "monsters", scene = 112, needsServer = true, OnLoaded = SoundHurts, OnOver = CloseQuestions}
Monsters.defence = {name = "mode4", scene = 104, needsServer = true, OnLoaded = SoundHurts, OnOver = CloseQuestions}

-- The game opens this mode's other windows on its own: `loadPrefabIndex` in the mode's row lists them.
function Monsters.horde.OnReady()
    Windows.Show("MonsterButtonsWindow")
end

function Monsters.defence.OnReady()
    local time, _, players = IngameWindowSerializer.IngameModelSerialize()
    Windows.Show("IngameGuardPVEWindow", players, time)
    Windows.Show("InGamePartsWindow1")
    -- With the setting "autoplay", nobody would choose a weapon.
    if Util.GetTestSettings() == "" then Windows.Show("PVEWeaponSelectWindow") end
end

local Buttons = Windows.Define("MonsterButtonsWindow")

function Buttons:OnCreateView()
    self:OnClick("Pause", function() Windows.Show("IngamePVEPauseWindow") end)
    self:OnClick("Help", function()
        TimeManager.PauseFightGame(true)
        Windows.Show("IngamePVEOpenShowWindow")
        Util.TriggerEvent(EVENT_PLAY_GUIDE)
    end)
end

-- Called by the game after the opening sequence.
function LuaHelper_NewbieAutoMatch()
    TimeManager.PauseFightGame(false)
end

local Tip = Windows.Define("CommonTipsPopup")

function Tip:OnCreateView()
    self:OnClick("Close", function() self:Hide() end)
end

function Tip:OnShow(kind, skillId, anchor)
    self:Get("Tip").transform.position = anchor.position
    self:Get("Tip/Bubble/Text", "Text").text = Util.GetSkillDesc(skillId, 1)
end
