-- The sky that the server names. The host wets the ground; the drops are an effect that the scripts keep over the hero.
local Events = require("core/Events")
local Timer = require("core/Timer")

local Weather = {}

local Zero = Engine.Vector3(0, 0, 0)

local weatherId = 0
local drops, cancelChange

local function StopDrops()
  if cancelChange then cancelChange() end
  if drops then drops:Destory() end
  drops, cancelChange = nil, nil
end

-- An effect starts out turned like what it follows, and the camera looks down.
local function StandUpright(effect)
  effect.obj.Transform.EulerAngles = Zero
end

function Weather.ChangeDrops(id, delay)
  if cancelChange then cancelChange() end
  cancelChange = Timer.After(math.max(delay, 0), function()
    StopDrops()
    local weather = GlobalExport.GetSceneWeatherDefine(id)
    if weather and weather.effect ~= 0 then
      drops = Export2Lua.PlayEffectCommon(weather.effect, true, Engine.SceneObject.Find("CameraRoot").Transform, Zero, 0, StandUpright)
    end
  end)
end

Events.On("Sky", function(id, percent)
  -- Blue fades last. The shaders double the colour: middle grey leaves the scene as it is.
  local light = percent / 100
  Export2Lua.SetSceneBrightness(Engine.Color(light / 2, light ^ 0.8 / 2, light ^ 0.25 / 2, 1), weatherId == 0)
  Export2Lua.SetWeahterChange(weatherId, id)
  weatherId = id
end)

Events.On("SceneLeft", function()
  StopDrops()
  Export2Lua.SetWeahterChange(weatherId, 0)
  weatherId = 0
end)

return Weather
