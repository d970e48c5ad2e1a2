-- The calls between the scripts and the gate, from the list that both sides read.
-- Server.Enter(connection, ...) sends one; a function in Answers receives the one of its name.
Answers = {}

Export2Lua.SetPackName("Server")
Export2Lua.SetUnPackName("Client")

for _, call in ipairs(GlobalExport.LoadCSV("configs/calls.csv")) do
  if call.Direction == "send" then
    Export2Lua.AddPackProtocol(call.Id, call.Name, call.Signature)
  else
    Export2Lua.AddUnPackProtocol(call.Id, call.Name, call.Signature)
    -- The host looks a function up once and keeps it. This one stays, while the screens come and go.
    Client[call.Name] = function(...)
      local answer = Answers[call.Name]
      if answer then answer(...) end
    end
  end
end
