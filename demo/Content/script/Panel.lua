-- A screen made from a UI template. Scripts name its nodes by path.
Panel = {}
Panel.__index = Panel

-- A wooden knock for every button.
local knock
LuaHelper.GetResManager():LoadPrefab("Sound/Village", "KnockSound", function(template)
  local sound = Engine.SceneObject.Copy(template)
  sound:KeepAcrossLevels()
  knock = sound:GetComponent(Engine.AudioSource)
end)

-- Loads the template and gives the panel to ready.
function Panel.Open(archive, name, ready)
  LuaHelper.GetResManager():LoadPrefab(archive, name, function(template)
    local panel = setmetatable({}, Panel)
    panel.root = Engine.SceneObject.Copy(template, Engine.SceneObject.Find("Canvas/TopLayer").Transform, false)
    panel.OnBack = function() end
    Panel.Top = panel
    ready(panel)
  end)
end

function Panel:Find(path)
  return self.root:FindChild(path)
end

function Panel:Get(path, class)
  return self:Find(path):GetComponent(class)
end

function Panel:SetText(path, text)
  self:Get(path, Engine.Text).Value = text
end

function Panel:Show(path, shown)
  self:Find(path):SetActive(shown)
end

function Panel:OnClick(path, action)
  self:Get(path, Engine.Button).Clicked:AddListener(function()
    if knock then knock:Play() end
    action()
  end)
end

function Panel:Close()
  if Panel.Top == self then Panel.Top = nil end
  Engine.EngineObject.Destroy(self.root)
end
