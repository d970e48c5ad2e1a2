-- All that was said, and a field to answer in.
local Calls = require("net/Calls")
local Chat = require("game/Chat")
local Events = require("core/Events")
local Lang = require("core/Lang")
local List = require("core/List")
local RichText = require("core/RichText")
local Screen = require("core/Screen")
local Tables = require("core/Tables")
local Voice = require("game/Voice")

local ChatPanel = Screen.New("ChatPanel", { gold = "Card/Send", replacesChat = true })

local LineGap = 6

local function OpenLink(link)
  local kind, id = link:match("^(%a+):(.+)$")
  if kind == "item" then
    local item = Tables.Item(tonumber(id))
    Events.Emit("Reported", Lang.Text("chat.itemDescribed", item.Color, item.Name, item.Description))
  elseif kind == "voice" then
    Export2Lua.QueueVoicePlay(id)
  end
end

local function ShowLine(node, line, item)
  local text = node:GetComponent(LuaRichText)
  text:SetLinkHandle(OpenLink)
  line.wrapped = line.wrapped or RichText.Wrap(text, line.text)
  text.text = line.wrapped
  local size = Engine.Vector2(node.Transform.SizeDelta.x, text.preferredHeight + LineGap)
  node.Transform.SizeDelta, item.Transform.SizeDelta = size, size
end

function ChatPanel:ShowLines()
  self.list:Set(Chat.lines)
  self.list:ScrollToEnd()
end

-- Sending a line gives the keys back to the game. With nothing to send, the gold button closes the panel: Enter leads on.
function ChatPanel:Send()
  local text = self.field.Text
  if text == "" then return self:Close() end
  Calls.Chat(text, "", 0)
  self.field.Text = ""
  self.field:Deactivate()
end

function ChatPanel:NameButton()
  self:Button("Card/Send", Lang.Text(self.field.Text == "" and "list.done" or "chat.send"), function() self:Send() end)
end

function ChatPanel:OfferVoice()
  local events, button = LuaHandle(), self:Find("Card/Talk")
  events:AddEventListener(button, Engine.UiEventKind.PointerDown, Voice.Begin)
  events:AddEventListener(button, Engine.UiEventKind.PointerUp, Voice.End)
  self:Own(Voice.End)
  self:Listen("RecordingChanged", function(isRecording)
    self:Show("Card/Talk/Recording", isRecording)
    self:SetText("Card/Field/Hint", Lang.Text(isRecording and "voice.hold" or "chat.hint"))
  end)
end

function ChatPanel:OnOpen()
  self:OfferVoice()
  self.list = List.New(self, "Card/Lines", { class = ListBoxVHeight, show = ShowLine })
  self:Follow("ChatChanged", self.ShowLines)
  self:OnClick("Card/Close", function() self:Close() end)
  self.field = self:Get("Card/Field", Engine.InputField)
  self:NameButton()
  self:Every(0.1, function() self:NameButton() end)
  self.field:Activate()
end

return ChatPanel
