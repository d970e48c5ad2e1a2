public partial class LogicManager
{
    private readonly List<int> listDropTargetInfo = [];

    public bool CheckActorFirstDamageInfo(object actor) => false;

    private void RegisterHandlers() { }

    private void UnRegisterHandlers() { }
}
