-- The scripts' own windows of a battle.
BattleWindows = {}

function BattleWindows.ShowHud(mode)
end

function BattleWindows.ShowResult(result)
end
