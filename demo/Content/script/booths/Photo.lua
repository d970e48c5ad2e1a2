-- A picture of the hero, taken in the host's recording view, which can become his photo. That view draws one layer only, so
-- the template's controls stand on it.
local Events = require("core/Events")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Photos = require("game/Photos")
local Screen = require("core/Screen")
local Sound = require("core/Sound")
local Tables = require("core/Tables")
local View = require("game/View")

local Photo = {}

local Studio = Screen.New("Studio", { gold = "Card/Gold", replacesGoal = true, replacesChat = true, hidesNames = true })

local FileName = "snapshot"
local Painter, PainterAside = 14, 45
local RecordingLayerOnly = 2 ^ 17
local NearPitch = 12

local function IsHudHidden()
  return Engine.SceneObject.Find("UICamera"):GetComponent(Engine.Camera).LayerMask == RecordingLayerOnly
end

local function HideHud(isHidden)
  if IsHudHidden() ~= isHidden then Events.Emit("Wanted", "RecordingView") end
end

function Studio:Aim()
  self:Show("Print", false)
  self:Show("Card/Again", false)
  self:SetText("Card/Note", Lang.Text("photo.aim"))
  self:Button("Card/Gold", Lang.Text("photo.take"), function() self:Take() end)
end

function Studio:Take()
  HideHud(true)
  local frame = self:Find("Frame/Inside").Transform
  local half = frame.Rect.Width / 2
  local low = Export2Lua.UiWorldToScreen(frame:TransformPoint(Engine.Vector3(-half, -half, 0)))
  local size = math.floor(Export2Lua.UiWorldToScreen(frame:TransformPoint(Engine.Vector3(half, half, 0))).x - low.x)
  Export2Lua.CaptureScreen(low.x, low.y, size, size, FileName)
  Sound.Play("chime")
  -- The host writes the file at the end of the frame.
  self:After(0.1, function() self:ShowPrint(Engine.Runtime.Current.Folders.Persistent .. "/" .. FileName .. ".png", size) end)
end

function Studio:ShowPrint(path, size)
  self:Show("Print", true)
  self:Get("Print/Picture", PhotoComponent):ShowLocalSelecltPic(path, size)
  self:Show("Card/Again", true)
  self:SetText("Card/Note", Lang.Text("photo.taken"))
  self:Button("Card/Gold", Lang.Text("photo.keep"), function()
    self:SetText("Card/Note", Lang.Text("photo.sending"))
    Photos.Upload(path)
  end)
end

function Studio:OnUploaded(succeeded)
  if not succeeded then return self:SetText("Card/Note", Lang.Text("photo.failed")) end
  self:Close()
  Events.Emit("Wanted", "Bag")
end

-- In degrees from north: the way to look so that the painter stands beside the picture, not behind the hero's head.
-- Rather to the west, where the sky glows and Mei doesn't stand.
local function Bearing()
  local painter, x, z = Tables.Npc(Painter), Hero.Position()
  local toPainter = math.deg(math.atan2(painter.nPosX - x, painter.nPosZ - z))
  return toPainter + (toPainter < -PainterAside / 3 and PainterAside or -PainterAside)
end

function Studio:MoveIn()
  local before = Engine.SceneObject.Find("CameraRoot").Transform.EulerAngles
  local bearing = Bearing()
  Export2Lua.SetPlayerAngle(bearing + 180)
  Export2Lua.CameraRootRotateToDest(NearPitch, bearing)
  View.Set(View.Near)
  self:Own(function()
    Export2Lua.CameraRootRotateToDest(before.x, before.y)
    View.Set(View.Usual)
  end)
end

function Studio:OnOpen()
  Export2Lua.SetMountId(0)
  Export2Lua.ChangeRecmButton()
  self:MoveIn()
  self:OnClick("Card/Close", function() self:Close() end)
  self:Button("Card/Again", Lang.Text("photo.again"), function() self:Aim() end)
  self:Listen("PhotoUploaded", function(succeeded) self:OnUploaded(succeeded) end)
  self:Aim()
end

function Studio:OnClose()
  HideHud(false)
  Export2Lua.ChangeRecmButton()
end

function Photo.Open()
  Studio:Open()
end

return Photo
