-- Lets a host function fail like a script function, without a wrapper around each of them. See ScriptError.cs.

local sethook, getlocal, error = debug.sethook, debug.getlocal, error

-- The letters of a hook's mask, by its lowest three bits.
local events = { [0] = "", "c", "r", "cr", "l", "cl", "rl", "crl" }

-- The return hook of the host function that failed, which is level 2: from here on only Lua's own frames are left to jump over.
local function raise()
  local _, mark = getlocal(2, 2)
  if mark ~= raise then
    -- The call stack was too full to call this hook, which has raised an error of its own. This is a later return.
    sethook()
    return
  end
  local _, message = getlocal(2, 1)
  local _, mask = getlocal(2, 3)
  local _, count = getlocal(2, 4)
  local _, scriptHook = getlocal(2, 5)
  if mask ~= 0 and scriptHook then sethook(scriptHook, events[mask % 8], count) else sethook() end
  error(message, 0)
end

-- The debug library keeps each coroutine's hook in a table of its own. Setting a hook that never fires shows which one that is.
sethook(raise, "", 2 ^ 30)
for _, value in pairs(debug.getregistry()) do
  if type(value) == "table" then
    for _, hook in pairs(value) do
      if hook == raise then return raise, value end
    end
  end
end
error("the debug library's table of hooks was not found")
