-- What the player is to do next: in words, as an arrow at his feet, and as one click that sets about it.
local Events = require("core/Events")
local Fair = require("game/Fair")
local Fishing = require("game/Fishing")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Story = require("game/Story")
local Tables = require("core/Tables")
local World = require("game/World")

local Goal = {}

-- North of here lie the stones.
local LastLandOfTheShrine = 70

-- Who is this near to a place needn't walk.
local AlreadyThere = 1.4

-- Who is this near to the great toad's place fights it from where he stands: it comes to meet him, and would hide him there.
local WithinThePool = 14

-- The steps whose goals are to switch on Auto and to watch the ending.
local Ambush, SkyLanterns = 15, 27

function Goal.Text()
  local step = Story.step
  if World.IsFair() then
    local keeper, done, all = Fair.NextKeeper()
    return keeper and Lang.Text("fair.goal", keeper.sTitle, done, all) or Lang.Text("fair.done")
  end
  if not step then return "" end
  return step.Count > 1 and Lang.Text("goal.count", step.Goal, Story.done, step.Count) or step.Goal
end

local function WalkTo(place, arrived)
  if arrived and place.SceneId == World.sceneId and Hero.DistanceTo(place.X, place.Z) < AlreadyThere then return arrived() end
  Export2Lua.TrackScene(place.SceneId, math.floor(place.X), math.floor(place.Z), arrived)
end

local function Fight() Export2Lua.SetAutoFight(true, "") end

-- By the step's task. What is done on a screen or with a button of the HUD is asked for by the event "Wanted".
local Pursuits = {
  Reach = WalkTo,
  Kill = function(step)
    if not Story.IsAtBoss() then
      WalkTo(step, step.Id == Ambush and Fight or nil)
    elseif step.SceneId == World.sceneId and Hero.DistanceTo(step.X, step.Z) < WithinThePool then
      Fight()
    else
      WalkTo(Tables.Place("Landing"), Fight)
    end
  end,
  Ceremony = WalkTo,
  Watch = WalkTo,
  Talk = function(step) Export2Lua.TrackNpc(step.Target) end,
  Wear = function() Events.Emit("Wanted", "Bag") end,
  Script = function(step) Events.Emit("Wanted", step.Id == SkyLanterns and "Ending" or "Map") end,
  None = function() Events.Emit("Wanted", "Menu") end,
  Ride = function() Export2Lua.OnMountOperater() end,
  Travel = function() Goal.FollowMei() end,
  Chat = function(step) WalkTo(step, function() Events.Emit("Wanted", "Chat") end) end,
  Sit = function(step) WalkTo(step, function() Events.Emit("Wanted", "Sit") end) end,
  Fish = Fishing.Go,
  Gather = function(step)
    local function Gather() GlobalExport.TrackNearestCollection(step.Target, 1) end
    if step.SceneId == World.sceneId then Gather() else WalkTo(step, Gather) end
  end,
  Escort = function(step)
    if Story.walkWith ~= 0 then Export2Lua.SetFollowActor(Story.walkWith) else WalkTo(step) end
  end,
}

-- Who stands there hides nobody from the usual view. The host's own way to an NPC ends closer.
local function BeforeFeetOf(x, z) return x - 1.2, z - 1.2 end

local function Visit(keeper)
  local x, z = BeforeFeetOf(keeper.nPosX, keeper.nPosZ)
  WalkTo({ SceneId = keeper.nSceneId, X = x, Z = z }, function() Events.Emit("NpcAddressed", keeper.nId) end)
end

function Goal.FollowMei()
  Export2Lua.SetFollowPlayer("Mei", 0)
end

function Goal.Pursue()
  local step = Story.step
  if World.IsFair() then
    local keeper = Fair.NextKeeper()
    if keeper then Visit(keeper) else Events.Emit("Wanted", "Menu") end
    return
  end
  if not step then return end
  Export2Lua.CancelFollowPlayer()

  -- The host leaps only on ways within one scene, so the way home is two ways.
  local shrine, _, z = Tables.Place("Shrine"), Hero.Position()
  if World.sceneId == shrine.SceneId and step.SceneId ~= World.sceneId and z > LastLandOfTheShrine then
    return WalkTo(shrine, Goal.Pursue)
  end
  Pursuits[step.Task](step)
end

local HasPlace = { Reach = true, Talk = true, Gather = true, Fish = true, Kill = true, Sit = true }

Events.On("StepBegan", function(step)
  local x, z = 0, 0
  if HasPlace[step.Task] and step.SceneId == World.sceneId then x, z = step.X, step.Z end
  -- Auto walks to the very end of the arrow's way.
  if x ~= 0 and step.Task == "Talk" then x, z = BeforeFeetOf(x, z) end
  Export2Lua.SetTargetTip(x, z, false)
end)

return Goal
