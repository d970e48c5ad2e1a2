-- Points a newcomer at the control that his step needs. Emits "Point" with the control's name in the HUD.
local Events = require("core/Events")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Sound = require("core/Sound")
local Story = require("game/Story")
local World = require("game/World")

local ByTask = { Wear = "Bag", Chat = "Chat", Ride = "Ride" }
local ByStep = { [11] = "Map", [15] = "Auto" }

Events.On("StepBegan", function(step)
  local control = ByStep[step.Id] or ByTask[step.Task]
  if control and not World.IsFair() then Events.Emit("Point", control) end
end)

-- The trigger at the foot of the bridge.
Events.On("GuideTrigger", function()
  if not Story.IsAt("Reach") then return end
  Events.Emit("Point", "Goal")
  Events.Emit("Notice", Lang.Text("guide.goal"))
end)

-- The trigger at the shrine's door. On the buffalo he may be at the lamp, and in the next step, before the host has seen him on it.
Events.On("EventTrigger", function()
  if Hero.Has("general") then return end
  Sound.Play("gong")
  Events.Emit("Notice", Lang.Text("guide.shrine"))
end)

Events.On("Bite", function()
  Sound.Play("splash")
  Events.Emit("Notice", Lang.Text("guide.bite"))
end)
