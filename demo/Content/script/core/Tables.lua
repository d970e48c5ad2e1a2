-- The tables of configs/, each read when it is first asked for.
local Tables = {}

local loaded = {}

-- With a key column: the rows by their key, which each row also keeps. Without: a list.
function Tables.Get(name, key)
  local id = name .. ":" .. (key or "")
  if not loaded[id] then
    local rows = assert(GlobalExport.LoadCSV("configs/" .. name .. ".csv", key), "there is no table " .. id)
    if key then
      for value, row in pairs(rows) do row[key] = value end
    end
    loaded[id] = rows
  end
  return loaded[id]
end

function Tables.Item(id) return Tables.Get("rules/items", "Id")[id] end
function Tables.Monster(id) return Tables.Get("monster/monster", "Id")[id] end
function Tables.Npc(id) return Tables.Get("scene/sceneNpc", "nId")[id] end
function Tables.Place(name) return Tables.Get("story/places", "Name")[name] end
function Tables.Scene(id) return Tables.Get("scene/scene", "nId")[id] end
function Tables.Step(id) return Tables.Get("story/steps", "Id")[id] end

return Tables
