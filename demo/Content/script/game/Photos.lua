-- The players' photos. The photo service keeps one for each character; the world server knows its version, under which the
-- host caches it. Emits "PhotoUploaded" (true or false).
local Calls = require("net/Calls")
local Events = require("core/Events")
local Hero = require("game/Hero")
local Session = require("net/Session")

local Photos = {}

local Job = 2

-- 0 while he has no photo.
local ownVersion = 0
local selected

-- Shows the hero's photo in an Image, or the picture of his class while he has none.
function Photos.ShowOwn(node)
  node:AddComponent(PhotoComponent):SetPlayerIcon(tostring(Session.characterId), ownVersion, Job)
end

function Photos.Upload(path)
  -- The host uploads what the phone's picture picker has handed it last.
  Engine.SceneObject.Find("(from_android_callback)"):SendMessage("OnGetAvatarSuc", path)
  Export2Lua.ReqUploadPlayerPic(tostring(Session.characterId))
end

function Photos.OnUploaded(succeeded)
  if succeeded and Session.characterId then
    Export2Lua.DelPlayerPic(tostring(Session.characterId), ownVersion)
    -- A count from 1 would meet the files that are left from an earlier world.
    ownVersion = math.max(ownVersion + 1, os.time())
    Calls.SetPhoto(ownVersion)
  end
  Events.Emit("PhotoUploaded", succeeded)
end

Events.On("SceneEntered", function() Calls.AskCharacter(Hero.Id()) end)

Events.On("PlayerSelected", function(actorId)
  selected = actorId
  Calls.AskCharacter(actorId)
end)

Events.On("Character", function(actorId, characterId, version)
  if actorId == Hero.Id() then ownVersion = version end
  if actorId == selected and version ~= 0 then Export2Lua.UpdateTargetHeadIcon(tostring(characterId), version) end
end)

return Photos
