-- The scripts' texts. Every table of configs/lang that is named here has a Key and a Text; {0}, {1} ... stand for values.
local Tables = require("core/Tables")

local Lang = {}

local Files = { "lang/Game", "lang/Fair" }

function Lang.Text(key, ...)
  local values = { ... }
  for _, file in ipairs(Files) do
    local row = Tables.Get(file, "Key")[key]
    if row then
      return (row.Text:gsub("{(%d)}", function(place) return tostring(values[place + 1]) end))
    end
  end
  error("no language table has the text " .. key)
end

-- A line that the server names by its number.
function Lang.Line(id)
  return Tables.Get("story/texts", "Id")[id].Text
end

return Lang
