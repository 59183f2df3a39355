-- The game runs this script first, then "Logic/LuaMain". In between it looks up the three functions below, once for the
-- whole run: another script gives them work by setting a function of `Game`, not by defining them anew.
Game = {}

-- The length of the frame in seconds, in the time of the game (which can be slowed down or stopped) and in real time.
function Update(gameTime, realTime)
    if Game.Update then Game.Update(gameTime, realTime) end
end

-- After all others have had their turn in the frame.
function LateUpdate()
    if Game.LateUpdate then Game.LateUpdate() end
end

function OnApplicationQuit()
    if Game.OnQuit then Game.OnQuit() end
end
