-- The socket to the gate. Emits "LinkChanged" with "open", "closed", "failed" or "busy".
local Events = require("core/Events")
local Storage = require("core/Storage")

local Link = { connection = 0, state = "closed" }

local States = {
  [102] = "failed",
  [103] = "closed",
  [104] = "open", -- The keys are exchanged: calls may travel from here on.
  [105] = "busy",
}

-- The demo's servers take any free port; the launcher writes down which.
local function GateAddress()
  local host, port = string.match(Storage.Read("gate.txt") or "", "(%S+) (%d+)")
  return host or "127.0.0.1", tonumber(port) or 7700
end

function Link.Open()
  Link.state = "opening"
  LuaHelper.GetNetManager():Connect(GateAddress())
end

function Link.Close()
  if Link.state == "closed" then return end
  Link.state = "closing"
  LuaHelper.GetNetManager():Disconnect()
end

function Link.IsOpen()
  return Link.state == "open"
end

function Link.OnSocket(event, connection)
  local state = States[event]
  if not state then return end
  Link.connection = connection
  Link.state = state == "failed" and "closed" or state
  Events.Emit("LinkChanged", state)
end

return Link
