-- The round of the fairground: which booths the player has seen, and whose turn it is. Emits "FairChanged".
local Events = require("core/Events")
local Tables = require("core/Tables")

local Fair = {}

local visited = {}

-- The first keeper of scene/sceneNpc.csv whom he hasn't visited, if there is one; how many he has; how many there are.
function Fair.NextKeeper()
  local next, done, all = nil, 0, 0
  for _, npc in ipairs(Tables.Get("scene/sceneNpc")) do
    if npc.Booth ~= "" then
      all = all + 1
      if visited[npc.nId] then done = done + 1 else next = next or npc end
    end
  end
  return next, done, all
end

function Fair.Visit(npcId)
  visited[npcId] = true
  Events.Emit("FairChanged")
end

Events.On("SessionEnded", function() visited = {} end)

return Fair
