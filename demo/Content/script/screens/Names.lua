-- The plates over the heads. Their names and titles make way for the numbers while the hero fights, and the whole plates
-- for a window.
local Screen = require("core/Screen")
local Story = require("game/Story")
local World = require("game/World")

local Names = { stayInFights = false }

-- The UI camera draws only the first.
local UiLayer, HiddenLayer = 5, 0

local showsBars, showsNames, showsTitles = true, true, true

local function HidesNames(screen)
  return screen.hidesNames
end

-- At the fair, the hero's title would lie over the names of the keepers. Only the wardrobe, where he puts it on, shows it.
local function ShowsTitles(screen)
  return screen.showsTitles
end

local function Show(bars, names, titles)
  if bars == showsBars and names == showsNames and titles == showsTitles then return end
  showsBars, showsNames, showsTitles = bars, names, titles
  local plates = Engine.SceneObject.Find("Canvas"):FindChild("BackLayer/HeadTitle")
  if not plates then return end
  -- What is switched off would have to be laid out again. Only the titles' particles need that to disappear.
  plates:FindChild("Images").Layer = bars and UiLayer or HiddenLayer
  plates:FindChild("Texts").Layer = names and UiLayer or HiddenLayer
  plates:FindChild("Effects"):SetActive(titles)
end

-- The host doesn't say when a fight begins or ends, so the HUD asks a few times a second.
function Names.Update()
  local isFighting = (Story.IsAt("Kill") or World.IsFair()) and Export2Lua.IsInFightState()
  local isFree = not Screen.Front(HidesNames)
  local names = isFree and (Names.stayInFights or not isFighting)
  Show(isFree, names, names and (not World.IsFair() or Screen.Front(ShowsTitles) ~= nil))
end

function Names.ShowAll()
  Show(true, true, true)
end

return Names
