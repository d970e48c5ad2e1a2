-- What can run a script's metamethods or fail is done here, in script code that the host calls protected.
-- The host numbers these values in the order of the last lines.

local next, pcall, select, tostring = next, pcall, select, tostring

local function read(t, k) return t[k] end
local function write(t, k, v) t[k] = v end
local function equal(a, b) return a == b end

-- Whether a few more calls can be nested: each of these makes one level.
local function room() return (select(4, pcall(pcall, pcall, pcall, tostring, 1))) end

return read, write, equal, next, tostring, debug.traceback,
  room, "stack overflow"
