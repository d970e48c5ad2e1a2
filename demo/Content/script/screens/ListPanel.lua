-- The one panel of all booths: a title, a note, a list of any length and a gold button. It leaves the hero in view.
--
--   ListPanel:Open({
--     title = "Shop", note = "Nothing is charged.",
--     rows = { { name = "Red Robe", value = "6", icon = "icons/item/robe.png", isMarked = false, click = function(row) end } },
--     gold = { label = "Buy", click = function() end },   -- without it, the gold button closes the panel
--     opened = function(panel) panel:Listen(...) end,     -- the panel stands; it ends what it is given, as every screen
--     closed = function() end,
--     showsNames = true,                                  -- the names and titles over the heads stay
--   })
local Lang = require("core/Lang")
local List = require("core/List")
local Screen = require("core/Screen")
local Sound = require("core/Sound")

local ListPanel = Screen.New("ListPanel", { gold = "Window/Gold", hidesHud = true })

local IconRoom = 48

function ListPanel:SetNote(text)
  self:SetText("Window/Note", text or "")
end

-- Shows other rows, from the top.
function ListPanel:SetRows(rows)
  self.list:Set(rows)
end

-- The fields of the rows have changed.
function ListPanel:Refresh()
  self.list:Refresh()
end

function ListPanel:SetGold(label, click)
  self:Button("Window/Gold", label, click)
end

function ListPanel:ShowRow(node, row)
  local name = node:FindChild("Name")
  name:GetComponent(Engine.Text).Value = row.name
  name.Transform.AnchoredPosition = Engine.Vector2(self.nameX + (row.icon and IconRoom or 0), 0)
  node:FindChild("Value"):GetComponent(Engine.Text).Value = row.value or ""
  node:FindChild("Mark"):SetActive(row.isMarked == true)
  self:SetIcon(node:FindChild("Icon"):GetComponent(Engine.RawImage), row.icon)
end

function ListPanel:OnOpen(content)
  self.hidesNames, self.showsTitles = not content.showsNames, content.showsNames
  self.nameX = self:Find("Window/Rows/Item/Name").Transform.AnchoredPosition.x
  self.list = List.New(self, "Window/Rows", {
    gap = 6,
    show = function(node, row) self:ShowRow(node, row) end,
    click = function(row)
      if not row.click then return end
      Sound.Play("knock")
      row.click(row)
    end,
  })

  local function Close() self:Close() end
  local gold = content.gold or { label = Lang.Text("list.done"), click = Close }
  self:OnClick("Window/Close", Close)
  self:SetText("Window/Title", content.title)
  self:SetNote(content.note)
  self:SetRows(content.rows or {})
  self:SetGold(gold.label, gold.click)
  if content.closed then self:Own(content.closed) end
  if content.opened then content.opened(self) end
end

return ListPanel
