-- Lets a coroutine wait for a frame, for something the engine does, or for another coroutine.

local wait = Engine.Yieldk
local create, resume, running, status, yield =
  coroutine.create, coroutine.resume, coroutine.running, coroutine.status, coroutine.yield

sCoroutine = sCoroutine or {}

-- Starts a coroutine at once, up to its first yield.
function sCoroutine.create(x)
  local thread = create(x)
  resume(thread)
  return thread
end

function sCoroutine.yield(x)
  local thread = running()
  if not thread then error("Can not yield in main thread") end
  local function continue() resume(thread) end

  if type(x) == "thread" and status(x) ~= "dead" then
    repeat
      wait(nil, continue)
      yield()
    until status(x) == "dead"
  else
    wait(x, continue)
    yield()
  end
end

-- The older name.
Engine.Yield = sCoroutine.yield
