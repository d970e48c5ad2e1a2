-- Darkens all but one control, for a moment. It takes no clicks.
local Screen = require("core/Screen")

local Focus = Screen.New("Focus", { stays = true })

local Seconds = 1.8

function Focus:OnOpen(control)
  local size = control.Transform.Rect
  local middle = Export2Lua.UiWorldToScreen(control.Transform:TransformPoint(Engine.Vector3(size.Center.x, size.Center.y, 0)))
  self.root:AddComponent(ImageFocus):FocusMask(Engine.Vector2(middle.x, middle.y), math.max(size.Width, size.Height))
  self:After(Seconds, function() self:Close() end)
end

return Focus
