-- The hero's sheet, and beside it what he carries.
local Calls = require("net/Calls")
local Hero = require("game/Hero")
local Items = require("game/Items")
local Lang = require("core/Lang")
local List = require("core/List")
local Photos = require("game/Photos")
local RichText = require("core/RichText")
local Screen = require("core/Screen")
local Session = require("net/Session")

local Bag = Screen.New("Bag", { gold = "Window/Wear", hidesHud = true, hidesNames = true })

local Cells = 25
local SparkleEffect = 700
local PowerSteps = 12

local function IsNewGear(entry)
  return entry.item ~= nil and entry.item.Slot ~= "" and not entry.isWorn
end

function Bag:ShowFigure()
  local look = Hero.Look()
  if look.key == self.look then return end
  if self.figure then Engine.EngineObject.Destroy(self.figure) end
  self.look = look.key
  self.figure = ImageUtilExport.CreateImage({
    nModelId = look.job, nBodyId = look.body, nWeaponId = look.weapon, nBackId = look.back, nWingsId = look.wings,
    parent = self:Find("Window/Sheet/Figure").Transform, width = 450, height = 450, tVect = Engine.Vector3(0, -1.25, 4),
    bReplaceEffectMatieral = true,
  })
  ActorShowImageUtil.SetCameraRrthographicSize(self.figure, 1.2)
  ActorShowImageUtil.SetModelRotation(self.figure, -20)
end

function Bag:ShowValues()
  self:SetText("Window/Sheet/Values", Lang.Text("bag.values", Hero.level, Hero.AttackAndHealth()))
end

-- The number climbs to its new value.
function Bag:StepPower()
  local gap = Hero.power - self.power
  if gap == 0 then return end
  self.power = self.power + (gap > 0 and math.ceil(gap / PowerSteps) or math.floor(gap / PowerSteps))
  self.powerText:setNumber(self.power)
end

function Bag:ShowCell(node, entry)
  local item = entry.item
  self:SetIcon(node:FindChild("Icon"):GetComponent(Engine.RawImage), item and Items.Icon(item))
  node:FindChild("Count"):GetComponent(Engine.Text).Value = item and entry.count > 1 and tostring(entry.count) or ""
  node:FindChild("Worn"):SetActive(entry.isWorn == true)
  node:FindChild("Mark"):SetActive(item ~= nil and item == self.chosen)

  local holder = node:FindChild("Sparkle")
  holder:SetActive(IsNewGear(entry))
  if IsNewGear(entry) and not self.sparkles[holder] then
    local sparkle = Export2Lua.PlayEffect(SparkleEffect, holder.Transform, function(effect)
      -- Under the cell it scrolls with the list, and is clipped by it.
      effect:SetUIParent(holder.Transform)
      effect:GetTransform().LocalScale = Engine.Vector3(1, 1, 1)
    end, false)
    self.sparkles[holder] = true
    if sparkle then
      sparkle:SetAutoDestroy(false)
      self:Own(function() sparkle:Destroy() end)
    end
  end
end

function Bag:Choose(item)
  self.chosen = item
  self:SetText("Window/Name", item and Lang.Text("bag.item", item.Color, item.Name) or Lang.Text("bag.empty"))
  self:SetText("Window/Description", item and item.Description or "")
  local isWorn = item ~= nil and Items.IsWorn(item.Id)
  self:Show("Window/TakeOff", isWorn)

  -- The gold button is the way on: it never takes off what it has just put on.
  if item and item.Slot ~= "" and not isWorn then
    self:Button("Window/Wear", Lang.Text("bag.wear"), function() Calls.Wear(item.Id, true) end)
  else
    self:Button("Window/Wear", Lang.Text("list.done"), function() self:Close() end)
  end
  self.grid:Refresh()
end

function Bag:ShowItems()
  local cells, first, gear, chosen = {}, nil, nil, nil
  for i = 1, math.max(Cells, #Items.carried) do
    local entry = Items.carried[i] or {}
    cells[i] = entry
    first = first or entry.item
    gear = gear or IsNewGear(entry) and entry.item
    chosen = chosen or entry.item == self.chosen and entry.item
  end
  self.grid:Set(cells)
  self:Choose(chosen or gear or first or nil)
  self:ShowFigure()
end

function Bag:OnOpen()
  self.look, self.figure, self.chosen, self.sparkles = nil, nil, nil, {}
  self:SetText("Window/Title", RichText.Plain(Session.name))
  Screen.Fit(self:Get("Window/Title", Engine.Text))
  Photos.ShowOwn(self:Find("Window/Sheet/Photo"))
  self:OnClick("Window/Close", function() self:Close() end)
  self:Button("Window/TakeOff", Lang.Text("bag.takeOff"), function() Calls.Wear(self.chosen.Id, false) end)

  self.power = Hero.power
  self.powerText = NumText.Show(NumTextType.eUIPower, self:Find("Window/Sheet/Power").Transform, 0, 0, self.power)
  self:Own(function() self.powerText:onDestory() end)
  self:Every(0.03, function() self:StepPower() end)

  self.grid = List.New(self, "Window/Grid", {
    gap = 8,
    show = function(node, entry) self:ShowCell(node, entry) end,
    click = function(entry)
      if entry.item then self:Choose(entry.item) end
    end,
  })
  self:Follow("ItemsChanged", self.ShowItems)
  self:Follow("HeroChanged", self.ShowValues)
end

return Bag
