-- The host holds a fisher in his place until the scripts let him go. A key that walks does that.
local Events = require("core/Events")
local Keys = require("core/Keys")
local Timer = require("core/Timer")

local Fishing = {}

local WaitForBite, SecondsBetweenLooks = 2, 0.05
local stopLooking

function Fishing.OnLineCast()
  Export2Lua.SetNextFishAct(WaitForBite)
  stopLooking = stopLooking or Timer.Every(SecondsBetweenLooks, function()
    if Keys.WantsToWalk() then Export2Lua.StopFish() end
  end)
end

function Fishing.HasCastHere()
  return stopLooking ~= nil
end

function Fishing.Forget()
  if stopLooking then stopLooking() end
  stopLooking = nil
end

Events.On("SceneLeft", Fishing.Forget)

return Fishing
