-- The people who stand in the scene: who is shown, who wears the mark of the task, and what each has to say.
local Booths = require("booths/Booths")
local Calls = require("net/Calls")
local Events = require("core/Events")
local Fair = require("game/Fair")
local Story = require("game/Story")
local Tables = require("core/Tables")

local Npcs = {}

local NoMark, HasTask = 0, 1

-- Actor ids by the id of the table's row.
local present = {}

local function Update(npcId)
  local step = Story.step
  if not step then return end
  local isShown = step.Id >= Tables.Npc(npcId).FromStep
  Export2Lua.UpdateNpcState(present[npcId], Story.IsAt("Talk", npcId) and HasTask or NoMark, isShown)
end

function Npcs.Appear(actorId, npcId)
  present[npcId] = actorId
end

function Npcs.Disappear(actorId, npcId)
  if present[npcId] == actorId then present[npcId] = nil end
end

-- The pages of what he says now, and what follows the last of them.
function Npcs.Speech(npcId)
  local npc = Tables.Npc(npcId)
  if not Story.IsAt("Talk", npcId) then
    local booth = Booths[npc.Booth]
    return { npc.Greeting }, booth and function()
      Fair.Visit(npcId)
      booth.Open()
    end
  end
  local pages = {}
  for page in Story.step.Speech:gmatch("[^|]+") do pages[#pages + 1] = page end
  return pages, function() Calls.Talk(npcId) end
end

-- The server introduces the actors before it names the step.
Events.On("StepBegan", function()
  -- Showing an NPC makes him disappear and appear anew, which changes the table.
  local ids = {}
  for npcId in pairs(present) do ids[#ids + 1] = npcId end
  for _, npcId in ipairs(ids) do Update(npcId) end
end)

return Npcs
