-- What the windows of the monster mode ask of the scripts, and those of them that only the scripts open.
Monsters = {}

local EVENT_PLAY_GUIDE = EventDefine.Quillory_ECS_UI_PvePlayUIGuide
local EVENT_ADVERT_OVER = EventDefine.Quillory_ECS_RewardAd_ShowComplete
local EVENT_HEALTH = EventDefine.Quillory_ECS_UI_HpChange
-- Seconds at least from one blow that is heard to the next.
local HURT, HURT_PAUSE = 35, 0.3

-- The sample shows no adverts: each counts as watched at once.
SDKManager = SDKManager or {}

function SDKManager.CheckNeedFetchAd(source) return true end

function SDKManager.FetchRewardAd(source, reward, count)
    Util.TriggerEvent(EVENT_ADVERT_OVER, source, type(reward) == "number" and reward or 0)
end

-- Nothing may hold the battle any longer, or the last scores would not be told.
local function CloseQuestions()
    for _, name in ipairs({"IngamePVERebirthWindow", "InGamePartsWindow", "InGamePartsWindow1", "IngamePVELuckyWheelWindow",
                           "PVEWeaponSelectWindow", "IngamePVEPauseWindow", "MonsterButtonsWindow"}) do
        Windows.Destroy(name)
    end
    TimeManager.PauseFightGameClient(false)
end

-- The server tells no hits on the player here, only the health that they leave him.
local function SoundHurts()
    local current = Battle.current
    local health, soundedAt, player = 0, 0
    for _, actor in ipairs(current.room.actorInfoList) do
        if actor.actorBaseData.id == current.match.playerId then player = actor.index end
    end
    Battle.Listen(EVENT_HEALTH, function(_, told)
        -- Without the flag it is that of his shield.
        if told.iParam ~= player or not told.bParam then return end
        local now = Time.realtimeSinceStartup
        if told.iParam3 < health and now - soundedAt >= HURT_PAUSE then
            soundedAt = now
            Util.PlaySoundByClipID(HURT)
        end
        health = told.iParam3
    end)
end

Monsters.horde = {name = "monsters", scene = 112, needsServer = true, OnLoaded = SoundHurts, OnOver = CloseQuestions}
Monsters.defence = {name = "mode4", scene = 104, needsServer = true, OnLoaded = SoundHurts, OnOver = CloseQuestions}

-- The second generation gets its windows by its row's `loadPrefabIndex`.
function Monsters.horde.OnReady()
    Windows.Show("MonsterButtonsWindow")
end

function Monsters.defence.OnReady()
    local time, _, players = IngameWindowSerializer.IngameModelSerialize()
    Windows.Show("IngameGuardPVEWindow", players, time)
    Windows.Show("InGamePartsWindow1")
    -- In a battle that plays itself nobody would choose.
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

-- The opening show has ended.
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
