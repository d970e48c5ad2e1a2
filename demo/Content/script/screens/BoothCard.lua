-- A booth's few words and buttons, in the goal's place. The rest of the HUD stays, so the hero can walk and fight.
--
--   BoothCard:Open({
--     title = "Straw man", note = "Hit him.",
--     gold = { label = "Next trick", click = function() end },
--     plain = { label = "Rest", click = function() end },   -- either button may be left out
--     opened = function(card) end, closed = function() end,
--   })
local Screen = require("core/Screen")

local BoothCard = Screen.New("BoothCard", { gold = "Card/Buttons/Gold", replacesGoal = true })

function BoothCard:SetNote(text)
  self:SetText("Card/Note", text)
end

function BoothCard:Offer(name, button, other)
  local path = "Card/Buttons/" .. name
  self:Show(path, button)
  if not button then return end
  self:Button(path, button.label, button.click)
  if other then return end
  local transform = self:Find(path).Transform
  transform.AnchorMin, transform.AnchorMax = Engine.Vector2(0, 0), Engine.Vector2(1, 1)
end

function BoothCard:OnOpen(content)
  self:OnClick("Card/Close", function() self:Close() end)
  self:SetText("Card/Title", content.title)
  self:SetNote(content.note)
  self:Offer("Gold", content.gold, content.plain)
  self:Offer("Plain", content.plain, content.gold)
  if content.closed then self:Own(content.closed) end
  if content.opened then content.opened(self) end
end

return BoothCard
