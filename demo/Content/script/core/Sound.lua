-- The sounds of the screens: files of sound/ui.
local Sound = {}

function Sound.Play(name)
  Export2Lua.PlaySound(name .. ".ogg")
end

return Sound
