-- What has a price in rules/items.csv. The platform takes the payment; when it reports one, the server hands the thing over.
local Calls = require("net/Calls")
local Hero = require("game/Hero")
local Items = require("game/Items")
local Lang = require("core/Lang")
local ListPanel = require("screens/ListPanel")
local Session = require("net/Session")
local Tables = require("core/Tables")

local Shop = {}

local rows, chosen

-- The platform's report doesn't name the order, and may come after the panel has closed.
local ordered

Export2Lua.SDKAddPaySucHandle(function()
  if ordered then Calls.Buy(ordered.Id) end
  ordered = nil
end)

local function Pay(item)
  ordered = item
  local isAsked = GlobalExport.Pay({
    productId = tostring(item.Id), productName = item.Name, productDesc = item.Description, price = item.Price, buyNum = 1,
    roleId = tostring(Session.characterId), roleName = Session.name, roleLevel = Hero.level,
    serverId = Session.server.id, serverName = Session.server.name,
  })
  if not isAsked then ListPanel:SetNote(Lang.Text("shop.noPlatform")) end
end

local function Show()
  for _, row in ipairs(rows) do
    row.isMarked = row.item == chosen
    row.value = Items.Has(row.item.Id) and Lang.Text("shop.owned") or Lang.Text("shop.price", row.item.Price)
  end
  ListPanel:Refresh()
  if Items.Has(chosen.Id) then
    ListPanel:SetNote(Lang.Text("shop.bought", chosen.Color, chosen.Name))
    ListPanel:SetGold(Lang.Text("list.done"), function() ListPanel:Close() end)
  else
    ListPanel:SetNote(Lang.Text("shop.note", chosen.Description))
    ListPanel:SetGold(Lang.Text("shop.buy", chosen.Name), function() Pay(chosen) end)
  end
end

local function Choose(row)
  chosen = row.item
  Show()
end

function Shop.Open()
  rows = {}
  for _, item in ipairs(Tables.Get("rules/items")) do
    if item.Price > 0 then rows[#rows + 1] = { item = item, name = item.Name, icon = Items.Icon(item), click = Choose } end
  end
  chosen = rows[1].item
  Export2Lua.SetPlayerAngle(180)
  ListPanel:Open({ title = Lang.Text("shop.title"), rows = rows, opened = function(panel) panel:Follow("ItemsChanged", Show) end })
end

return Shop
