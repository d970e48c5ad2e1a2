-- What the host tells and asks about drops, things to gather and the fishing spot.
local Calls = require("net/Calls")
local Fishing = require("game/Fishing")
local Story = require("game/Story")
local Tables = require("core/Tables")

-- Plain things lie about without a name: a shower of them would bury the hero in labels.
function GetItemNameAndColorQualityByType(dropType, itemId)
  local item = Tables.Item(itemId)
  return item.Quality > 0 and item.Name or "", item.Color, item.Quality, item.ShowWay
end

function GetItemType(itemId) return 0 end
function GetItemQuality(itemId) return Tables.Item(itemId).Quality end
function ItemIsEquip(itemId) return false end

function DropAppear(moduleId, actorId, hasModel) end
PlayerPickDrop = Calls.PickUp
StartPlayerPickDrop = Calls.PickUp

-- A thing that is bound to a task shows during the step of that number.
function CollAddCheck(stepId, actorId) return Story.step ~= nil and Story.step.Id == stepId end
function CollRemoveCheck(stepId, actorId) end

-- There is no panel: who has walked up to a thing gathers it.
function OpenCollectionPanel(collectionId, actorId, count)
  if Story.IsAt("Gather", collectionId) then
    if Tables.Get("collection/collection", "nId")[collectionId].Dig then Export2Lua.StartDig() else Export2Lua.StartCollect() end
  end
  Calls.Gather(actorId)
end

function PlayerEnterCollection(collectionId, actorId) end
function CloseCollectionPanel() end
function ReqSyncCollectionDo() end

-- The server sets each step of fishing.
OnFishObjClick = Fishing.Go
function CheckCanFish() return true end
function OnStopFish() Export2Lua.StopFish() end

-- He has begun to walk.
OnClostFishOper = Fishing.Forget
