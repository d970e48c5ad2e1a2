-- Runs once in every new state, before any other script. The host passes its own functions in a table and keeps what this returns.

local host = ...
local byte, error, getmetatable, pcall, rawget, rawset, setmetatable, tostring, type =
  string.byte, error, getmetatable, pcall, rawget, rawset, setmetatable, tostring, type
local getinfo, getlocal, getupvalue, traceback = debug.getinfo, debug.getlocal, debug.getupvalue, debug.traceback

-- Members of host objects ---------------------------------------------------------------------------------------------------

-- Metatables hold a method as a function and a property as { getter, setter }. What a type lacks, its "__parent" may have.

local function index(object, key)
  local level = getmetatable(object)
  while level do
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
  while level do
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

local longest = 200
local secrets = { "pass", "pwd", "token", "secret", "ticket", "sign", "key" }

local function textOf(value)
  local ok, text = pcall(tostring, value)
  return ok and type(text) == "string" and text or "?"
end

local function shown(name, value)
  local lower = name:lower()
  for i = 1, #secrets do
    if lower:find(secrets[i], 1, true) then return "***" end
  end
  local text = textOf(value)
  if #text > longest then text = text:sub(1, longest) .. "..." end
  return text
end

-- The named variables of every level of the failed call; the machine's own have a bracket for a name, or none. Level 1 here is this
-- function and level 2 the host's message handler.
local function dumpstack()
  local lines = {}
  local function add(name, value)
    if name:find("^[^(]") then lines[#lines + 1] = "    " .. name .. "=" .. shown(name, value) end
  end
  for level = 3, 100 do
    local info = getinfo(level, "Sf")
    if not info then break end
    lines[#lines + 1] = "- stack" .. (level - 2)
    local i = 1
    local name, value = getlocal(level, i)
    while name do
      add(name, value)
      i = i + 1
      name, value = getlocal(level, i)
    end
    -- The function that passes on the failures of host functions has nothing to tell.
    local func = info.source ~= "@Raise.lua" and info.func
    i = 1
    while func do
      name, value = getupvalue(func, i)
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

-- A script thread that fails has nobody else to report it.
local resume = coroutine.resume
local function reported(thread, ok, ...)
  if ok == false then host.logError(traceback(thread, textOf((...)))) end
  return ok, ...
end
function coroutine.resume(thread, ...) return reported(thread, resume(thread, ...)) end

-- The machine starts threads with script functions only. To scripts, host functions are no different.
local create, wrap = coroutine.create, coroutine.wrap
local function startable(f)
  if type(f) ~= "function" or getinfo(f, "S").what ~= "C" then return f end
  return function(...) return f(...) end
end
function coroutine.create(f) return create(startable(f)) end
function coroutine.wrap(f) return wrap(startable(f)) end

-- Loading code --------------------------------------------------------------------------------------------------------------

-- The machine runs compiled chunks unchecked, so every function that loads code refuses them, unless the deployment allows it.
local compiled = 27
local function refused(text) return byte(text) == compiled and not host.allowsCompiled() end
local refusal = "compiled scripts are not allowed"

local loadstring = loadstring
function _G.loadstring(text, name)
  if type(text) == "string" and refused(text) then return nil, refusal end
  return loadstring(text, name)
end

local load = load
function _G.load(reader, name)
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

-- The standard file loader, with the same check. It is the second of the machine's loaders.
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

-- The collector runs finalisers at any moment, also inside a host call, where an error would end the process. So a proxy's
-- metatable is reached through a view that puts every finaliser into a protected call.
local newproxy = newproxy
local function report(message) host.logError("error in a finaliser: " .. tostring(message)) end

-- Host functions fail through a hook. The machine calls none while a finaliser runs, except in another thread.
local function finalise(finaliser, object)
  local ok, message = resume(create(function() finaliser(object) end))
  if not ok then error(message, 0) end
end

function _G.newproxy(model)
  local proxy = newproxy(model)
  local metatable = model == true and getmetatable(proxy)
  if metatable then
    metatable.__metatable = setmetatable({}, {
      __index = metatable,
      __newindex = function(_, event, value)
        if event == "__gc" and value ~= nil then
          local finaliser = value
          value = function(object)
            local ok, message = pcall(finalise, finaliser, object)
            if not ok then pcall(report, message) end
          end
        end
        rawset(metatable, event, value)
      end,
    })
  end
  return proxy
end

-- A window may have taken on the player's language. Numbers are written with a point all the same.
os.setlocale("C", "numeric")

-- A machine that compiles while it runs gets small code areas, and proves at once that it can have them.
if jit then
  require("jit.opt").start("sizemcode=256", "maxmcode=256")
  for _ = 1, 1000 do end
end

return index, newindex, dumpstack
