-- What can run a script's metamethods or fail is done here, in script code that the host calls protected.
-- The host numbers these values in the order of the last lines.

local collectgarbage, next, pcall, select, tostring = collectgarbage, next, pcall, select, tostring
local gsub, fullTraceback = string.gsub, debug.traceback

local function read(t, k) return t[k] end
local function write(t, k, v) t[k] = v end
local function equal(a, b) return a == b end

-- A traceback without the hook through which host functions fail. The levels count from the caller of this function.
local function traceback(message, level, thread)
  local text = thread and fullTraceback(thread, message) or fullTraceback(message, level + 1)
  return (gsub(text, "\n\t%[C%]: in function 'error'\n\tRaise%.lua:[^\n]*", ""))
end

-- Whether a few more native calls can be nested: each of these makes one level.
local function room() return (select(4, pcall(pcall, pcall, pcall, tostring, 1))) end

local function collect(stepSize)
  if stepSize then return collectgarbage("step", stepSize) end
  collectgarbage()
end

-- Any function that makes a string lets the collector take the step that is due.
local allocate = type

-- The coroutines that have added timers, with their numbers. Weak, because a timer may outlive the screen that its coroutine served.
local timerOwners = setmetatable({}, { __mode = "k" })

return read, write, equal, next, tostring, traceback,
  room, "stack overflow", collect, allocate, timerOwners
