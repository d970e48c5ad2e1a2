-- A line of a cut-scene. One that holds the plot's clock goes with its button, or when its time is over.
local Lang = require("core/Lang")
local Screen = require("core/Screen")

local Subtitle = Screen.New("Subtitle", { gold = "Next", stays = true })

function Subtitle:OnOpen(manager, speaker, line, seconds, holds)
  self.manager, self.endsAt = manager, manager:GetTime() + seconds
  self:SetText("Name", speaker)
  self:SetText("Line", line)
  self:Show("Next", holds)
  if not holds then return end

  manager:PauseTime()
  self:Own(function() manager:ResumeTime() end)
  self:Button("Next", Lang.Text("dialogue.next"), function() self:Close() end)
end

function Subtitle:Update()
  if self.root and self.manager:GetTime() >= self.endsAt then self:Close() end
end

return Subtitle
