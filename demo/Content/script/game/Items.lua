-- What the hero carries. Emits "ItemsChanged".
local Events = require("core/Events")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Sound = require("core/Sound")
local Tables = require("core/Tables")

-- Each entry of `carried` has item (the row of rules/items.csv), count and isWorn.
local Items = { carried = {} }

function Items.Icon(item)
  return "icons/item/" .. item.Icon .. ".png"
end

-- What he only wears from the wardrobe isn't his.
function Items.Has(itemId)
  for _, entry in ipairs(Items.carried) do
    if entry.item.Id == itemId then return entry.count > 0 end
  end
  return false
end

function Items.IsWorn(itemId)
  for _, entry in ipairs(Items.carried) do
    if entry.item.Id == itemId then return entry.isWorn end
  end
  return false
end

Events.On("Bag", function(entries)
  Items.carried = {}
  for i, entry in ipairs(entries) do
    Items.carried[i] = { item = Tables.Item(entry[1]), count = entry[2], isWorn = entry[3] }
  end
  Events.Emit("ItemsChanged")
end)

-- From nearby, the flight would be over before anybody has seen it. The host takes whole units.
local function StartOfFlight(x, z)
  local ShortestFlight = 3
  local heroX, heroZ = Hero.Position()
  local angle = math.atan2(z - heroZ, x - heroX)
  local distance = math.max(math.sqrt((x - heroX) ^ 2 + (z - heroZ) ^ 2), ShortestFlight)
  return math.floor(heroX + distance * math.cos(angle) + 0.5), math.floor(heroZ + distance * math.sin(angle) + 0.5)
end

Events.On("Gained", function(itemId, count, x, z)
  local item = Tables.Item(itemId)
  x, z = StartOfFlight(x, z)
  GlobalExport.ShowGetItemEffect({ nPosX = x, nPosZ = z, tShowWayList = { item.ShowWay } })
  Sound.Play("chime")
  if count > 0 then Events.Emit("Reported", Lang.Text("items.gained", item.Color, item.Name)) end
end)

return Items
