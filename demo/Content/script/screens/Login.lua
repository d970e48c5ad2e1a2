-- Choose a server, give a name, enter.
local Lang = require("core/Lang")
local Screen = require("core/Screen")
local Session = require("net/Session")
local Storage = require("core/Storage")
local Timer = require("core/Timer")

local Login = Screen.New("Login", { gold = "Card/Enter", stays = true })

local NameFile = "name.txt"
local SecondsToLeave = 3

function Login:Tell(text)
  self.message = text or ""
  self:SetText("Card/Message", self.message)
end

function Login:Choose(chosen)
  self.server = chosen
  for i, server in ipairs(self.servers) do self:Show("Card/Server" .. i .. "/Mark", server == chosen) end
  self:Tell(chosen.state ~= "1" and Lang.Text("login.closed", chosen.name) or nil)
  self.field:Activate()
end

function Login:Enter()
  local name = self.field.Text:match("^%s*(.-)%s*$")
  if self.server.state ~= "1" then return self:Choose(self.server) end
  if name == "" then
    self.field:Activate()
    return self:Tell(Lang.Text("login.noName"))
  end
  Storage.Write(NameFile, name)
  self:Tell(Lang.Text("login.connecting"))
  Session.Begin(name, self.server)
end

-- `reason` says why the player is here again.
function Login:OnOpen(reason)
  self.servers = GlobalExport.GetGroupServers()[1].servers
  self.field = self:Get("Card/Name", Engine.InputField)
  self.field.Text = Storage.Read(NameFile) or ""
  for i, server in ipairs(self.servers) do
    self:Button("Card/Server" .. i, server.name, function() self:Choose(server) end)
    self:Show("Card/Server" .. i .. "/Open", server.state == "1")
  end
  self:Choose(self.servers[1])
  self:Tell(reason)
  self:Button("Card/Enter", Lang.Text("login.enter"), function() self:Enter() end)

  self:Listen("SessionEnded", function(why)
    self:Tell(why)
    self.field:Activate()
  end)

  -- One slip of the finger doesn't end the game.
  local askedAt = -math.huge
  self:Listen("BackKey", function()
    if Timer.Now() - askedAt < SecondsToLeave then return Export2Lua.ApplicationQuit() end
    askedAt = Timer.Now()
    self:Tell(Lang.Text("login.leave"))
    self:After(SecondsToLeave, function()
      if self.message == Lang.Text("login.leave") then self:Tell(nil) end
    end)
  end)
end

return Login
