-- News from the web, the list of the villagers, and what the device and the link can do.
local Calls = require("net/Calls")
local Events = require("core/Events")
local Lang = require("core/Lang")
local Link = require("net/Link")
local ListPanel = require("screens/ListPanel")
local Storage = require("core/Storage")

local NoticeBoard = {}

-- Keeps the number of the last issue that he has read.
local ReadFile = "news.txt"
local Villagers, EchoSeconds = 100, 1
local ReminderId, ReminderSeconds = 1, 3600

local function Now()
  return Engine.Runtime.Current.Clock.RealTime
end

local function OpenPage(title, note, opened)
  ListPanel:Open({ title = title, note = note, gold = { label = Lang.Text("board.back"), click = NoticeBoard.Open }, opened = opened })
end

-- The host reads no lists from JSON, so the stories are an object with the keys "1", "2" ...
local function ShowNews(panel, news)
  local rows = {}
  local function Read(chosen)
    for _, row in ipairs(rows) do row.isMarked = row == chosen end
    panel:SetNote(chosen.text)
    panel:Refresh()
  end

  local isNew = Storage.Read(ReadFile) ~= tostring(news.issue)
  while news.stories[tostring(#rows + 1)] do
    local story = news.stories[tostring(#rows + 1)]
    rows[#rows + 1] = { name = story.title, text = story.text, value = isNew and Lang.Text("board.new") or nil, click = Read }
  end
  Storage.Write(ReadFile, tostring(news.issue))
  panel:SetRows(rows)
  if rows[1] then Read(rows[1]) end
end

local function OpenNews()
  OpenPage(Lang.Text("board.news"), Lang.Text("board.fetching"), function(panel)
    local root = panel.root
    GlobalExport.Get((Storage.Read("web.txt") or "") .. "/news", function(reply)
      if panel.root ~= root then return end
      local news = reply and GlobalExport.JsonToLuaRec(reply)
      if news and news.stories then ShowNews(panel, news) else panel:SetNote(Lang.Text("board.noNews")) end
    end)
  end)
end

local function OpenRoster()
  OpenPage(Lang.Text("board.villagers"), Lang.Text("board.fetching"), function(panel)
    panel:Listen("Roster", function(villagers)
      local rows = {}
      for i, villager in ipairs(villagers) do
        local number, name, level = unpack(villager)
        rows[i] = { name = number .. ". " .. name, value = Lang.Text("board.level", level) }
      end
      panel:SetNote(Lang.Text("board.scroll", #rows))
      panel:SetRows(rows)
    end)
    Calls.AskRoster(Villagers)
  end)
end

local function AskForReminder()
  GlobalExport.RegisterLocalPushNotification({
    notifyId = ReminderId, timeInterval = ReminderSeconds, title = Lang.Text("login.title"), content = Lang.Text("board.reminderText"),
    extraData = { booth = "Notices" },
  })
  Events.Emit("Notice", Lang.Text("board.reminded"))
end

local function MakeError()
  Events.Emit("Notice", Lang.Text("board.errorMade"))
  error("this error is made on purpose")
end

local function ShowDevice(panel, echoSeconds)
  local echo = echoSeconds and string.format("%.0f ms", echoSeconds * 1000) or "..."
  panel:SetNote(Lang.Text("board.note", Export2Lua.GetBatteryLevel(), Export2Lua.GetWifiLevel(), echo))
end

function NoticeBoard.Open()
  ListPanel:Open({
    title = Lang.Text("board.title"),
    rows = {
      { name = Lang.Text("board.news"), value = "›", click = OpenNews },
      { name = Lang.Text("board.villagers"), value = "›", click = OpenRoster },
      { name = Lang.Text("board.remind"), click = AskForReminder },
      { name = Lang.Text("board.error"), click = MakeError },
      { name = Lang.Text("board.cut"), click = Link.Close },
    },
    opened = function(panel)
      local function Echo() Calls.Echo(Now()) end
      panel:Listen("Echoed", function(sentAt) ShowDevice(panel, Now() - sentAt) end)
      panel:Every(EchoSeconds, Echo)
      ShowDevice(panel)
      Echo()
    end,
  })
end

return NoticeBoard
