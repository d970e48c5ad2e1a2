-- The hero's step of story/steps.csv, and what a step sets going on this side. Emits "StepChanged" and "StepBegan".
local Calls = require("net/Calls")
local Events = require("core/Events")
local Hero = require("game/Hero")
local Sound = require("core/Sound")
local Tables = require("core/Tables")
local World = require("game/World")

-- step is the row, done how much of its Count is done, and walkWith the cart or procession of an escort.
local Story = { done = 0, walkWith = 0 }

local UsualDistance, BossDistance = -14, -18
local IntroRange = 15
local isWatching = false
local isViewWide = false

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

local function WidenView(isWide)
  if isWide ~= isViewWide then Export2Lua.SetMiddleCameraDistance(isWide and BossDistance or UsualDistance, 0.8) end
  isViewWide = isWide
end

-- A plot sees only the tiles around the hero: who comes back far from the step's place goes without its intro.
local function IsNear(step)
  local x, z = Hero.Position()
  return (x - step.X) ^ 2 + (z - step.Z) ^ 2 < IntroRange ^ 2
end

local function End(step)
  GlobalExport.CheckCollectionShow(step.Id, false)
  if step.Task == "Travel" or step.Task == "Escort" then Export2Lua.CancelFollowPlayer() end
  if step.Task == "Kill" then Export2Lua.SetAutoFight(false, "") end
end

local function Begin(step)
  GlobalExport.CheckCollectionShow(step.Id, true)
  World.SetMusic(step.Music ~= "" and not World.IsFair() and step.Music or nil)
  WidenView(Story.IsAtBoss() and step.SceneId == World.sceneId)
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
  WidenView(false)
  begun = nil
end)

Events.On("HeroGone", function()
  if isWatching then Export2Lua.StopPlot() end
  isWatching, Story.step = false, nil
end)

return Story
