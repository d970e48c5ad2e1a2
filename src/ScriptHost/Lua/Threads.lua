-- Lets a coroutine wait for a frame, for something the engine does, or for another coroutine.

local wait, isRoutine = Engine.Yieldk, Engine.IsRoutine
Engine.IsRoutine = nil
local create, resume, running, status, yield =
  coroutine.create, coroutine.resume, coroutine.running, coroutine.status, coroutine.yield

sCoroutine = sCoroutine or {}

-- Starts a coroutine at once, up to its first yield.
function sCoroutine.create(x)
  local thread = create(x)
  resume(thread)
  return thread
end

local function pause(x)
  -- A component waits for what its routine yields, and nobody else may resume it.
  if isRoutine() then return yield(x) end
  local thread = running()
  wait(x, function() resume(thread) end)
  yield()
end

function sCoroutine.yield(x)
  if not running() then error("Can not yield in main thread") end

  if type(x) == "thread" and status(x) ~= "dead" then
    repeat pause() until status(x) == "dead"
  else
    pause(x)
  end
end

-- The older name.
Engine.Yield = sCoroutine.yield
