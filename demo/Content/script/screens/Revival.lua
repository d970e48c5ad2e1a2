-- The hero has fallen.
local Calls = require("net/Calls")
local Lang = require("core/Lang")
local Screen = require("core/Screen")

local Revival = Screen.New("Revival", { gold = "Card/Rise", hidesHud = true, stays = true })

function Revival:OnOpen()
  self:Button("Card/Rise", Lang.Text("revival.rise"), function()
    self:Close()
    Calls.Revive()
  end)
end

return Revival
