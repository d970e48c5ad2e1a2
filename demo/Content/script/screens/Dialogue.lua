-- An NPC speaks, page by page, beside his portrait.
local Lang = require("core/Lang")
local Npcs = require("game/Npcs")
local Screen = require("core/Screen")
local Tables = require("core/Tables")

local Dialogue = Screen.New("Dialogue", { gold = "Card/Next", hidesHud = true })

function Dialogue:ShowPortrait(npc)
  local frame = self:Find("Card/Portrait").Transform
  local portrait = ActorShowImageUtil.CreateImageCommonModel(CommonModelType.NPC, npc.nModelId, frame, 360, 360, 0, -1.45, 4, false)
  ActorShowImageUtil.SetCameraRrthographicSize(portrait, 0.72)
  ActorShowImageUtil.SetModelRotation(portrait, -18)
  portrait:GetComponent(Engine.RawImage).TakesHits = false
end

function Dialogue:ShowPage(pages, number, after)
  self:SetText("Card/Speech", pages[number])
  self:Button("Card/Next", Lang.Text(number < #pages and "dialogue.next" or after and "dialogue.agree" or "dialogue.bye"), function()
    if number < #pages then return self:ShowPage(pages, number + 1, after) end
    self:Close()
    if after then after() end
  end)
end

function Dialogue:OnOpen(npcId)
  local npc = Tables.Npc(npcId)
  local pages, after = Npcs.Speech(npcId)
  self:SetText("Card/Name", Lang.Text("dialogue.name", npc.sName, npc.sTitle))
  self:ShowPortrait(npc)
  self:ShowPage(pages, 1, after)
  self:OnClick("Card/Close", function() self:Close() end)
  self:Listen("NpcLeft", function(id)
    if id == npcId then self:Close() end
  end)

  Export2Lua.UpdateNpcDialog(npcId, true)
  self:Own(function() Export2Lua.UpdateNpcDialog(npcId, false) end)
end

return Dialogue
