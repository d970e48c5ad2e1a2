-- The map of the scene. A click on it walks there.
local Goal = require("game/Goal")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Screen = require("core/Screen")
local Story = require("game/Story")
local Tables = require("core/Tables")
local World = require("game/World")

local Map = Screen.New("Map", { gold = "Window/Follow", hidesHud = true, hidesNames = true })

-- Lets a MapComponent show the present scene.
function Map.Draw(map)
  map:SetSceneId(World.sceneId)
  map:ResetMapInfo()
  map:LoadBg("icons/map/" .. Tables.Scene(World.sceneId).sSceneFileName .. ".jpg")
end

function Map:ShowWayOn()
  local leads = Story.IsAt("Travel") and Hero.Has("team") and not World.IsFair()
  self:Show("Window/Follow", leads)
  self:SetText("Window/Hint", Lang.Text(leads and "map.meiLeads" or "map.hint"))
end

function Map:OnOpen()
  self:SetText("Window/Title", Tables.Scene(World.sceneId).sName)
  self:OnClick("Window/Close", function() self:Close() end)
  self:Button("Window/Follow", Lang.Text("map.follow"), function()
    self:Close()
    Goal.FollowMei()
  end)
  self:Follow("StepChanged", self.ShowWayOn)

  local map = self:Find("Window/View"):AddComponent(MapComponent)
  map:SetPlayerCenter(true)
  map:SetRecieveClick()
  Map.Draw(map)

  self:Find("Window/View/mapObject"):AddComponent(Engine.Button)
  self:OnClick("Window/View/mapObject", function()
    if Story.IsAt("Script") then Story.Finish() end
  end)
end

return Map
