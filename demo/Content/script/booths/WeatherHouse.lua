-- Switches for the sky and the crowd, which last until he leaves the fairground, and for the player's own settings, which stay.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")
local ListPanel = require("screens/ListPanel")
local Timer = require("core/Timer")

local WeatherHouse = {}

local Clear, Rain = 1, 2
local SecondsToVanish = 2

-- Nothing in it is switched on when he comes.
local fair = {}

local function Settings() return LuaHelper.GetSettingManager() end
local function OnOrOff(isOn) return Lang.Text(isOn and "weather.on" or "weather.off") end

-- The first of the rising values that is above this one, or else the first.
local function After(value, values)
  for _, other in ipairs(values) do
    if other > value then return other end
  end
  return values[1]
end

local function SkySwitch(name)
  return {
    key = name,
    read = function() return OnOrOff(fair[name]) end,
    turn = function()
      fair[name] = not fair[name]
      Calls.SetSky(fair.rain and Rain or Clear, fair.night == true)
    end,
  }
end

local Switches = {
  SkySwitch("rain"),
  SkySwitch("night"),
  {
    key = "quality",
    read = function() return Lang.Text("weather.quality" .. Export2Lua.GetQualityLevel()) end,
    turn = function()
      local levels = { QualityLevels.Low, QualityLevels.Medium, QualityLevels.High }
      LuaHelper.GetQualityManager().level = After(Export2Lua.GetQualityLevel(), levels)
    end,
  },
  {
    key = "volume",
    read = function() return Settings().effect_amount .. " %" end,
    turn = function()
      local MusicShare = 4 / 9
      local volume = After(Settings().effect_amount, { 0, 30, 60, 90 })
      Settings().effect_amount, Settings().music_amount = volume, math.floor(volume * MusicShare + 0.5)
    end,
  },
  {
    key = "crowd",
    read = function() return OnOrOff(fair.crowd) end,
    turn = function()
      fair.crowd = not fair.crowd
      Calls.CallCrowd(fair.crowd)
      if not fair.crowd then Timer.After(SecondsToVanish, Export2Lua.CheckUnusedCommonModel) end
    end,
  },
  {
    key = "shown",
    read = function() return Lang.Text("weather.nearest", Settings().player_num) end,
    turn = function() Settings().player_num = After(Settings().player_num, { 10, 20, 40 }) end,
  },
}

function WeatherHouse.Open()
  local rows = {}
  for i, switch in ipairs(Switches) do
    rows[i] = {
      name = Lang.Text("weather." .. switch.key),
      value = switch.read(),
      click = function(row)
        switch.turn()
        row.value = switch.read()
        ListPanel:SetNote(Lang.Text("weather." .. switch.key .. "Note"))
        ListPanel:Refresh()
      end,
    }
  end
  ListPanel:Open({ title = Lang.Text("weather.title"), note = Lang.Text("weather.note"), rows = rows })
end

Events.On("SceneLeft", function() fair = {} end)

return WeatherHouse
