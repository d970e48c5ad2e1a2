-- The straw man takes any blow. His keeper lends three extra skills, and the server plays one trick after the other on the hero.
local BoothCard = require("screens/BoothCard")
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")

local StrawMan = {}

local CalmDownSeconds = 0.5

-- He has asked for a rest and doesn't sit yet.
local isTired = false

-- The host lets nobody sit just after a blow, and takes the badge away by itself when he runs, fights or is hit.
local function RestIfCalm()
  if not isTired or Export2Lua.IsInFightState() then return end
  isTired = false
  Events.Emit("Wanted", "Sit")
  Export2Lua.SetPlayerTrusteeState(true)
  BoothCard:SetNote(Lang.Text("straw.resting"))
end

local function Rest()
  Export2Lua.SetAutoFight(false, "")
  BoothCard:SetNote(Lang.Text("straw.calming"))
  isTired = true
  RestIfCalm()
end

local function EndRest()
  isTired = false
  Export2Lua.SetPlayerTrusteeState(false)
end

local function NextTrick()
  EndRest()
  Calls.NextTrick()
end

local function ShowTrick(number, name)
  BoothCard:SetNote(Lang.Text("straw.trick", number, name, Lang.Text("straw.trick" .. number)))
end

function StrawMan.Open()
  BoothCard:Open({
    title = Lang.Text("straw.title"),
    note = Lang.Text("straw.note"),
    gold = { label = Lang.Text("straw.next"), click = NextTrick },
    plain = { label = Lang.Text("straw.rest"), click = Rest },
    opened = function(card)
      Events.Emit("ExtraSkills", true)
      card:Every(CalmDownSeconds, RestIfCalm)
      card:Listen("Trick", ShowTrick)
      card:Listen("TrusteeshipEnded", function() card:SetNote(Lang.Text("straw.note")) end)
    end,
    closed = function()
      Events.Emit("ExtraSkills", false)
      EndRest()
    end,
  })
end

return StrawMan
