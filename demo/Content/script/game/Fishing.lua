-- The host holds a fisher in his place until the scripts let him go. A key that walks does that, and so does the stick.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Keys = require("core/Keys")
local Tables = require("core/Tables")
local Timer = require("core/Timer")

local Fishing = {}

local WaitForBite, SecondsBetweenLooks = 2, 0.05
local stopLooking

-- Its knob leaves the middle then. A broken link has taken the stick away.
local function IsStickPushed()
  local _, stick = GlobalExport.GetBattlePanel()
  if Tolk.IsNull(stick) then return false end
  local knob = stick:FindChild("oJoyBorder/oJoyBall").Transform.AnchoredPosition
  return knob.x ~= 0 or knob.y ~= 0
end

function Fishing.OnLineCast()
  Export2Lua.SetNextFishAct(WaitForBite)
  stopLooking = stopLooking or Timer.Every(SecondsBetweenLooks, function()
    if Keys.WantsToWalk() or IsStickPushed() then Export2Lua.StopFish() end
  end)
end

-- Casts the line or pulls it in. From the jetty's one place, the float falls among the ripples.
function Fishing.Go()
  if stopLooking then return Calls.Fish() end
  local jetty = Tables.Place("Jetty")
  Export2Lua.TrackScene(jetty.SceneId, jetty.X, jetty.Z, Calls.Fish)
end

function Fishing.Forget()
  if stopLooking then stopLooking() end
  stopLooking = nil
end

Events.On("SceneLeft", Fishing.Forget)

return Fishing
