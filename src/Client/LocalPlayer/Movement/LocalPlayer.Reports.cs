using System.Numerics;
using Corelay.Formats;

namespace Corelay.LocalPlay;

// What the server hears of the player's own moves: one begin, a change for each new destination, one end.
public partial class LocalPlayer
{
    /// <summary>A begin is out, and no end yet.</summary>
    private bool startSend;

    private (uint X, uint Y) _lastSentDestination;

    /// <summary>Where a hop, a dash or the server is taking him. The server has him there from the start.</summary>
    private (uint X, uint Y)? _landing;

    public override void onMoveStarted(Vector3 dest, bool initiative)
    {
        base.onMoveStarted(dest, initiative);
        if (initiative)
            SendMoveBegin(dest);
        else
            _landing = OnWire(dest);
        ScriptCall.Run("OnClostFishOper");
        actorController.CheckTranfer(false);
    }

    public override void OnMoveChanged(Vector3 dest, bool initiative)
    {
        base.OnMoveChanged(dest, initiative);
        if (initiative)
            SendChangePath(dest);
        else
            _landing = OnWire(dest);
    }

    public override void onMoveStoped(bool initiative)
    {
        base.onMoveStoped(initiative);
        if (initiative)
            SendMoveEnd();
        tryMount = false;
        startSend = false;
    }

    public void SendMoveBegin(Vector3 dest)
    {
        if (startSend)
            return;
        ((uint X, uint Y) from, (uint X, uint Y) to) = (OnWire(GetPositon()), OnWire(dest));
        GameConnection.Instance.Send(new C2S.MoveBegin(from.X, from.Y, to.X, to.Y, LogicManager.sceneMemId));
        (startSend, _landing) = (true, null);
    }

    public void SendChangePath(Vector3 dest)
    {
        ((uint X, uint Y) from, (uint X, uint Y) to) = (OnWire(GetPositon()), OnWire(dest));
        if (!startSend || to == from || to == _lastSentDestination)
            return;
        _lastSentDestination = to;
        GameConnection.Instance.Send(new C2S.ChangePath(from.X, from.Y, to.X, to.Y, LogicManager.sceneMemId));
    }

    public void SendMoveEnd()
    {
        if (!startSend)
            return;
        (uint x, uint y) = OnWire(GetPositon());
        GameConnection.Instance.Send(new C2S.MoveEnd(x, y, LogicManager.sceneMemId));
        (startSend, _lastSentDestination) = (false, default);
    }

    public void SendChangeDir(short angle) => GameConnection.Instance.Send(new C2S.ChangeDir(angle));

    /// <summary>Turns the player and tells the server, which takes the angle in whole radians.</summary>
    public virtual void SetRemoteDirection(Vector3 dir, bool immediately)
    {
        SetDirection(dir, immediately);
        SendChangeDir(WireUnits.ToWholeRadians(dir));
    }

    /// <summary>The server hears the end of a hop, a dash or a push only if it was cut short.</summary>
    private void ReportCutFlight()
    {
        if (_landing is not { } landing || IsPathing || IsLeaping)
            return;
        _landing = null;
        if (OnWire(GetPositon()) == landing)
            return;
        startSend = true;
        SendMoveEnd();
    }

    private static (uint X, uint Y) OnWire(Vector3 point) => (WireUnits.ToPixels(point.X), WireUnits.ToPixels(point.Z));
}
