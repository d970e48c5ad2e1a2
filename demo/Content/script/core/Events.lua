-- Who has news emits an event by name; who cares listens. Every call from the server is an event too (net/Calls.lua).
local Events = {}

local listeners = {}

-- Answers a function that ends the listening.
function Events.On(name, listener)
  local entry = { listener = listener }
  -- A new list each time, so that an event under way keeps the list with which it began.
  local list = { unpack(listeners[name] or {}) }
  list[#list + 1] = entry
  listeners[name] = list

  return function()
    entry.listener = nil
    local rest = {}
    for _, other in ipairs(listeners[name]) do
      if other ~= entry then rest[#rest + 1] = other end
    end
    listeners[name] = rest
  end
end

-- Listeners hear it in the order in which they came.
function Events.Emit(name, ...)
  local list = listeners[name]
  if not list then return end
  for _, entry in ipairs(list) do
    if entry.listener then entry.listener(...) end
  end
end

return Events
