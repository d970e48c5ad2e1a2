-- Puts the skills that the server names on the host's buttons.
local Events = require("core/Events")
local Hero = require("game/Hero")
local Story = require("game/Story")
local Timer = require("core/Timer")

local RushSlot, LastBarSlot = 0, 4
local Warden, WardensWeapon, WardensWings = 110, 1, 1

-- The skills that automatic fighting tries, the strongest first. A click on a monster uses the last of the warden's.
local AutoOrder, WardensAutoOrder = { 205, 203, 202 }, { 211, 213 }

-- He can walk while he whirls, and automatic fighting would walk him into the great toad, which hides him.
-- So it leaves the whirls out, and rests during one that the player asks for.
local Whirls, WhirlSeconds = { [204] = true, [212] = true }, 1.6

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

local whirlEnds = 0

local function RestDuringWhirl()
  local left, step = whirlEnds - Timer.Now(), Story.step
  if left <= 0 or not Export2Lua.GetAutoFightState() then return end
  Export2Lua.SetAutoFight(false, "")
  Timer.After(left, function()
    if Story.step == step then Export2Lua.SetAutoFight(true, "") end
  end)
end

Export2Lua.SetSkillEventListener(function(skill)
  if not Whirls[skill] then return end
  whirlEnds = Timer.Now() + WhirlSeconds
  RestDuringWhirl()
end)

-- It may also begin during one.
Export2Lua.RegisteAutoFight(RestDuringWhirl)
