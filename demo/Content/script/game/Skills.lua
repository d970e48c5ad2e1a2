-- Puts the skills that the server names on the host's buttons.
local Events = require("core/Events")
local Hero = require("game/Hero")

local RushSlot, LastBarSlot = 0, 4
local Warden, WardensWeapon, WardensWings = 110, 1, 1

-- The skills that automatic fighting tries, the strongest first. A click on a monster uses the last of the warden's.
-- The whirls aren't among them: he can walk meanwhile, and by himself he would walk into the great toad, which hides him.
local AutoOrder, WardensAutoOrder = { 205, 203, 202 }, { 211, 213 }

-- Any activity will do. Without one, automatic fighting turns back ten units from where it began, also on the way to a goal.
local FreeFight = 1

-- Filling a slot anew would end its cooldown.
local slots, hasWarden = {}, false

local function Fill(slot, skill, isOpen)
  if slot == RushSlot then
    if isOpen then Export2Lua.UpdateRushSkill(skill, 1) end
  elseif isOpen then
    Export2Lua.UpdateFightSkillInfo(slot, skill, 1, true)
  elseif slot <= LastBarSlot then
    Export2Lua.UpdateFightReadyInfo(slot, skill)
  end
end

Events.On("Skills", function(skills)
  for _, entry in ipairs(skills) do
    local slot, skill, isOpen = unpack(entry)
    if slots[slot] ~= isOpen then Fill(slot, skill, isOpen) end
    slots[slot] = isOpen
  end
  if Hero.Has("warden") and not hasWarden then
    hasWarden = true
    Export2Lua.SetChangeBodyWeaponWing(Warden, WardensWeapon, WardensWings)
  end
  GlobalExport.SetSkillReleaseSlot(AutoOrder)
  GlobalExport.SetDynamicSkillReleaseSlot(WardensAutoOrder)
  Export2Lua.SetFuncType(FreeFight, false)
end)

Events.On("HeroGone", function() slots, hasWarden = {}, false end)
