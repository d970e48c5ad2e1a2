namespace Corelay.Actors;

// Lightning from an actor to others: lines that the server ties and unties, and flashes that end by themselves.
public abstract partial class CustomActor
{
    private List<ActorLine>? _lines;

    /// <summary>Takes the place of the line with the same id.</summary>
    public void PlayLineEffect(LineInfo lineInfo)
    {
        RemoveLineEffect(lineInfo);
        AddLine(lineInfo, null);
    }

    public void PlayLineLimitTimeEffect(LineInfo lineInfo, float nTime) => AddLine(lineInfo, Now + nTime);

    public void RemoveLineEffect(LineInfo lineInfo)
    {
        int index = _lines?.FindIndex(line => line.DisappearTime is null && line.Id == lineInfo.lineId) ?? -1;
        if (index >= 0)
            RemoveLineAt(index);
    }

    /// <summary>Draws all lines that the server has tied anew.</summary>
    public void loadLineEffect()
    {
        foreach (LineInfo line in lineModule.lineInfos)
            PlayLineEffect(line);
    }

    private void AddLine(LineInfo info, float? disappearTime)
    {
        if (resHelper is not null && DataManager.lineDataProvider.GetLineData(info.lineConfigId) is { } look)
            (_lines ??= []).Add(new ActorLine(this, info, look, disappearTime));
    }

    private void DropExpiredLines(float time)
    {
        for (int i = (_lines?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (time >= _lines![i].DisappearTime)
                RemoveLineAt(i);
        }
    }

    private void RemoveAllLines()
    {
        while (_lines is { Count: > 0 })
            RemoveLineAt(_lines.Count - 1);
    }

    private void RemoveLineAt(int index)
    {
        _lines![index].Remove();
        _lines.RemoveAt(index);
    }
}
