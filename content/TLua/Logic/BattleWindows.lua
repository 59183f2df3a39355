-- The scripts' own windows of a battle: the way out, and the result.
BattleWindows = {}

-- The local player is there.
function BattleWindows.ShowHud(mode)
    Windows.Hide("LoadingWindow")
    Windows.Show("LeaveWindow")
end

function BattleWindows.ShowWait()
    Windows.Show("WaitFinishWindow")
end

function BattleWindows.ShowResult(result)
    Windows.Destroy("WaitFinishWindow")
    Windows.Destroy("LeaveWindow")
    Windows.Show("NewGameOverWindow", result)
end

local Leave = Windows.Define("LeaveWindow")

function Leave:OnCreateView()
    self:OnClick("Leave", function()
        NotifyPopup.Show(Lang("battle_leave"), Lang("battle_leave_question"), true, Battle.Leave)
    end)
end

local GameOver = Windows.Define("NewGameOverWindow")

local icons = {victory = "IconTrophy", defeat = "IconSkull", draw = "IconFlag"}

function GameOver:OnCreateView()
    self:OnClick("Panel/Lobby", Battle.Leave)
end

function GameOver:OnShow(result)
    self:SetSprite("Panel/Badge/Icon", icons[result.outcome])
    self:Get("Panel/Title", "Text").text = Lang("battle_" .. result.outcome)
    self:Get("Panel/Own/Score", "Text").text = tostring(result.scores[1])
    self:Get("Panel/Others/Score", "Text").text = tostring(result.scores[2])
end
