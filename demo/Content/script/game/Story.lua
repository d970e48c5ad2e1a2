-- The hero's step of story/steps.csv, and what a step sets going on this side. Emits "StepChanged" and "StepBegan".
local Calls = require("net/Calls")
local Events = require("core/Events")
local Hero = require("game/Hero")
local Sound = require("core/Sound")
local Tables = require("core/Tables")
local View = require("game/View")
local World = require("game/World")

-- step is the row, done how much of its Count is done, and walkWith the cart or procession of an escort.
local Story = { done = 0, walkWith = 0 }

local IntroRange = 15
local isWatching = false

function Story.IsAt(task, target)
  local step = Story.step
  return step ~= nil and step.Task == task and (target == nil or step.Target == target)
end

function Story.IsAtBoss()
  return Story.IsAt("Kill") and Tables.Monster(Story.step.Target).F6 == 1
end

function Story.IsWatching()
  return isWatching
end

-- For the steps whose end only the scripts can see.
function Story.Finish()
  Calls.Finish(Story.step.Id)
end

function Story.Watch(plotId, done)
  if isWatching then return end
  isWatching = true
  Events.Emit("WatchingChanged")
  Export2Lua.PlayPlot(plotId, function()
    isWatching = false
    Events.Emit("WatchingChanged")
    if done then done() end
  end)
end

-- A plot sees only the tiles around the hero: who comes back far from the step's place goes without its intro.
local function IsNear(step)
  return Hero.DistanceTo(step.X, step.Z) < IntroRange
end

local function End(step)
  GlobalExport.CheckCollectionShow(step.Id, false)
  if step.Task == "Travel" or step.Task == "Escort" then Export2Lua.CancelFollowPlayer() end
  if step.Task == "Kill" then Export2Lua.SetAutoFight(false, "") end
end

local function Begin(step)
  GlobalExport.CheckCollectionShow(step.Id, true)
  World.SetMusic(step.Music ~= "" and not World.IsFair() and step.Music or nil)
  View.Set(Story.IsAtBoss() and step.SceneId == World.sceneId and View.Wide or View.Usual)
  local plot = step.Task == "Watch" and step.Target or IsNear(step) and step.Intro or 0
  if plot ~= 0 and step.SceneId == World.sceneId then
    Story.Watch(plot, function() Calls.Finish(step.Id) end)
  end
end

-- The step that was set going in this scene.
local begun

Events.On("Step", function(id, done, hasAdvanced, walkWith)
  local step = Tables.Step(id)
  Story.step, Story.done, Story.walkWith = step, done, walkWith
  if step ~= begun then
    if begun then End(begun) end
    begun = step
    if hasAdvanced then Sound.Play("chime") end
    Begin(step)
    Events.Emit("StepBegan", step)
  end
  Events.Emit("StepChanged")
end)

Events.On("SceneLeft", function()
  -- A cut-scene keeps its tiles, so the next scene would wait for it, behind a fade that hides its buttons.
  if isWatching then Export2Lua.StopPlot() end
  -- Mei, whom he may have followed through the gate, follows him on the other side.
  if Story.IsAt("Travel") then Export2Lua.CancelFollowPlayer() end
  View.Set(View.Usual)
  begun = nil
end)

Events.On("HeroGone", function()
  if isWatching then Export2Lua.StopPlot() end
  isWatching, Story.step = false, nil
end)

return Story
