-- The calls between scripts and server, from the list that both sides read: configs/calls.csv.
-- Calls.Wear(item, true) sends one, if the link is open. One that comes is an event of its name: Events.On("Bag", ...).
local Events = require("core/Events")
local Link = require("net/Link")
local Tables = require("core/Tables")

local Calls = {}

-- The host makes two globals of these names.
Export2Lua.SetPackName("Server")
Export2Lua.SetUnPackName("Client")

for _, call in ipairs(Tables.Get("calls")) do
  local name = call.Name
  if call.Direction == "send" then
    Export2Lua.AddPackProtocol(call.Id, name, call.Signature)
    Calls[name] = function(...)
      if Link.IsOpen() then Server[name](Link.connection, ...) end
    end
  else
    Export2Lua.AddUnPackProtocol(call.Id, name, call.Signature)
    -- What was still on its way when the player left must not bring him back.
    Client[name] = function(_, ...)
      if Link.IsOpen() then Events.Emit(name, ...) end
    end
  end
end

return Calls
