-- What can run a script's metamethods or fail is done here, in script code that the host calls protected.
-- The host numbers these functions in the order of the last line.

-- A host function that failed answers this value and a message: host code itself must not raise.
local failed = ...
local error, next, select, tostring = error, next, select, tostring

local function read(t, k) return t[k] end
local function write(t, k, v) t[k] = v end
local function equal(a, b) return a == b end

-- Functions that answer exactly what they push. No result stays no result.
local function passOn(...)
  if (...) == failed then error(select(2, ...), 0) end
  return ...
end

local function guard(f)
  return function(...) return passOn(f(...)) end
end

-- Functions that answer a success flag first: false comes with a message.
local function results(ok, ...)
  if ok and ok ~= failed then return ... end
  local message = ...
  if message == nil then message = "assertion failed!" end
  error(message, 0)
end

local function check(f)
  return function(...) return results(f(...)) end
end

-- Whether a few more calls can be nested: each of these makes one level.
local pcall = pcall
local function room() return (select(4, pcall(pcall, pcall, pcall, tostring, 1))) end

return read, write, equal, next, tostring, guard, check, debug.traceback,
  room, "stack overflow"
