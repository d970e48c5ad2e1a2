-- A player's stay in the world. A link that breaks is made again, and the server then tells everything anew.
-- Emits "SessionEnded" (with the reason, if he didn't leave by himself) and "Reconnecting" (true or false).
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")
local Link = require("net/Link")
local Timer = require("core/Timer")

-- name and server are set from Begin to the session's end; characterId from the server's welcome on; isReconnecting while the
-- link is away.
local Session = {}

local RetrySeconds = 2
local clockOffset = 0

function Session.Begin(name, server)
  if Session.name or Link.state ~= "closed" then return end
  Session.name, Session.server = name, server
  Export2Lua.SetServerIdId(tonumber(server.id))
  Link.Open()
end

local function SetReconnecting(isSo)
  Session.isReconnecting = isSo
  Events.Emit("Reconnecting", isSo)
end

function Session.End(reason)
  Session.name, Session.server, Session.characterId, Session.isReconnecting = nil, nil, nil, false
  Link.Close()
  Events.Emit("SessionEnded", reason)
end

function Session.ServerTime()
  return math.floor(Timer.Now() + clockOffset)
end

local function Reconnect()
  if Session.characterId and Link.state == "closed" then Link.Open() end
end

Events.On("LinkChanged", function(state)
  if not Session.name then return end
  if state == "open" then
    Calls.Enter(Export2Lua.GetPackKey(), Export2Lua.GetUnpackKey(), Session.name)
  elseif not Session.characterId then
    Session.End(Lang.Text(state == "busy" and "login.busy" or "login.unreachable"))
  elseif state == "busy" then
    Link.Close()
  else
    Export2Lua.OnDisconnect()
    SetReconnecting(true)
    Timer.After(RetrySeconds, Reconnect)
  end
end)

Events.On("Entered", function(isAllowed, text)
  if isAllowed then Calls.Play() else Session.End(text) end
end)

Events.On("Welcome", function(characterId, serverTime)
  Session.characterId, clockOffset = characterId, serverTime - Timer.Now()
  Export2Lua.SetAccountCharId(Session.name, tostring(characterId))
  SetReconnecting(false)
end)

Events.On("Replaced", function() Session.End(Lang.Text("login.replaced")) end)

return Session
