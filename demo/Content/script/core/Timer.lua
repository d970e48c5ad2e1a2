-- Waiting, in seconds of game time. Both functions answer a function that cancels.
local Timer = {}

-- LuaTimer counts milliseconds, at twice the speed of the game's clock.
local TicksPerSecond = 2000

local function Ticks(seconds)
  return math.floor(seconds * TicksPerSecond)
end

function Timer.After(seconds, action)
  local serial = LuaTimer.Add(Ticks(seconds), function() action() end)
  return function() LuaTimer.Delete(serial) end
end

function Timer.Every(seconds, action)
  local serial = LuaTimer.Add(Ticks(seconds), Ticks(seconds), function()
    action()
    return true
  end)
  return function() LuaTimer.Delete(serial) end
end

function Timer.Now()
  return Engine.Runtime.Current.Clock.Time
end

return Timer
