-- The entry script. Everything is loaded, and the game is about to switch to its start-up stage.
require("Logic.Network")
require("Logic.Windows")
require("Logic.Notices")
require("Logic.Stages")
require("Logic.Lobby")
require("Logic.Battle")
require("Logic.Battles")
require("Logic.BattleWindows")
