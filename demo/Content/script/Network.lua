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

-- To the same server as before, for another listener.
function Network.OpenAgain(onChange)
  Network.Open(host, port, onChange)
end

-- From now on somebody else hears what becomes of the link.
function Network.Listen(onChange)
  listener = onChange
end

-- Ends the link as if it had broken: the listener hears of it.
function Network.Break()
  LuaHelper.GetNetManager():Disconnect()
end

-- Ends the link for good.
function Network.Close()
  listener = nil
  if Network.state ~= "closed" then
    Network.Break()
  end
end

-- Tells the gate who we are and which calls we know. It answers with "Entered".
function Network.Greet(name)
  Server.Enter(Network.connection, Export2Lua.GetPackKey(), Export2Lua.GetUnpackKey(), name)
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
