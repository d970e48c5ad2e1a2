local Story = require("game/Story")

local Play = 4

return { Open = function() Story.Watch(Play) end }
