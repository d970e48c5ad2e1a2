-- Tolk.Class(base, static, instance): a script class on top of a host class. An instance is a table with the host object in "__base".

local function hasMember(object, key)
  -- The host object of an instance whose class builds on another script class.
  while type(object) == "table" do object = rawget(object, "__base") end
  local level = getmetatable(object)
  while level do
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
