-- What the server has told of the player's own character. Emits "HeroChanged", "FeaturesChanged" and "HeroGone".
local Events = require("core/Events")
local Lang = require("core/Lang")
local Sound = require("core/Sound")

local Hero = { level = 0, power = 0 }

local AttackAbility, HealthAbility = 1, 9
local Announced = { team = true, pet = true, mount = true, general = true, warden = true }

-- What the story has opened, by name; nil until the server has said it.
local features

function Hero.Has(feature)
  return features ~= nil and features[feature] == true
end

function Hero.Id()
  return Export2Lua.GetLocalPlayerGlobalId()
end

function Hero.Position()
  return GlobalExport.GetActorPosition(Hero.Id())
end

function Hero.DistanceTo(x, z)
  local ownX, ownZ = Hero.Position()
  return math.sqrt((ownX - x) ^ 2 + (ownZ - z) ^ 2)
end

-- What his figure is made of. The key is the same for the same look.
function Hero.Look()
  local job, body, weapon, back, wings = GlobalExport.GetPlayerInfo(Hero.Id())
  local key = table.concat({ job, body, weapon, back, wings }, " ")
  return { job = job, body = body, weapon = weapon, back = back, wings = wings, key = key }
end

function Hero.AttackAndHealth()
  local abilities = GlobalExport.GetLocalPlayerAttr()
  return abilities[AttackAbility], abilities[HealthAbility]
end

local function Forget()
  Events.Emit("HeroGone")
  Export2Lua.ClearLocalPlayer()
  -- That has only forgotten his id. This ends his actor and his battle panel.
  LuaHelper.GetSettingManager():OnClickChangeRole()
  Hero.level, features = 0, nil
end

-- Each welcome is followed by a new actor.
Events.On("Welcome", Forget)
Events.On("LinkChanged", function(state)
  if state == "closed" then Forget() end
end)

Events.On("Progress", function(level, experience, gained, power)
  if gained > 0 then Export2Lua.ShowPlayerExp(gained) end
  if Hero.level > 0 and level > Hero.level then
    Export2Lua.PlayLevelUpEffect()
    Sound.Play("fanfare")
    Events.Emit("Notice", Lang.Text("hero.levelUp", level))
  end
  Hero.level, Hero.experience, Hero.power = level, experience, power
  Export2Lua.SetNewLevel(level)
  Export2Lua.UpdatePower()
  Events.Emit("HeroChanged")
end)

Events.On("Unlocked", function(names)
  local before = features
  features = {}
  for _, name in ipairs(names) do
    features[name] = true
    if before and not before[name] and Announced[name] then Events.Emit("Notice", Lang.Text("unlocked." .. name)) end
  end
  Events.Emit("FeaturesChanged")
end)

return Hero
