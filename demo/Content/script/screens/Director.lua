-- Decides which screen opens and closes when, so that the game needn't know the screens.
local Bag = require("screens/Bag")
local ChatPanel = require("screens/ChatPanel")
local Dialogue = require("screens/Dialogue")
local Ending = require("screens/Ending")
local Events = require("core/Events")
local Hud = require("screens/Hud")
local KeysCard = require("screens/KeysCard")
local Login = require("screens/Login")
local Map = require("screens/Map")
local Menu = require("screens/Menu")
local Notices = require("screens/Notices")
local Revival = require("screens/Revival")
local Screen = require("core/Screen")
local Session = require("net/Session")
local Story = require("game/Story")
local Timer = require("core/Timer")
local World = require("game/World")

local FirstWalk, SkyLanterns = 2, 27
local Panels = { Bag = Bag, Chat = ChatPanel, Ending = Ending, Map = Map, Menu = Menu }

-- An Esc that comes this soon after a cut-scene was meant for the cut-scene.
local SecondsOfLateSkip = 0.8
local watchedUntil = -math.huge

local function CloseAllBut(kept, alsoKept)
  Screen.CloseAll(function(screen) return screen ~= Notices and screen ~= kept and screen ~= alsoKept end)
end

Events.On("Started", function()
  Notices:Open()
  Login:Open()
end)

Events.On("SessionEnded", function(reason)
  if World.sceneId == 0 then return end
  CloseAllBut(nil)
  World.Leave(function() Login:Open(reason) end)
end)

Events.On("HeroGone", function() CloseAllBut(Login) end)
Events.On("SceneLeft", function() CloseAllBut(Hud) end)

Events.On("SceneEntered", function()
  if not Hud:IsOpen() then Hud:Open() end
end)

-- Another may beat the toad while he lies fallen.
Events.On("WatchingChanged", function()
  if Story.IsWatching() then CloseAllBut(Hud, Revival) else watchedUntil = Timer.Now() end
end)

Events.On("StepBegan", function(step)
  if step.Id == FirstWalk and not World.IsFair() then KeysCard:Open() else KeysCard:Close() end
  if step.Id == SkyLanterns and not World.IsFair() then
    CloseAllBut(Hud)
    Ending:Open()
  end
end)

-- Whoever has fallen rises first, and the story's last card is seen before anything else. Until such a card has loaded,
-- the HUD still takes clicks.
local function IsCardFirst() return Revival:IsOpen() or Ending:IsOpen() end

Events.On("Wanted", function(name)
  local panel = Panels[name]
  if not panel or panel:IsOpen() or IsCardFirst() then return end
  Screen.CloseAll(function(screen) return not screen.stays end)
  panel:Open()
end)

Events.On("NpcAddressed", function(npcId)
  if IsCardFirst() then return end
  Screen.CloseAll(function(screen) return not screen.stays end)
  Dialogue:Open(npcId)
end)

Events.On("Fell", function()
  CloseAllBut(Hud)
  Revival:Open()
end)

Events.On("EnterKey", function()
  local screen = Screen.Front(function(screen) return screen.gold end)
  -- During a cut-scene only the screens on its own canvas are seen.
  if screen and (screen.parent or not Story.IsWatching()) then screen:Press(screen.gold) end
end)

Events.On("BackKey", function()
  if Session.isReconnecting then return Session.End() end
  if Story.IsWatching() then return Export2Lua.StopPlot() end
  if Timer.Now() - watchedUntil < SecondsOfLateSkip then return end
  local screen = Screen.Front(function(screen) return not screen.stays end)
  if screen then
    screen:Close()
  elseif Hud:IsOpen() and not Screen.Front(function(other) return other.hidesHud end) then
    Events.Emit("Wanted", "Menu")
  end
end)
