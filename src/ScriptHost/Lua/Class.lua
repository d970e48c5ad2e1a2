-- Tolk.Class(base, static, instance): a script class on top of a host class. An instance is a table with the host object in "__base".

-- Scripts can make the chains of "__base" and "__parent" circular.
local maxLevels = 100

local function hasMember(object, key)
  -- The host object of an instance whose class builds on another script class.
  for _ = 1, maxLevels do
    if type(object) ~= "table" then break end
    object = rawget(object, "__base")
  end
  local level = getmetatable(object)
  for _ = 1, maxLevels do
    if not level then break end
    if rawget(level, key) ~= nil then return true end
    level = rawget(level, "__parent")
  end
  return false
end

local function assign(object, key, value) object[key] = value end

return function(base, static, instance)
  local construct = getmetatable(base).__call

  -- Called with the class and the caller's arguments.
  local function create(...)
    local object = construct(...)
    local members = instance or {}
    local created = setmetatable({ __base = object }, {
      __index = function(_, key)
        local member = members[key]
        if member ~= nil then return member end
        return object[key]
      end,
      -- What the host object doesn't take is the instance's own.
      __newindex = function(self, key, value)
        if not hasMember(object, key) or not pcall(assign, object, key, value) then rawset(self, key, value) end
      end,
    })
    if members.ctor then members.ctor(created, ...) end
    return created
  end

  return setmetatable(static or {}, { __index = base, __call = create })
end
