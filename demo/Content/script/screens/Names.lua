-- The names and titles over the heads. They make way for the numbers while the hero fights, and for a window in the middle
-- of the screen. The bars stay.
local Screen = require("core/Screen")
local Story = require("game/Story")
local World = require("game/World")

local Names = { stayInFights = false }

-- The UI camera draws only the first.
local UiLayer, HiddenLayer = 5, 0

local areShown = true

local function HidesNames(screen)
  return screen.hidesNames
end

function Names.Show(isSo)
  if isSo == areShown then return end
  areShown = isSo
  local plates = Engine.SceneObject.Find("Canvas"):FindChild("BackLayer/HeadTitle")
  if not plates then return end
  -- Texts that were switched off would all have to be laid out again.
  plates:FindChild("Texts").Layer = isSo and UiLayer or HiddenLayer
  plates:FindChild("Effects"):SetActive(isSo)
end

-- The host doesn't say when a fight begins or ends, so the HUD asks a few times a second.
function Names.Update()
  local isFighting = (Story.IsAt("Kill") or World.IsFair()) and Export2Lua.IsInFightState()
  Names.Show((Names.stayInFights or not isFighting) and not Screen.Front(HidesNames))
end

return Names
