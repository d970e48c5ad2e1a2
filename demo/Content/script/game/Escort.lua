-- Walking with the cart or the procession.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Hero = require("game/Hero")
local Story = require("game/Story")

local Escort = {}

-- He hurries from the first distance on, until he has reached the second.
local FarBehind, CloseBehind = 4.6, 3.6
local Hurry = 150

local askedFor, isBehind = 0, false

-- The host names a speed just below the leader's, in hundredths, in every frame; nothing gives him his own speed back.
-- At that speed he would fall behind for good, so he catches up now and then.
function Escort.MatchSpeed(hundredths)
  local speed = math.max(hundredths or 0, 0)
  local leaderX, leaderZ = GlobalExport.GetActorPosition(Story.walkWith)
  if speed > 0 and leaderX then
    isBehind = Hero.DistanceTo(leaderX, leaderZ) > (isBehind and CloseBehind or FarBehind)
    speed = speed + (isBehind and Hurry or 0)
  end
  if speed ~= askedFor then Calls.FollowSpeed(speed) end
  askedFor = speed
end

-- During the ceremony that ends the procession's way, the view is the bride's.
local leader, isViewLent = 0, false

local function LendView(isSo)
  if isSo then Export2Lua.LockCameraTarget(leader) elseif isViewLent then Export2Lua.ResetCameraToPlayer() end
  isViewLent = isSo
end

Events.On("StepBegan", function(step)
  LendView(step.Task == "Ceremony" and leader ~= 0)
  leader = Story.walkWith
end)

Events.On("SceneLeft", function()
  LendView(false)
  askedFor, leader = 0, 0
end)

return Escort
