-- A screen is a template of UI/Builds and the script that fills it.
--
--   local Bag = Screen.New("Bag", { hidesHud = true, gold = "Wear" })
--   function Bag:OnOpen(...) self:Button("Wear", Lang.Text("bag.wear"), function() ... end) end
--   Bag:Open(...)   Bag:Close()
--
-- Whatever a screen takes through its own methods (listeners, timers, icons) ends when it closes, and a frame later
-- its fields lose their tables and objects.
-- A text of the template that reads "@key" is taken from the language tables.
local Events = require("core/Events")
local Lang = require("core/Lang")
local Sound = require("core/Sound")
local Timer = require("core/Timer")

local Screen = {}
Screen.__index = Screen

-- Those that are shown; the last is in front.
local shown = {}

-- Those whose template is on its way, as keys.
local loading = {}

local function Resources()
  return LuaHelper.GetResManager()
end

-- Screens have a layer of their own, above the one in which the host shows its badges.
local function Layer(path)
  local node = Engine.SceneObject.Find(path or "Canvas/Screens")
  if not node then
    node = Engine.SceneObject("Screens")
    node.Layer = Engine.SceneObject.Find("Canvas").Layer
    node.Transform:SetParent(Engine.SceneObject.Find("Canvas").Transform, false)
    node.Transform:MatchRect()
  end
  return node.Transform
end

-- The template is UI/Builds/NAME/NAME.json. Options:
--   gold          the path of the button that Enter presses
--   hidesHud      the HUD makes room for it
--   hidesNames    so do the names over the heads
--   replacesGoal  the goal makes room for it
--   replacesChat  so do the chat's last lines and the stick
--   stays         Esc doesn't close it
--   layer         where it hangs, if not with the other screens
--   parent        the same as a transform, for a place outside the game's UI
function Screen.New(name, options)
  local screen = setmetatable(options or {}, Screen)
  screen.name = name
  return screen
end

-- The screen in front of which `test` holds.
function Screen.Front(test)
  for i = #shown, 1, -1 do
    if test(shown[i]) then return shown[i] end
  end
end

function Screen.CloseAll(test)
  local open = { unpack(shown) }
  for screen in pairs(loading) do open[#open + 1] = screen end
  for _, screen in ipairs(open) do
    if test(screen) then screen:Close() end
  end
end

function Screen.Translate(root)
  for _, text in ipairs(root:GetComponentsInChildren(Engine.Text, true).Table) do
    local key = text.Value:match("^@(.+)")
    if key then text.Value = Lang.Text(key) end
  end
end

-- The letters of a name that is too wide for its node become smaller.
function Screen.Fit(text)
  while text.FontSize > 8 and text.PreferredWidth > text.Transform.Rect.Width do text.FontSize = text.FontSize - 1 end
end

-- Loads the template, then calls OnOpen with the arguments. A screen that is open begins anew.
function Screen:Open(...)
  self:Close()
  local arguments, archive = { ... }, "UI/Builds/" .. self.name
  local endings = {}
  self.endings, loading[self] = endings, true

  Resources():LoadPrefab(archive, self.name, function(template)
    local function GiveBack() Resources():UnloadAssetBundle(archive, true) end
    if self.endings ~= endings then return GiveBack() end
    loading[self] = nil
    self:Own(GiveBack)
    if not template then return self:Close() end

    self.root = Engine.SceneObject.Copy(template, self.parent or Layer(self.layer), false)
    self.root.Name = self.name
    self.actions, self.icons = {}, {}
    shown[#shown + 1] = self
    Screen.Translate(self.root)
    self:OnOpen(unpack(arguments))
    Events.Emit("ScreensChanged")
  end)
end

-- One kept node would keep its whole tree in memory, with every picture and model that it showed.
local function ForgetNodes(screen)
  if screen:IsOpen() then return end
  for key, value in pairs(screen) do
    if type(value) == "userdata" or type(value) == "table" then screen[key] = nil end
  end
end

function Screen:Close()
  local root, endings = self.root, self.endings
  if not endings then return end
  self.endings, loading[self] = nil, nil
  if root then self:OnClose() end
  self.root = nil
  for i = #endings, 1, -1 do endings[i]() end
  Timer.After(0, function() ForgetNodes(self) end)
  if not root then return end

  root:SetActive(false)
  Engine.EngineObject.Destroy(root)
  for i, screen in ipairs(shown) do
    if screen == self then table.remove(shown, i) end
  end
  Events.Emit("ScreensChanged")
end

-- Also while its template loads.
function Screen:IsOpen()
  return self.endings ~= nil
end

function Screen:OnOpen() end
function Screen:OnClose() end

-- Runs `ending` when the screen closes.
function Screen:Own(ending)
  table.insert(self.endings, ending)
end

function Screen:Listen(event, listener) self:Own(Events.On(event, listener)) end
function Screen:After(seconds, action) self:Own(Timer.After(seconds, action)) end
function Screen:Every(seconds, action) self:Own(Timer.Every(seconds, action)) end

-- Runs `show` now, and again at each such event.
function Screen:Follow(event, show)
  self:Listen(event, function() show(self) end)
  show(self)
end

function Screen:Find(path)
  return self.root:FindChild(path) or error(self.name .. " has no node " .. path)
end

function Screen:Get(path, class) return self:Find(path):GetComponent(class) end
function Screen:SetText(path, text) self:Get(path, Engine.Text).Value = text end
function Screen:Show(path, isShown) self:Find(path):SetActive(isShown and true or false) end

-- A later action for the same button replaces the earlier one.
function Screen:OnClick(path, action)
  if not self.actions[path] then
    self:Get(path, Engine.Button).Clicked:AddListener(function() self:Press(path) end)
  end
  self.actions[path] = action
end

function Screen:Button(path, label, action)
  self:SetText(path .. "/Text", label)
  self:OnClick(path, action)
end

function Screen:Press(path)
  if not (self.root and self.actions[path] and self:Find(path).IsActiveInHierarchy) then return end
  Sound.Play("knock")
  self.actions[path]()
end

-- Shows a loose picture, such as "icons/item/sword.png", in a RawImage; nil shows none. The screen loads each file once.
function Screen:SetIcon(image, file)
  local icons, endings = self.icons, self.endings
  for _, icon in pairs(icons) do icon.waiting[image] = nil end
  image.Enabled = false
  if not file then return end

  local icon = icons[file] or { waiting = {} }
  if icon.texture then
    image.Texture, image.Enabled = icon.texture, true
    return
  end
  icon.waiting[image] = true
  if icons[file] then return end

  icons[file] = icon
  Resources():LoadIcon(file, function(texture)
    local function GiveBack() Resources():UnloadAssetBundle(file, true) end
    if self.endings ~= endings then return GiveBack() end
    self:Own(GiveBack)
    icon.texture = texture
    for waiting in pairs(icon.waiting) do
      if texture and not Tolk.IsNull(waiting) then waiting.Texture, waiting.Enabled = texture, true end
    end
  end)
end

return Screen
