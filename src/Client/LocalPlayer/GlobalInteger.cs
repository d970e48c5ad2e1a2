namespace Corelay.LocalPlay;

/// <summary>A global key that is read when first needed. A negative value isn't kept, but read again each time.</summary>
internal struct GlobalInteger(string key)
{
    private int _value = -1;

    public int Read() => _value >= 0 ? _value : _value = GlobalValues.Integer(key);
}
