-- What the host tells and asks about NPCs, other players and the procession.
local Chat = require("game/Chat")
local Events = require("core/Events")
local Lang = require("core/Lang")
local Npcs = require("game/Npcs")
local Photos = require("game/Photos")
local Story = require("game/Story")

NpcAppear = Npcs.Appear
NpcDisappear = Npcs.Disappear

function OpenNpcDialoguePanel(npcId) Events.Emit("NpcAddressed", npcId) end
function PlayerLeaveNpc(npcId) Events.Emit("NpcLeft", npcId) end
function OnClickNpcDown(npcId) end

function Say(actorId, textId, seconds)
  Chat.Bubble(actorId, Lang.Line(textId), seconds)
end

-- The one class has only the men's clips.
function IsMale(job) return true end

function GetAnimationPath(job, actionType, clip)
  return "Props/Art/Character/Role/Animation/nan/" .. (clip:match("^ju_qing") and "juqing" or "jiehun")
end

function GetEvilColor(evil) return "F7F1E3" end
function GetCelebrityColors(celebrity) return "FFF4CF", "F2A541" end
function GetCeleBrityTitle(celebrity) return "" end
function GetDefaultPosName(position) return Lang.Text("family.member") end

-- A tombstone bears the name of the monster whose id it has.
function GetSceneShowName(kind, id) return id end

-- The procession: whether a click follows it; the bride's body, back and weapon, her mount, the height of her name; the bearers.
function GetFollowState(processionId) return Story.IsAt("Escort") end
function GetDressIdsById(processionId, dress) return 5, 0, 0, 2, 3.2 end
function GetJiaofuMon(processionId, dress) return 112, 112, 112, 112 end

-- A player is shown in the target frame, or his frame was clicked.
PlayerPicDataManager = { ReqGlobalIdToCharId = function(actorId) Events.Emit("PlayerSelected", actorId) end }
function ClickSelecteTarget(x, y, z, actorId, name, level, job) end

CharDescModule = { UploadPicCallBack = Photos.OnUploaded }
BigCrossModule = { CheckCanTalk = function(actorId) end }
COfficialArrestModule = { OnSelectOfficialArrestMonster = function(actorId) end }
