-- The scene in which the hero stands, and the way from one to the next. Emits "SceneLeft" and "SceneEntered".
local Calls = require("net/Calls")
local Events = require("core/Events")
local Tables = require("core/Tables")
local Timer = require("core/Timer")

-- sceneId is 0 at the login.
local World = { sceneId = 0 }

local FadeSeconds = 0.3
local area, storyMusic
local isDark = false

local function PlayMusic()
  if storyMusic then
    Export2Lua.PlayBgSound(storyMusic)
  elseif area then
    -- An area without a tune of its own keeps that of the whole scene, which is the first area.
    local MusicProperty = 7
    Export2Lua.OnSceneAreaChange(World.sceneId, Export2Lua.HasSceneAreaPropertySet(World.sceneId, area, MusicProperty) and area or 0)
  end
end

-- In place of the area's music; nil gives that back.
function World.SetMusic(name)
  if name == storyMusic then return end
  storyMusic = name
  PlayMusic()
end

function World.IsFair()
  return World.sceneId == Tables.Place("Fair").SceneId
end

function World.ShowLoginView(done, progress)
  LuaHelper.GetResManager():LoadOriginalScene("Riverside", done, progress)
end

local function Darken(done)
  -- At the login the screen has been black since the welcome. It stays so for as long as a fade takes.
  if World.sceneId == 0 then return Timer.After(FadeSeconds, done) end
  if isDark then return done() end
  isDark = true
  Export2Lua.FadeIn(FadeSeconds, done)
end

local function Brighten()
  if not isDark then return end
  isDark = false
  Export2Lua.FadeOut(2 * FadeSeconds)
end

local function Switch(to)
  Events.Emit("SceneLeft")
  Export2Lua.OnSwitchScene(World.sceneId, to)
  area = nil
end

-- The hero comes before his scene, and would stand in the login's picture. So the whole screen turns black at once.
Events.On("Welcome", function()
  if World.sceneId ~= 0 or isDark then return end
  isDark = true
  Export2Lua.FadeIn(0)
end)

-- A session may also end between the welcome and the scene.
Events.On("SessionEnded", function()
  if World.sceneId == 0 then Brighten() end
end)

-- Back to the view of the login.
function World.Leave(done)
  Darken(function()
    Switch(0)
    Export2Lua.StopBgSound()
    Export2Lua.OnSceneReady(World.sceneId, 0, 0, 0)
    World.sceneId, storyMusic = 0, nil
    World.ShowLoginView(function()
      Brighten()
      done()
    end)
  end)
end

local function Load(sceneId, x, z)
  local level = Tables.Scene(sceneId).sSceneFileName
  Switch(sceneId)
  LuaHelper.GetResManager():LoadScene("Scene/" .. level .. ".tevra", sceneId, level, level, x, z, function(_, isSameLevel)
    -- The loader places hero and camera only in a level that it has loaded anew.
    if isSameLevel then Export2Lua.OnMateReady(sceneId, math.floor(x), math.floor(z)) end
    local before = World.sceneId
    World.sceneId = sceneId
    Export2Lua.OnSceneReady(before, sceneId, math.floor(x), math.floor(z))
    -- A link that has broken meanwhile has taken the hero along.
    if not Export2Lua.MainSceneAllDone() then return end
    Export2Lua.SetMapName(Tables.Scene(sceneId).sName)
    Events.Emit("SceneEntered")
    Calls.SceneLoaded()
  end, nil)
end

Events.On("LoadScene", function(sceneId, instanceId, x, z)
  -- What the server says from here on is about the new scene.
  Export2Lua.StopDispatch()
  Darken(function()
    Export2Lua.SetMemSceneId(instanceId)
    Load(sceneId, x, z)
  end)
end)

-- The step is the last thing that the server tells of a new scene.
Events.On("Step", Brighten)

Events.On("Area", function(_, index)
  area = index
  PlayMusic()
end)

Events.On("Walls", function(openAreas) Export2Lua.SetActorAreaAloneFlag(openAreas, 0, true) end)
Events.On("Triggers", GlobalExport.SyncTriggerInfo)
Events.On("Team", GlobalExport.SyncTeamPos)
Events.On("Located", Export2Lua.SetFollowPlayerPos)

return World
