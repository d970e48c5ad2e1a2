-- The card that names the keys. It stands during the first walk, and the menu brings it back.
local Screen = require("core/Screen")

local KeysCard = Screen.New("KeysCard")

function KeysCard:OnOpen()
  self:OnClick("Card/Close", function() self:Close() end)
end

return KeysCard
