-- Short lines at the top of the screen (the event "Notice"), and the one that stays while the link is away.
local Screen = require("core/Screen")
local Story = require("game/Story")
local Timer = require("core/Timer")
local TopEdge = require("screens/TopEdge")

local Notices = Screen.New("Notices", { stays = true, layer = "TopCanvas/TopLayer" })

local Seconds, MaxLines, LineHeight, Margin = 3, 2, 35, 40

function Notices:Arrange()
  for i, line in ipairs(self.lines) do line.node.Transform.AnchoredPosition = Engine.Vector2(0, -(i - 1) * LineHeight) end
end

function Notices:Remove(text)
  for i, line in ipairs(self.lines) do
    if line.text == text then
      table.remove(self.lines, i)
      line.cancel()
      Engine.EngineObject.Destroy(line.node)
      return self:Arrange()
    end
  end
end

-- A cut-scene has the screen for itself: the lines wait for its end.
function Notices:FollowWatching()
  local waiting = self.waiting
  self.waiting = {}
  while Story.IsWatching() and self.lines[1] do
    table.insert(waiting, self.lines[1].text)
    self:Remove(self.lines[1].text)
  end
  for _, text in ipairs(waiting) do self:Add(text) end
end

function Notices:Add(text)
  if Story.IsWatching() then return table.insert(self.waiting, text) end
  self:Remove(text)
  if #self.lines == MaxLines then self:Remove(self.lines[1].text) end

  local node = Engine.SceneObject.Copy(self:Find("Line"), self:Find("Lines").Transform, false)
  local label = node:FindChild("Text"):GetComponent(Engine.Text)
  node:SetActive(true)
  label.Value = text
  node.Transform.SizeDelta = Engine.Vector2(label.PreferredWidth + Margin, node.Transform.SizeDelta.y)
  table.insert(self.lines, { node = node, text = text, cancel = Timer.After(Seconds, function() self:Remove(text) end) })
  self:Arrange()
end

function Notices:OnOpen()
  self.lines, self.waiting = {}, {}
  self:Follow("WatchingChanged", self.FollowWatching)
  self:Follow("TopEdgeChanged", function() TopEdge.Place("Notices", self:Find("Lines")) end)
  self:Listen("Notice", function(text) self:Add(text) end)
  self:Listen("Reconnecting", function(isSo) self:Show("Reconnecting", isSo) end)
  self:Listen("SessionEnded", function() self:Show("Reconnecting", false) end)
end

function Notices:OnClose()
  while self.lines[1] do self:Remove(self.lines[1].text) end
end

return Notices
