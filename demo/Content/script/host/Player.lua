-- What the host tells and asks about the player's own character and his HUD.
local Calls = require("net/Calls")
local Escort = require("game/Escort")
local Events = require("core/Events")
local Fishing = require("game/Fishing")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Session = require("net/Session")
local Story = require("game/Story")
local World = require("game/World")

local function Ignore() end

function ScrollMsgForHost(text) Events.Emit("Notice", text) end
function PromptInfo(textId)
  Events.Emit("Notice", (Lang.Line(textId):gsub("{goal}", function() return Story.step and Story.step.Goal end)))
end

function GetFightPower() return Hero.power end
GetServerTime2Host = Session.ServerTime

-- Whether he may mount. The host also does so by itself on a long way, but between the booths there is no room for that.
function ShowMountOpenMsg(isHisWish)
  if isHisWish and not Hero.Has("mount") then Events.Emit("Notice", Lang.Text("mount.none")) end
  return Hero.Has("mount") and (isHisWish or not World.IsFair())
end

function ShowMountCdMessage(seconds) Events.Emit("Notice", Lang.Text("mount.rests", math.ceil(seconds))) end
function OnEquipMountMessage() Calls.Ride(true) end
function OnReleaseMountMessage() Calls.Ride(false) end

-- Mei is the only player whom he can follow.
function QueryFollowPlayer(name, followType) Calls.Locate(0) end
function QueryFollowActor(actorId) Calls.Locate(actorId) end
OnBeginFollowSetSpeed = Escort.MatchSpeed

function CheckCanSit() return true end

CBattleModule = {
  OnSitdown = function() Calls.Sit() end,
  OnFish = Fishing.OnLineCast,
  TargetHeadChange = function(isShown) Events.Emit("TargetFrameChanged", isShown) end,
  StopTrusteeExpState = function() Events.Emit("TrusteeshipEnded") end,
  SetUserBattleMode = Ignore,
  RefreshBattleModeFromHost = Ignore,
}

Player = { SetIsJumping = Ignore }

ChangeBattleMode = Ignore
CheckSceneBFObject = Ignore
CloseCommonPanel = Ignore
OnBufferUpdate = Ignore
OnPlayerSyncAbility = Ignore
