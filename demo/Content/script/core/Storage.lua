-- One line of text in a file of the player's data folder.
local Storage = {}

function Storage.Read(file)
  local records = GlobalExport.LoadDataFromLocal(file)
  return records and records[1]
end

function Storage.Write(file, line)
  GlobalExport.OpenLocalFile(file)
  GlobalExport.SaveDataToLocal(file, line)
  GlobalExport.CloseLocalFile(file)
end

return Storage
