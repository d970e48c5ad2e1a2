-- The sounds of the screens: files of sound/ui.
local Sound = {}

function Sound.Play(name)
  Export2Lua.PlaySound(name .. ".ogg")
end

-- The host loads a sound when it is first played and drops it after half a minute, so a hit would be seen before it is heard.
-- A play that is never stopped keeps its sound loaded.
function Sound.KeepHitReady()
  local Fight, OutOfEarshot = 3, Engine.Vector3(0, -1000, 0)
  local manager = LuaHelper.GetSoundManager()
  manager:PlaySound(Fight, "00002.wav", false, nil, OutOfEarshot, 0, true)
  manager:SetMaxPlayCount(manager:GetMaxPlayCount() + 1)
end

return Sound
