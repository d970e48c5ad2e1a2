-- The scripts' share of the HUD (goal, chat, small map, the ways to the other screens), and the host's battle panel with it.
local Chat = require("game/Chat")
local Events = require("core/Events")
local Focus = require("screens/Focus")
local Goal = require("game/Goal")
local Hero = require("game/Hero")
local Map = require("screens/Map")
local Names = require("screens/Names")
local RichText = require("core/RichText")
local Screen = require("core/Screen")
local Session = require("net/Session")
local TargetFrame = require("screens/TargetFrame")

local Hud = Screen.New("Hud", { gold = "Goal", stays = true })

local ChatLines, SecondsBetweenLooks = 3, 0.2

local HostControls = {
  Auto = "oImgAutoBg",
  RecordingView = "oHeadPanel/oBtnRecm",
  Ride = "oJoyPanel/oImgHorseBg",
  Sit = "oSkillPanel/oSkillMain/oImgSitBg",
  Target = "oSkillPanel/oSkillMain/oImgTabBg",
  ExtraSkills = "oSkillPanel/oSkillMain/oAdvanceSkillNode",
}

function Hud:Control(name)
  return HostControls[name] and self.panel:FindChild(HostControls[name]) or self:Find(name)
end

function Hud:PressHostControl(name)
  if Tolk.IsNull(self.panel) then return end
  if self.panel.IsActive then Export2Lua.OnPointerClickRayTargetButton(Engine.Vector3(0, 0, 0), self:Control(name)) end
end

function Hud:MakeRoom()
  -- A broken link takes the panel away before the screens hear of it.
  if Tolk.IsNull(self.panel) then return end
  local isShown = not Screen.Front(function(screen) return screen.hidesHud end)
  local isChatReplaced = Screen.Front(function(screen) return screen.replacesChat end)
  self.root:SetActive(isShown)
  self.badges:SetActive(isShown)
  self.panel:SetActive(isShown)
  self.stick:SetActive(not isChatReplaced)
  self:Show("Goal", not Screen.Front(function(screen) return screen.replacesGoal end))
  self:Show("Chat", not isChatReplaced)
  if not isShown then Focus:Close() end
  Names.Update()

  -- A hidden text isn't laid out, so the lines that came meanwhile would stand below the box.
  if isShown and not isChatReplaced then self:ShowChat() end
end

function Hud:ShowGoal()
  self:SetText("Goal/Text", Goal.Text())
end

function Hud:ShowChat()
  local text, lines = self:Get("Chat/View/Lines", LuaRichText), {}
  for i = math.max(1, #Chat.lines - ChatLines + 1), #Chat.lines do lines[#lines + 1] = RichText.Wrap(text, Chat.lines[i].text) end
  text.text = table.concat(lines, "\n")
  self:Show("Chat/Hint", #lines == 0)
end

function Hud:ShowScene()
  Map.Draw(self.smallMap)

  -- The small map has no room for names. The host hides all but those of the safe areas.
  self.smallMap:OnRenderForRun()
  for _, name in ipairs(self.smallMap.SceneObject:GetComponentsInChildren(Engine.Text, true).Table) do name.Enabled = false end
end

-- One by one: the host shows their node again at the end of each transformation.
function Hud:ShowExtraSkills(areShown)
  if Tolk.IsNull(self.panel) then return end
  for _, kind in ipairs({ "BF", "AQ", "JN" }) do self:Control("ExtraSkills"):FindChild("oImg" .. kind .. "Skill"):SetActive(areShown) end
end

function Hud:AdoptBattlePanel()
  self.panel, self.stick = GlobalExport.GetBattlePanel()
  Screen.Translate(self.panel)
  Export2Lua.SetName(Session.name)
  Screen.Fit(self.panel:FindChild("oHeadPanel/oTextName"):GetComponent(Engine.Text))
  TargetFrame.Adopt(self, self.panel:FindChild("oTargetHeadPane"))

  self.badges = Engine.SceneObject.Find("Canvas"):FindChild("TopLayer")

  -- Above the name plates, below all screens.
  self.panel.Transform:SetAsFirstSibling()
  Engine.SceneObject.Find("Canvas/BackLayer").Transform:SetAsFirstSibling()
  self.root.Transform:SetAsFirstSibling()

  -- A map wakes only when it is shown, and a screen that has loaded sooner may keep the panel hidden from now on.
  self.panel:SetActive(true)
  self.smallMap = self.panel:FindChild("oRightTopPanel/oMapPanel"):AddComponent(MapComponent)
  self.smallMap:SetPlayerCenter(true)
  self.smallMap:SetNameObjHide(true)
end

function Hud:OnOpen()
  self:AdoptBattlePanel()
  self:OnClick("Goal", Goal.Pursue)
  for _, name in ipairs({ "Bag", "Map", "Menu", "Chat" }) do
    self:OnClick(name, function() Events.Emit("Wanted", name) end)
  end
  self:OnClick("SmallMap", function() Events.Emit("Wanted", "Map") end)

  self:Follow("ScreensChanged", self.MakeRoom)
  self:Follow("SceneEntered", self.ShowScene)
  self:Follow("StepChanged", self.ShowGoal)
  self:Follow("FairChanged", self.ShowGoal)
  self:Follow("ChatChanged", self.ShowChat)
  self:Follow("FeaturesChanged", function() self:Control("Ride"):SetActive(Hero.Has("mount")) end)
  self:Follow("HeroChanged", function()
    self.panel:FindChild("oHeadPanel/Level/Text"):GetComponent(Engine.Text).Value = tostring(Hero.level)
  end)

  self:Every(SecondsBetweenLooks, Names.Update)
  self:ShowExtraSkills(false)
  self:Listen("ExtraSkills", function(areShown) self:ShowExtraSkills(areShown) end)
  self:Listen("TabKey", function() self:PressHostControl("Target") end)
  self:Listen("Wanted", function(name)
    if HostControls[name] then self:PressHostControl(name) end
  end)
  self:Listen("Point", function(name)
    if self.root.IsActive then Focus:Open(self:Control(name)) end
  end)
end

function Hud:OnClose()
  Names.ShowAll()
  self.badges:SetActive(true)
  if not Tolk.IsNull(self.panel) then self.panel:SetActive(false) end
end

return Hud
