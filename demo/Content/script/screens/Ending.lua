-- Sky lanterns rise around "The end".
local Lang = require("core/Lang")
local Screen = require("core/Screen")
local Story = require("game/Story")

local Ending = Screen.New("Ending", { gold = "Stay", hidesHud = true, stays = true })

local SkyLanterns = 701
local FadeSeconds = 2

function Ending:OnOpen()
  self:SetIcon(self:Get("Picture", Engine.RawImage), "icons/plot/1.jpg")
  Engine.Tween.Alpha(self.root:GetComponent(Engine.CanvasGroup), 1, FadeSeconds)

  local lanterns = Export2Lua.PlayEffect(SkyLanterns, self:Find("Lanterns").Transform, nil, true)
  if lanterns then
    lanterns:SetAutoDestroy(false)
    self:Own(function() lanterns:Destroy() end)
  end

  self:Button("Stay", Lang.Text("ending.stay"), function()
    self:Close()
    Story.Finish()
  end)
end

return Ending
