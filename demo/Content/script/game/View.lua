-- How far the follow camera stands from the hero, and how high above his feet it aims.
local View = {}

View.Usual = { distance = 14, height = 0.4 }

-- Aims higher, so that the great toad's head stays below its frame.
View.Wide = { distance = 18, height = 1.8 }

View.Near = { distance = 6, height = 1.25 }

local GlideSeconds = 0.6
local current = View.Usual

-- The same view again leaves the player's own zoom alone.
function View.Set(view)
  if view == current then return end
  current = view
  Export2Lua.SetCameraRootOffY(view.height)
  Export2Lua.SetMiddleCameraDistance(-view.distance, GlideSeconds)
end

return View
