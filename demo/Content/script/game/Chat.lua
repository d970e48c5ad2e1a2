-- What was said, and what the game has reported. Emits "ChatChanged" with the new line.
local Events = require("core/Events")
local Lang = require("core/Lang")
local RichText = require("core/RichText")
local Tables = require("core/Tables")

-- A line has text in rich text's markup. Its links read "item:ID" and "voice:ID".
local Chat = { lines = {} }

local MaxLines = 100
local BubbleSeconds, BubbleWidth = 4, 30

-- Only Mei, who is the server's own, may use tags. Nobody else can take her name.
local function Markup(name, text)
  if name ~= "Mei" then text = RichText.Plain(text) end
  text = text:gsub("{emote:1}", "<emote=500>")
  return (text:gsub("{item:(%d+)}", function(id)
    local item = Tables.Item(tonumber(id))
    return item and Lang.Text("chat.item", id, item.Color, item.Name)
  end))
end

-- In letters; a Chinese one counts as two.
local function WidthOf(text)
  local _, letters = text:gsub("[^\128-\191]", "")
  local _, wide = text:gsub("[\224-\244]", "")
  return letters + wide
end

-- A bubble knows no links and doesn't wrap. Lines break between words, and within a word that is longer than a line.
function Chat.Bubble(actorId, markup, seconds)
  local text, width = "", 0
  local function Add(piece, gap)
    local isFull = width > 0 and width + #gap + WidthOf(piece) > BubbleWidth
    text = text .. (isFull and "\n" or gap) .. piece
    width = (isFull and 0 or width + #gap) + WidthOf(piece)
  end
  for word in markup:gsub("<[^>]*>", ""):gmatch("[^ ]+") do
    local gap = width > 0 and " " or ""
    for piece in word:gmatch(WidthOf(word) > BubbleWidth and "[^\128-\191][\128-\191]*" or ".+") do
      Add(piece, gap)
      gap = ""
    end
  end
  if text ~= "" then Export2Lua.ActorSay(actorId, text, seconds or BubbleSeconds, 0, 1, 0) end
end

local function Add(line)
  table.insert(Chat.lines, line)
  if #Chat.lines > MaxLines then table.remove(Chat.lines, 1) end
  Events.Emit("ChatChanged", line)
end

Events.On("Said", function(actorId, name, text, voiceId, voiceSeconds)
  local markup = Markup(name, text)
  Chat.Bubble(actorId, markup)
  if voiceId ~= "" then markup = Lang.Text("chat.voice", voiceId, voiceSeconds) .. " " .. markup end
  Add({ text = Lang.Text("chat.said", RichText.Plain(name), markup) })
end)

-- The same report again only counts up.
Events.On("Reported", function(text)
  local last = Chat.lines[#Chat.lines]
  local count = last and last.report == text and table.remove(Chat.lines).count + 1 or 1
  Add({ text = Lang.Text("chat.reported", count > 1 and Lang.Text("chat.again", text, count) or text), report = text, count = count })
end)

Events.On("SessionEnded", function() Chat.lines = {} end)

return Chat
