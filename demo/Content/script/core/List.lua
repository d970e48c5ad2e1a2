-- A scrolling list of a screen. Only the items in view exist; `show` fills one with an element, again and again as it scrolls.
-- The node at the path is a ScrollView with the children "Content" and "Item", the hidden template of an item.
local List = {}
List.__index = List

-- Options: show(node, element, item), click(element), gap, class (LuaListBox, or ListBoxVHeight for items of uneven height).
function List.New(screen, path, options)
  local template = screen:Find(path .. "/Item")
  local box = screen:Find(path .. "/Content"):AddComponent(options.class or LuaListBox)
  local size = template.Transform.SizeDelta

  box:SetGap(options.gap or 0, options.gap or 0)
  box:SetItemCreateHandle(function(item)
    local node = item.SceneObject:FindChild("Item")
    if not node then
      node = Engine.SceneObject.Copy(template, item.Transform, false)
      node.Name = "Item"
      node:SetActive(true)
    end
    item:SetUpdateHandle(function(_, _, element) options.show(node, element, item) end)
    item:SetClickHandle(function(_, _, _, element)
      if options.click then options.click(element) end
    end)
  end)
  box:SetItemSize(size.x, size.y)
  return setmetatable({ box = box }, List)
end

-- Each element is a table.
function List:Set(elements)
  local data = ListData()
  for _, element in ipairs(elements) do data:Add(element) end
  self.count = #elements
  self.box:Data(data)
end

-- The elements have changed, but not their number.
function List:Refresh()
  self.box:FreshFixCountData()
end

function List:ScrollToEnd()
  self.box:SetShowIndex(self.count - 1)
end

return List
