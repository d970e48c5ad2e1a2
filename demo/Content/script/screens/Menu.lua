-- The ways to the fairground and out of the game.
local Calls = require("net/Calls")
local KeysCard = require("screens/KeysCard")
local Lang = require("core/Lang")
local Screen = require("core/Screen")
local Session = require("net/Session")
local World = require("game/World")

local Menu = Screen.New("Menu", { gold = "Window/Resume", hidesHud = true, hidesNames = true })

function Menu:Entry(name, key, action)
  self:Button("Window/" .. name, Lang.Text(key), function()
    self:Close()
    action()
  end)
end

function Menu:OnOpen()
  local isAtFair = World.IsFair()
  self:OnClick("Window/Close", function() self:Close() end)
  self:Entry("Resume", "menu.resume", function() end)
  self:Entry("Fair", isAtFair and "menu.story" or "menu.fair", function() Calls.VisitFair(not isAtFair) end)
  self:Entry("Keys", "menu.keys", function() KeysCard:Open() end)
  self:Entry("LogOut", "menu.logOut", function() Session.End() end)
  self:Entry("Quit", "menu.quit", Export2Lua.ApplicationQuit)
end

return Menu
