-- What hangs from the middle of the top edge stands in one column, so that nothing covers anything else: the duel's bars,
-- the target's frame, the card with the keys, the notices. Emits "TopEdgeChanged".
local Events = require("core/Events")

local TopEdge = {}

local Rows = { "Duel", "Target", "Keys", "Notices" }
local Margin, Gap = 16, 6

local heights = {}

-- The row shows this node from now on; nil leaves it empty.
function TopEdge.Fill(row, node)
  heights[row] = node and node.Transform.Rect.Height + Gap
  Events.Emit("TopEdgeChanged")
end

-- Moves the node below the rows that come before its own.
function TopEdge.Place(row, node)
  local depth = Margin
  for _, other in ipairs(Rows) do
    if other == row then break end
    depth = depth + (heights[other] or 0)
  end
  node.Transform.AnchoredPosition = Engine.Vector2(node.Transform.AnchoredPosition.x, -depth)
end

return TopEdge
