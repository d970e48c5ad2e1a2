using Sarvil;

/// <summary>How much the device draws. It keeps a level, by which nothing goes yet.</summary>
[CustomLuaClass]
public class QualityManager : Manager
{
    public QualityLevels m_level = QualityLevels.Medium;

    public void Init() { }
    public void Setup() { }
}

[CustomLuaClass]
public enum QualityLevels
{
    None = 0,
    Low = 1,
    Medium = 2,
    High = 3,
}
