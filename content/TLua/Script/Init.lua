-- The game runs this script first, and "Logic/LuaMain" later. In between, it looks up the three functions below, only
-- once. To use them in another script, set `Game.Update`, `Game.LateUpdate` or `Game.OnQuit`; redefining them has no
-- effect.
Game = {}

-- Called every frame. Receives the seconds since the last frame: in game time, which can be slowed down or paused, and
-- in real time.
function Update(gameTime, realTime)
    if Game.Update then Game.Update(gameTime, realTime) end
end

-- Called after all other updates of the frame.
function LateUpdate()
    if Game.LateUpdate then Game.LateUpdate() end
end

function OnApplicationQuit()
    if Game.OnQuit then Game.OnQuit() end
end
