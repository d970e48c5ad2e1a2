-- The Wedding Lantern. The host loads this file first, and calls Main (host/Lifecycle.lua) when everything else is ready.
--
--   core/     what any game needs: events, timers, texts, tables, screens
--   net/      the link to the server and the calls that travel on it
--   game/     the state and the rules of this game; it tells of changes by events
--   screens/  what the player sees and clicks; a screen listens to the game
--   booths/   one module for each booth of the fairground
--   host/     every function that the host calls by name: the only globals

require("host/Lifecycle")
require("host/Actors")
require("host/Items")
require("host/Player")
require("host/Plot")
require("host/Scene")

-- These listen for as long as the game runs.
require("game/Guide")
require("game/Platform")
require("game/Skills")
require("game/Weather")
require("screens/Director")
