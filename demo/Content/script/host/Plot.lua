-- A cut-scene leaves its sounds and its dialogue to the scripts. The plots are the files of configs/plot.
local Subtitle = require("screens/Subtitle")

PlotLua, DupModule = {}, {}

-- At its end a plot fires what it hasn't reached. Nobody wants to hear all its sounds at once.
local isRunning = false

local function Speaker(manager, event)
  local character = manager:GetChar(event:GetInt("char_id"))
  return character and character:GetName() or ""
end

local function Say(manager, event, holds)
  Subtitle.parent = manager:GetCanvas().Transform
  Subtitle:Open(manager, Speaker(manager, event), event:GetString("content"), event:GetFloat("time"), holds)
end

local Handlers = {
  AudioPlay = function(_, event) Export2Lua.PlayPlotSound(event:GetString("name") .. ".ogg") end,
  DialogPlay = function(manager, event) Say(manager, event, false) end,
  NewDialogPlay = function(manager, event) Say(manager, event, true) end,
}

function PlotLua.Ready() isRunning = true end
function PlotLua.Update() Subtitle:Update() end

function PlotLua.OnFirePlotEvent(typeName, manager, event)
  if isRunning and Handlers[typeName] then Handlers[typeName](manager, event) end
end

function PlotLua.OnEndPlot()
  isRunning = false
  Subtitle:Close()
end

-- The event PreEnd. This game has no dungeons.
function DupModule.CompletePlot() end
