using System.Numerics;
using Engine;
using Sarvil;

/// <summary>One playing effect. Nobody makes one yet.</summary>
[CustomLuaClass]
public class EffectInstance
{
    public void PreLoad(bool noClip) { }

    public void Destory() { }
}
