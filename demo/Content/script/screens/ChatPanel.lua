-- All that was said, and a field to answer in.
local Calls = require("net/Calls")
local Chat = require("game/Chat")
local Events = require("core/Events")
local Lang = require("core/Lang")
local List = require("core/List")
local Screen = require("core/Screen")
local Tables = require("core/Tables")

local ChatPanel = Screen.New("ChatPanel", { gold = "Card/Send" })

local LineGap = 6

local function OpenLink(link)
  local kind, id = link:match("^(%a+):(.+)$")
  if kind == "item" then
    local item = Tables.Item(tonumber(id))
    Events.Emit("Notice", Lang.Text("chat.itemNotice", item.Color, item.Name, item.Description))
  elseif kind == "voice" then
    Export2Lua.QueueVoicePlay(id)
  end
end

local function ShowLine(node, line, item)
  local text = node:GetComponent(LuaRichText)
  text:SetLinkHandle(OpenLink)
  text.text = line.text
  local size = Engine.Vector2(node.Transform.SizeDelta.x, text.preferredHeight + LineGap)
  node.Transform.SizeDelta, item.Transform.SizeDelta = size, size
end

function ChatPanel:ShowLines()
  self.list:Set(Chat.lines)
  self.list:ScrollToEnd()
end

-- Sending a line gives the keys back to the game; Enter then takes them for the next one.
function ChatPanel:Send()
  local text = self.field.Text
  if text == "" then return self.field:Activate() end
  Calls.Chat(text, "", 0)
  self.field.Text = ""
  self.field:Deactivate()
end

function ChatPanel:OnOpen()
  self.list = List.New(self, "Card/Lines", { class = ListBoxVHeight, show = ShowLine })
  self:Follow("ChatChanged", self.ShowLines)
  self:OnClick("Card/Close", function() self:Close() end)
  self:Button("Card/Send", Lang.Text("chat.send"), function() self:Send() end)
  self.field = self:Get("Card/Field", Engine.InputField)
  self.field:Activate()
end

return ChatPanel
