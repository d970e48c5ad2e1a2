-- A duel with the wooden fighter. The server begins and ends it; this side raises the walls and the two bars.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")
local RichText = require("core/RichText")
local Screen = require("core/Screen")
local Session = require("net/Session")
local Sound = require("core/Sound")
local TopEdge = require("screens/TopEdge")

local Ring = {}

local Duel = Screen.New("Duel", { stays = true, replacesGoal = true })

function Duel:OnOpen(robotId, halfWidth)
  self:SetText("Bars/oGrpSrc/Name", RichText.Plain(Session.name))
  Screen.Fit(self:Get("Bars/oGrpSrc/Name", Engine.Text))
  self:Button("GiveUp", Lang.Text("ring.giveUp"), Calls.GiveUp)
  Export2Lua.SetArenaTopHead(self:Find("Bars"), robotId)
  Export2Lua.SetPlayerMoveLimit(halfWidth, halfWidth)
  -- The bars stand where the target's frame would.
  Export2Lua.SetShowTargetHead(false)
  TopEdge.Fill("Duel", self:Find("Bars"))
end

function Duel:OnClose()
  TopEdge.Fill("Duel", nil)
  Export2Lua.SetShowTargetHead(true)
  Export2Lua.SetPlayerMoveLimit(0, 0)
  Export2Lua.DelArenaTopHead()
  Export2Lua.SetAutoFight(false, "")
end

function Ring.Open()
  Calls.Duel()
end

Events.On("DuelBegan", function(robotId, halfWidth)
  Duel:Open(robotId, halfWidth)
  Sound.Play("gong")
  Events.Emit("Notice", Lang.Text("ring.began"))
end)

Events.On("DuelEnded", function(won)
  Duel:Close()
  Sound.Play(won and "fanfare" or "gong")
  Events.Emit("Notice", Lang.Text(won and "ring.won" or "ring.lost"))
end)

return Ring
