-- The store's platform: the account is logged in there, and it hears where the player enters and when he gains a level.
local Events = require("core/Events")
local Hero = require("game/Hero")
local Session = require("net/Session")

-- userId is nil in an edition without a platform.
local Platform = {}

local EnteredGame, LevelUp = 3, 4
local reportedLevel

Events.On("Started", function()
  Export2Lua.SDKAddLoginSucHandle(function(_, userId) Platform.userId = userId end)
  Export2Lua.SDKLogin()
end)

Events.On("Welcome", function()
  if not reportedLevel then Export2Lua.SDKLogSelectServer(tonumber(Session.server.id), Session.server.name) end
end)

Events.On("HeroChanged", function()
  if Hero.level == reportedLevel or not Session.name then return end
  local server, now = Session.server, tostring(Session.ServerTime())
  Export2Lua.SDKLog(reportedLevel and LevelUp or EnteredGame, tostring(Session.characterId), Session.name, tostring(Hero.level),
    tonumber(server.id), server.name, 0, "0", now, 0)
  reportedLevel = Hero.level
end)

Events.On("SessionEnded", function() reportedLevel = nil end)

return Platform
