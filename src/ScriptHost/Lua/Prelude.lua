-- Runs once in every new state, before any other script. The host passes its own functions in a table and keeps what this returns.

local host = ...
local byte, error, getmetatable, pcall, rawget, rawset, setmetatable, tostring, type =
  string.byte, error, getmetatable, pcall, rawget, rawset, setmetatable, tostring, type
local getinfo, getlocal, getupvalue = debug.getinfo, debug.getlocal, debug.getupvalue

-- For the standard functions that are replaced below: a wrong first argument is reported at the caller's line, as theirs would be.
local function expect(fits, name, expected)
  if not fits then error("bad argument #1 to '" .. name .. "' (" .. expected .. " expected)", 3) end
end

-- Members of host objects ---------------------------------------------------------------------------------------------------

-- Metatables hold a method as a function and a property as { getter, setter }. What a type lacks, its "__parent" may have.

-- Scripts can make the chain circular.
local maxLevels = 100

local function index(object, key)
  local level = getmetatable(object)
  for _ = 1, maxLevels do
    if not level then break end
    local member = rawget(level, key)
    local kind = type(member)
    if kind == "function" then return member end
    if kind == "table" then
      local getter = member[1]
      if not getter then error("property " .. tostring(key) .. " is write only", 2) end
      return getter(object)
    end
    level = rawget(level, "__parent")
  end
  print("call host fail! Can not find " .. tostring(key))
end

local function newindex(object, key, value)
  local level = getmetatable(object)
  for _ = 1, maxLevels do
    if not level then break end
    local member = rawget(level, key)
    if member ~= nil then
      local setter = type(member) == "table" and member[2]
      if not setter then error("property " .. tostring(key) .. " is read only", 2) end
      setter(object, value)
      return
    end
    level = rawget(level, "__parent")
  end
  print("call host fail! can not find " .. tostring(key))
end

-- Error reports -------------------------------------------------------------------------------------------------------------

local maxShownLength = 200
local secrets = {
  "pass", "pwd", "token", "secret", "ticket", "sign", "key", "id_?card", "identity", "real_?name", "legal_?name", "phone",
}

local function textOf(value)
  local ok, text = pcall(tostring, value)
  return ok and type(text) == "string" and text or "?"
end

local function shown(name, value)
  local lower = name:lower()
  for i = 1, #secrets do
    if lower:find(secrets[i]) then return "***" end
  end
  local text = textOf(value)
  if #text > maxShownLength then text = text:sub(1, maxShownLength) .. "..." end
  return text
end

-- The named variables of every level of the failed call; Lua's temporaries have a bracket for a name, or none. Level 1 here is this
-- function and level 2 the host's message handler. A host function fails through two more: "error" and the hook that calls it.
local function dumpstack()
  local lines = {}
  local function add(name, value)
    if name:find("^[^(]") then lines[#lines + 1] = "    " .. name .. "=" .. shown(name, value) end
  end
  local hook = getinfo(4, "S")
  local first = hook and hook.source == "@Raise.lua" and 5 or 3
  for level = first, 100 do
    local info = getinfo(level, "Sf")
    if not info then break end
    lines[#lines + 1] = "- stack" .. (level - first + 1)
    local i = 1
    local name, value = getlocal(level, i)
    while name do
      add(name, value)
      i = i + 1
      name, value = getlocal(level, i)
    end
    i = 1
    while info.func do
      name, value = getupvalue(info.func, i)
      if not name then break end
      add(name, value)
      i = i + 1
    end
    if info.what == "main" then break end
  end
  lines[#lines + 1] = ""
  return table.concat(lines, "\n")
end

print, printerror, warn = host.print, host.printerror, host.warn

-- A coroutine that fails has nobody else to report it.
local resume = coroutine.resume
local function reported(thread, ok, ...)
  if ok == false then host.logError(host.traceback(textOf((...)), 0, thread)) end
  return ok, ...
end
function coroutine.resume(thread, ...)
  expect(type(thread) == "thread", "resume", "coroutine")
  return reported(thread, resume(thread, ...))
end

-- Lua starts threads with script functions only. To scripts, host functions are no different.
local create, wrap = coroutine.create, coroutine.wrap
local function startable(f)
  if getinfo(f, "S").what ~= "C" then return f end
  return function(...) return f(...) end
end

function coroutine.create(f)
  expect(type(f) == "function", "create", "Lua function")
  return create(startable(f))
end

function coroutine.wrap(f)
  expect(type(f) == "function", "wrap", "Lua function")
  return wrap(startable(f))
end

-- Loading code --------------------------------------------------------------------------------------------------------------

-- Lua runs compiled chunks unchecked, so every function that loads code refuses them, unless the deployment allows it.
local compiled = 27
local function refused(text) return byte(text) == compiled and not host.allowsCompiled() end
local refusal = "compiled scripts are not allowed"

local loadstring = loadstring
function _G.loadstring(text, name)
  expect(type(text) == "string" or type(text) == "number", "loadstring", "string")
  if refused(text) then return nil, refusal end
  return loadstring(text, name)
end

local load = load
function _G.load(reader, name)
  expect(type(reader) == "function", "load", "function")
  local started, stopped = false, false
  local chunk, message = load(function()
    local piece = not stopped and reader() or nil
    if not started and type(piece) == "string" and piece ~= "" then
      started, stopped = true, refused(piece)
    end
    return not stopped and piece or nil
  end, name)
  if stopped then return nil, refusal end
  return chunk, message
end

-- The standard file loader, with the same check. It is the second of Lua's loaders.
local open = io.open
package.loaders[2] = function(name)
  local tried = {}
  local file = name:gsub("%.", "/")
  for template in package.path:gmatch("[^;]+") do
    local path = template:gsub("%?", (file:gsub("%%", "%%%%")))
    local source = open(path, "rb")
    if source then
      local text = source:read("*a"):gsub("^#[^\n]*", "")
      source:close()
      local chunk, message = _G.loadstring(text, "@" .. path)
      if not chunk then error("error loading module '" .. name .. "' from file '" .. path .. "':\n\t" .. message, 0) end
      return chunk
    end
    tried[#tried + 1] = "\n\tno file '" .. path .. "'"
  end
  return table.concat(tried)
end

-- Package files come before the files around the program.
table.insert(package.loaders, 2, host.loader)

-- Native modules are no part of a package: nothing beside the program or in the environment is picked up.
package.cpath = ""

import = host.import
loadfile = host.loadfile
function dofile(name) return host.loadfile(name)() end

-- Safety --------------------------------------------------------------------------------------------------------------------

function os.exit() host.quit() end

-- The collector runs finalisers at any moment, and Lua raises their errors in whichever script is running then. So scripts get a view
-- of a proxy's metatable, which keeps their finaliser, and the real one calls it protected, in a coroutine of its own.
local newproxy = newproxy

local function finalise(finaliser, object)
  local ok, message = resume(create(function() finaliser(object) end))
  if not ok then host.logError("error in a finaliser: " .. textOf(message)) end
end

function _G.newproxy(model)
  local made, proxy = pcall(newproxy, model)
  expect(made, "newproxy", "boolean or proxy")
  if model ~= true then return proxy end

  local metatable, view = getmetatable(proxy), {}
  function metatable.__gc(object)
    local finaliser = rawget(view, "__gc")
    if finaliser then pcall(finalise, finaliser, object) end
  end
  metatable.__metatable = setmetatable(view, {
    __index = function(_, event) if event ~= "__gc" then return metatable[event] end end,
    __newindex = function(_, event, value) rawset(event == "__gc" and view or metatable, event, value) end,
  })
  return proxy
end

-- Opening a window may have set the player's locale. Numbers keep their decimal point.
os.setlocale("C", "numeric")

-- A JIT compiler gets small code areas; the empty loop makes it reserve them now.
if jit then
  require("jit.opt").start("sizemcode=256", "maxmcode=256")
  for _ = 1, 1000 do end
end

return index, newindex, dumpstack
