-- What the host tells and asks about gates, triggers and the weather.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Weather = require("game/Weather")

function GetGateVisible(gateId) return true end
function PlayerEnterGate(actorId, gateId) Calls.EnterGate(gateId) end
function PlayerLeaveGate(actorId) end

-- No gate leads there, and the scripts know no other way.
function LoadingGoToScene(sceneId) return false end

function SceneTriggerGuide(guideId) Events.Emit("GuideTrigger", guideId) end
function SceneTriggerEvent(eventId) Events.Emit("EventTrigger", eventId) end

-- The server hears of the trigger too, and gives the buff.
function SceneTriggerBuff(buffId, seconds) end

WeatherModule = { ChangeWeatherEffect = Weather.ChangeDrops }
