-- The host's rich text breaks a line at any letter, and finds no moving emotes by itself. This gives it words and emotes.
local RichText = {}

-- In the markup: <emote=500>.
local MovingEmotes = { ["Assets/QyvRichText/Prefabs/i500.prefab"] = "Emote" }

function RichText.OfferEmotes()
  local templates = {}
  for path, name in pairs(MovingEmotes) do
    LuaHelper.GetResManager():LoadPrefab("UI/Builds/Common", name, function(template) templates[path] = template end)
  end
  QyvRichText.assetDelegate = function(path, kind)
    return templates[path] or LuaHelper.GetGameManager():AssetDelegate(path, kind)
  end
end

-- For what players write: it is shown as it is, and never read as a tag.
function RichText.Plain(text)
  return (text:gsub("<", "‹"))
end

-- The markup with a line break before each word that the text has no room for. No tag may have a space in it.
function RichText.Wrap(text, markup)
  local width, lines, line = text.Transform.Rect.Width, {}, nil
  text.horizontalOverflow = 1
  for word in markup:gmatch("[^ ]+") do
    local longer = line and line .. " " .. word or word
    text.text = longer
    if line and text.preferredWidth > width then
      lines[#lines + 1], longer = line, word
    end
    line = longer
  end
  text.horizontalOverflow = 0
  lines[#lines + 1] = line
  return table.concat(lines, "\n")
end

return RichText
