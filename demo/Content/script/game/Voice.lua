-- Voice messages: asks for the microphone, records, and sends the chat line once the recording lies on the server.
-- Emits "RecordingChanged" with true or false.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")
local Session = require("net/Session")
local Storage = require("core/Storage")
local Timer = require("core/Timer")

local Voice = {}

local MaxSeconds, SecondsToRecognise = 10, 3
-- Some platforms go by this code alone, whatever permission is named.
local Microphone = 0
local Uploaded, Failed = 0, 1

local isPermitted, isWanted, isRecording = false, false, false

-- The own recordings that aren't sent yet, by their id: seconds, isUploaded, words.
local unsent = {}

local function SetRecording(isSo)
  isRecording = isSo
  Events.Emit("RecordingChanged", isSo)
end

local function Record()
  if not Export2Lua.LaunchRecord(MaxSeconds) then Events.Emit("Notice", Lang.Text("voice.none")) end
end

function Voice.Begin()
  isWanted = true
  if isPermitted then Record() else Export2Lua.requestPermission(Microphone, "android.permission.RECORD_AUDIO") end
end

function Voice.End()
  isWanted = false
  if not isRecording then return end
  Export2Lua.StopRecord(false)
  SetRecording(false)
end

local function SendWhenComplete(voiceId)
  local voice = unsent[voiceId]
  if not (voice and voice.isUploaded and voice.words) then return end
  unsent[voiceId] = nil
  Calls.Chat(voice.words, voiceId, math.ceil(voice.seconds))
end

local function Recognised(words, voiceId)
  if unsent[voiceId] then unsent[voiceId].words = unsent[voiceId].words or words end
  SendWhenComplete(voiceId)
end

Events.On("Started", function()
  local web = Storage.Read("web.txt") or ""
  Export2Lua.SetVoiceUploadURL(web .. "/voice/upload")
  Export2Lua.SetVoiceDownloadURL(web .. "/voice/")

  Export2Lua.SDKAddOnPermissionSucHandle(function()
    isPermitted = true
    if isWanted then Record() end
  end)
  Export2Lua.RegisteVoiceRecordBegin(function() SetRecording(true) end)
  Export2Lua.RegisteVoiceRecordEnd(function(voiceId, seconds)
    SetRecording(false)
    unsent[voiceId] = { seconds = seconds }
    -- A voice that nobody has understood is sent without words.
    Timer.After(SecondsToRecognise, function() Recognised("", voiceId) end)
    return true
  end)
  Export2Lua.RegisteVoiceRecognitonEnd(Recognised)
  Export2Lua.RegisteVoiceStateChanged(function(voiceId, state)
    if state == Failed then
      unsent[voiceId] = nil
      Events.Emit("Notice", Lang.Text("voice.failed"))
    elseif state == Uploaded and unsent[voiceId] then
      unsent[voiceId].isUploaded = true
      SendWhenComplete(voiceId)
    end
  end)
end)

Events.On("Welcome", function() Export2Lua.SetVoiceServerId(Session.server.id) end)

return Voice
