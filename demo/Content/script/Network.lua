-- The link to the gate. The host tells every change through OnSocket.
Network = { connection = 0, state = "closed" }

local host, port

local Connected, ConnectFailure, Disconnect, InitKey, ServerNotReady = 101, 102, 103, 104, 105
local listener

-- Connects, and tells the listener of "open", "closed", "failed" and "busy".
function Network.Open(toHost, toPort, onChange)
  host, port, listener = toHost, toPort, onChange
  Network.state = "opening"
  LuaHelper.GetNetManager():Connect(host, port)
end

-- A link that stands has to end first; the host tells when it did.
function Network.Reopen(onChange)
  if Network.state ~= "open" then return Network.Open(host, port, onChange) end
  listener = function()
    onChange("closed")
    Network.Open(host, port, onChange)
  end
  LuaHelper.GetNetManager():Disconnect()
end

function Network.Close()
  if Network.state ~= "closed" then
    LuaHelper.GetNetManager():Disconnect()
  end
end

function Network.IsOpen()
  return Network.state == "open"
end

function Network.OnSocket(event, connection)
  Network.connection = connection
  local state = ({
    [InitKey] = "open", -- calls may travel from here on
    [Disconnect] = "closed",
    [ConnectFailure] = "failed",
    [ServerNotReady] = "busy",
  })[event]
  if state then
    Network.state = state == "failed" and "closed" or state
    if listener then listener(state) end
  end
end
