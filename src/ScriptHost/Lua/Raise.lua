-- Lets a host function fail like a script function, without a wrapper around each of them. See ScriptError.cs.

local sethook, getinfo, error = debug.sethook, debug.getinfo, error
local hooks

-- Called by the host function that failed, which therefore is level 2. The machine calls the hook when that function has returned:
-- from then on only script frames are left to jump over.
-- While the message handler of such a failure runs, the machine calls no hooks. A second failure in there gives nil, and its hook,
-- which then meets another function's return, does nothing.
local function prepare(thread, message)
  local failed = getinfo(2, "f").func
  hooks[thread] = function()
    sethook()
    if getinfo(2, "f").func == failed then error(message, 0) end
  end
end

-- The library finds a thread's hook in a table of its own. A hook with a count that is never reached makes it show up.
sethook(prepare, "", 2 ^ 30)
for _, value in pairs(debug.getregistry()) do
  if type(value) == "table" then
    for _, hook in pairs(value) do
      if hook == prepare then hooks = value end
    end
  end
end

return prepare
