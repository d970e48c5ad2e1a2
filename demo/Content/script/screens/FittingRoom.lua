-- The hero's figure in a room of its own, a UI scene in place of the world. A drag turns the figure, a poke makes it wave.
local Hero = require("game/Hero")
local Screen = require("core/Screen")

local FittingRoom = Screen.New("FittingRoom", { hidesHud = true, stays = true })

local SceneId, SceneName = 1, "Wardrobe"
local PlayerShaped, FigureLayer = -1, 24
local GlideSeconds, DegreesPerStep = 1.5, 12
local ListWidth = 440

function FittingRoom:Wave()
  UISceneModelUitl.PlayAnimation(self.figure, "Wave", 1, true)
end

-- The turntable keeps drags from the world behind the room, and lets clicks through to the figure.
function FittingRoom:LetHimPoke()
  local passable = ListString()
  passable:Add("Turntable")
  UISceneModelUitl.SetCollider(self.figure, self.camera, passable, nil, function() self:Wave() end, nil)
end

function FittingRoom:ShowFigure()
  local look = Hero.Look()
  if look.key == self.look then return end
  self.look = look.key

  -- The figure before stays until this one stands, so the room is never empty.
  local function Replace(figure)
    if look.key ~= self.look then return UISceneModelUitl.DestroyUISceneModel(figure) end
    local before = self.figure
    self.figure = figure
    self:LetHimPoke()
    if before then UISceneModelUitl.DestroyUISceneModel(before) else self:Wave() end
  end
  UISceneModelUitl.CreateUISceneModel(PlayerShaped, look.job, look.body, look.weapon, look.back, look.wings,
    self.room:FindChild("Stand").Transform, 0, 0, 0, 1, "ShowIdle", Replace, FigureLayer)
end

function FittingRoom:LetHimTurn()
  local input, stand = Engine.Runtime.Current.Input, self.room:FindChild("Stand").Transform
  local turntable, isTurning = self:Find("Turntable").Transform, false
  self.root:AddComponent(UpdateComponent).OnLuaUpdateHandle = function()
    if input.MousePressed then
      local point = Export2Lua.UIScrenPointToLocalPointInRectangle(turntable, input.MousePosition)
      isTurning = point.x < turntable.Rect.Width / 2 - ListWidth
    elseif isTurning and input.MouseHeld then
      stand:Rotate(Engine.Vector3(0, -DegreesPerStep * input:GetAxis("Mouse X"), 0))
    end
  end
  self.camera:GetComponent(MoveCamera):SetTarget(stand)
end

function FittingRoom:HideWorld()
  local camera, plates = Engine.Camera.Main, Engine.SceneObject.Find("Canvas/BackLayer")
  local function Show(isShown)
    if not Tolk.IsNull(camera) then camera.Enabled = isShown end
    plates:SetActive(isShown)
    Export2Lua.SetControlEnabled(isShown)
    Export2Lua.SetAttackControlEnabled(isShown)
  end
  Show(false)
  self:Own(function() Show(true) end)
end

function FittingRoom:Enter(room)
  self.room, self.camera = room, room:FindChild("WardrobeCamera")
  self:HideWorld()
  room:FindChild("ShadowCamera"):GetComponent(ShadowUISceneCamera):OnInitDone()
  Export2Lua.SetUISceneLightParmLerp(room:FindChild("Light"), room:FindChild("CoolLight"), room:FindChild("WarmLight"), GlideSeconds)
  self.camera:AddComponent(MoveObject2Object):SetMoveInfo(room:FindChild("FarView"), room:FindChild("NearView"), GlideSeconds, function()
    if self.room == room then self:LetHimTurn() end
  end)
  self:Follow("ItemsChanged", self.ShowFigure)
end

-- `opened` runs when the screen stands, so that what it opens lies in front.
function FittingRoom:OnOpen(opened)
  local resources, root = LuaHelper.GetResManager(), self.root
  local function Unload() resources:UnloadUIScene(SceneId, SceneName, true) end
  resources:LoadUIScene(SceneId, "Scene/Wardrobe.tevra", SceneName, function(room)
    if not room then return end
    if not self:IsOpen() then return Unload() end
    if self.root ~= root then return end
    self:Own(Unload)
    self:Enter(room)
  end, nil)
  opened()
end

function FittingRoom:OnClose()
  self.room, self.camera, self.figure, self.look = nil, nil, nil, nil
end

return FittingRoom
