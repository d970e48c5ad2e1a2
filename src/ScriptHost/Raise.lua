-- Lets a host function fail like a script function, without a wrapper around each of them. See ScriptError.cs.

local sethook, getinfo, error = debug.sethook, debug.getinfo, error
local hooks, failed, message

-- The machine calls this when the failed host function has returned: from here on only script frames are left to jump over.
-- While the message handler of such a failure runs, the machine calls no hooks. A second failure in there gives nil, and its hook,
-- which then meets another function's return, does nothing.
local function raise()
  sethook()
  if getinfo(2, "f").func == failed then
    failed = nil
    error(message, 0)
  end
end

-- Called by the host function that failed, which therefore is level 2.
local function prepare(thread, text)
  hooks[thread], failed, message = raise, getinfo(2, "f").func, text
end

-- The library finds a thread's hook in a table of its own. A hook with a count that is never reached makes it show up.
sethook(raise, "", 2 ^ 30)
for _, value in pairs(debug.getregistry()) do
  if type(value) == "table" then
    for _, hook in pairs(value) do
      if hook == raise then hooks = value end
    end
  end
end

return prepare
