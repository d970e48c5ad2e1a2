using System.Globalization;
using System.Numerics;

namespace Corelay.Resources;

/// <summary>A rectangle on the ground that does something when the player steps on it.</summary>
public sealed class TriggerInfo
{
    private const int JumpDataType = 4;
    private const int JumpArguments = 14;

    public int nId;
    public int nSceneId;
    public string sData = "";

    /// <summary>The model that marks the place; 0 for none.</summary>
    public ushort nShowRes;

    public float fDirDeg;
    public bool bDisableOnInit;
    public Vector2 center;
    public Vector2 extent;
    public Vector2 max;
    public Vector2 min;

    /// <summary>What happens: 1 turns the camera, 2 starts a guide, 3 calls the scripts, 4 jumps, 5 gives a buff.</summary>
    public int dataType = -1;

    public string[]? datas;

    // Jumps only: up to three landings, one after the other.
    public Vector3[] destPos = new Vector3[3];
    public byte posSize;
    public Vector2 lastDestPos;
    public int[] tJumpUpIndex = new int[3];
    public int fromArea;
    public int destArea;
    public int[] tJumpReadyIndex = new int[3];
    public int[] tJumpRestIndex = new int[2];

    public bool Contains(Vector3 point) => min.X <= point.X && point.X <= max.X && min.Y <= point.Z && point.Z <= max.Y;

    /// <summary>Whether a segment on the ground touches the rectangle or lies inside it.</summary>
    public bool Intersect(Vector3 posLineStart, Vector3 posLineEnd)
    {
        Vector2 start = new(posLineStart.X, posLineStart.Z), end = new(posLineEnd.X, posLineEnd.Z);

        // A segment that neither begins nor ends inside can only pass through by crossing a diagonal.
        return Contains(posLineStart) || Contains(posLineEnd) || Util.LineIntersect(start, end, min, max)
            || Util.LineIntersect(start, end, new Vector2(min.X, max.Y), new Vector2(max.X, min.Y));
    }

    internal void SetRectangle(float x, float z, float width, float depth)
    {
        center = new Vector2(MathF.Truncate(x), MathF.Truncate(z));
        extent = new Vector2(MathF.Ceiling(width * 0.5f), MathF.Ceiling(depth * 0.5f));
        max = center + extent;
        min = center - extent;
    }

    /// <summary>Reads what the trigger does from <see cref="sData"/>: the type and its arguments between semicolons.</summary>
    internal void DecodeData()
    {
        string[] pieces = sData.Split(';');
        if (!int.TryParse(pieces[0], CultureInfo.InvariantCulture, out int type))
            return;
        dataType = type;
        datas = pieces[1..];
        if (dataType == JumpDataType)
            DecodeJump(datas);
    }

    private void DecodeJump(string[] arguments)
    {
        if (arguments.Length < JumpArguments)
        {
            throw new TableException(
                $"configs/scene/sceneTrigger.csv: jump {nId} has {arguments.Length} arguments, it needs {JumpArguments}");
        }

        for (posSize = 0; posSize < destPos.Length; posSize++)
        {
            int first = 3 * posSize;
            var landing = new Vector3(Number(first), Number(first + 1), Number(first + 2));
            if (Util.AlmostEquals(landing, Vector3.Zero))
                break;
            destPos[posSize] = landing;
            lastDestPos = new Vector2(landing.X, landing.Z);
        }
        for (int i = 0; i < tJumpUpIndex.Length; i++)
        {
            int index = (int)Number(9 + i);
            tJumpUpIndex[i] = index == 0 ? 1 : index;
        }
        fromArea = int.Parse(arguments[12], CultureInfo.InvariantCulture);
        destArea = int.Parse(arguments[13], CultureInfo.InvariantCulture);
        for (int i = 0; i < tJumpReadyIndex.Length; i++)
            tJumpReadyIndex[i] = (int)NumberOr0(14 + i);
        for (int i = 0; i < tJumpRestIndex.Length; i++)
            tJumpRestIndex[i] = (int)NumberOr0(17 + i);

        float Number(int index) => Table.ParseFloat(arguments[index]);
        float NumberOr0(int index) => index < arguments.Length ? Number(index) : 0;
    }
}
