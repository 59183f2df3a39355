-- What the windows of the monster mode ask of the scripts, and those of them that only the scripts open.
Monsters = {}

local EVENT_PLAY_GUIDE, EVENT_ADVERT_OVER = 149, 151

-- The sample shows no adverts: each counts as watched at once.
SDKManager = SDKManager or {}

function SDKManager.CheckNeedFetchAd(source) return true end

function SDKManager.FetchRewardAd(source, reward, count)
    Util.TriggerEvent(EVENT_ADVERT_OVER, source, type(reward) == "number" and reward or 0)
end

-- The second generation gets its windows by its row's `loadPrefabIndex`.
function Monsters.ShowHorde()
    Windows.Show("MonsterButtonsWindow")
end

function Monsters.ShowDefence()
    local time, _, players = IngameWindowSerializer.IngameModelSerialize()
    Windows.Show("IngameGuardPVEWindow", players, time)
    Windows.Show("InGamePartsWindow1")
    Windows.Show("PVEWeaponSelectWindow")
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
