-- The card that names the keys. It stands during the first walk, and the menu brings it back.
local Screen = require("core/Screen")
local TopEdge = require("screens/TopEdge")

local KeysCard = Screen.New("KeysCard")

function KeysCard:OnOpen()
  self:OnClick("Card/Close", function() self:Close() end)
  TopEdge.Fill("Keys", self:Find("Card"))
  self:Follow("TopEdgeChanged", function() TopEdge.Place("Keys", self:Find("Card")) end)
end

function KeysCard:OnClose()
  TopEdge.Fill("Keys", nil)
end

return KeysCard
