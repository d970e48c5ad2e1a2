-- Every piece of a look, to try on: clothes in the fitting room, and outside what shows only on the hero himself.
local Calls = require("net/Calls")
local FittingRoom = require("screens/FittingRoom")
local Items = require("game/Items")
local Lang = require("core/Lang")
local ListPanel = require("screens/ListPanel")
local Tables = require("core/Tables")

local Wardrobe = {}

-- The slots of rules/items.csv, in the order of the list.
local Inside = { "Body", "Weapon", "Back", "Wings" }
local Outside = { "Glow", "HiddenWeapon", "Treasure", "Footprints", "Rank", "Family", "Title" }

local function Rows(slots)
  local rows = {}
  for _, slot in ipairs(slots) do
    for _, item in ipairs(Tables.Get("rules/items")) do
      if item.Slot == slot and (item.InWardrobe or Items.Has(item.Id)) then
        rows[#rows + 1] = {
          item = item, name = item.Name, icon = Items.Icon(item),
          click = function() Calls.Wear(item.Id, not Items.IsWorn(item.Id)) end,
        }
      end
    end
  end
  return rows
end

local function OpenRack(slots, content)
  content.title, content.rows = Lang.Text("wardrobe.title"), Rows(slots)
  content.opened = function(panel)
    panel:Follow("ItemsChanged", function()
      for _, row in ipairs(content.rows) do
        row.isMarked = Items.IsWorn(row.item.Id)
        row.value = row.isMarked and Lang.Text("bag.worn") or nil
      end
      panel:Refresh()
    end)
  end
  ListPanel:Open(content)
end

local function StepOutside()
  OpenRack(Outside, { note = Lang.Text("wardrobe.outside"), showsNames = true })
  Export2Lua.SetPlayerAngle(180)
end

function Wardrobe.Open()
  FittingRoom:Open(function()
    OpenRack(Inside, {
      note = Lang.Text("wardrobe.inside"),
      gold = { label = Lang.Text("wardrobe.stepOutside"), click = StepOutside },
      closed = function() FittingRoom:Close() end,
    })
  end)
end

return Wardrobe
