-- The keys that the host leaves to the scripts become events: "EnterKey", "TabKey", and "BackKey" (host/Lifecycle.lua).
local Events = require("core/Events")

local Keys = {}

local WalkKeys = { "W", "A", "S", "D", "Up", "Left", "Down", "Right" }

local function IsTyping()
  local selected = Engine.Runtime.Current.Events.Selected
  return selected ~= nil and not Tolk.IsNull(selected) and selected:GetComponent(Engine.InputField) ~= nil
end

function Keys.WantsToWalk()
  for _, name in ipairs(WalkKeys) do
    if Engine.Runtime.Current.Input:IsHeld(Engine.Key[name]) then return not IsTyping() end
  end
  return false
end

function Keys.Watch()
  local input, enter, tab = Engine.Runtime.Current.Input, Engine.Key.Enter, Engine.Key.Tab
  local watcher = Engine.SceneObject("Keys")
  watcher:KeepAcrossLevels()
  -- Late in the frame, a text field has had the key already. If Enter has ended the typing, it goes on to the gold button.
  watcher:AddComponent(LateUpdateComponent).OnLuaUpdateHandle = function()
    if input:WasPressed(enter) and not IsTyping() then Events.Emit("EnterKey") end
    if input:WasPressed(tab) and not IsTyping() then Events.Emit("TabKey") end
  end
end

return Keys
