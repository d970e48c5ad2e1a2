using System.Numerics;
using Engine;

// The camera rig under the names that scripts know, and the distance that each scene starts with.
public partial class LogicManager
{
    private const string SpecialCameraTable = "configs/scene/SpecialSceneCameraInfo.csv";

    private readonly DictionaryContainer<SpecialCameraInfo> m_SpecialCameraInfo = new();

    /// <summary>Follows the player and turns.</summary>
    public static SceneObject? cameraRoot { get => Rig.Root; set => Rig.Root = value; }

    /// <summary>Its local z is the camera's distance, a negative number.</summary>
    public static SceneObject? cameraMiddle { get => Rig.Middle; set => Rig.Middle = value; }

    private static CameraRig Rig => Runtime.Current.Get<CameraRig>();

    public static void CreateSceneCameraRoot() => Rig.Build();

    /// <summary>Gives the rig its follow camera, if it has none.</summary>
    public static void TryCreateAndRefreshCamera(int nSceneId) => Rig.Refresh(fromAbove: SceneRow(nSceneId) is { bCameraTop: true });

    /// <summary>At once when the time is NaN, else smoothly.</summary>
    public static void SetMiddleCameraDistance(float nDistance, float time) => Rig.SetDistance(nDistance, time);

    /// <summary>Shifts the camera and both limits of the zoom.</summary>
    public static void SetMiddleCameraDistanceDiff(float nDiffDistance) => Rig.SetOffset(nDiffDistance);

    /// <summary>Comes nearer by the distance and tilts by the degrees. A zoom beyond a limit is refused.</summary>
    public static void Zoom(float distance, float angle) => Rig.Zoom(distance, angle);

    public static void ZoomMax() => Rig.ZoomOut();

    public static Vector3 GetCameraEulerAngles() => cameraRoot?.Transform.EulerAngles ?? Vector3.Zero;

    /// <summary>Takes the view over from a cut-scene's camera, and turns back in so many seconds.</summary>
    public static void SetCameraFadeBack(Camera from, float fRotTime) => Rig.TakeOverFrom(from, fRotTime);

    public static void SetCameraTransformImmediate(Transform t) => Rig.PlaceAt(t);

    /// <summary>The table is optional.</summary>
    private void LoadSpecialSceneCameraInfo()
    {
        if (DataManager.GetConfigByte(SpecialCameraTable) is null || DataManager.GetCSVLoader(SpecialCameraTable, false) is not { } table)
            return;
        foreach (SpecialCameraInfo row in table.Read<SpecialCameraInfo>())
            m_SpecialCameraInfo.Set(row.nSceneId, row);
    }

    /// <summary>Two scenes on one level share the rig. Here <see cref="sceneId"/> is still the scene that is left.</summary>
    private void SetUpCamera(int newSceneId)
    {
        SceneInfo? left = SceneRow(sceneId);
        if (m_SpecialCameraInfo.Get((uint)newSceneId) is { } special)
            Rig.NextDistance = special.nCameraZ;
        else if (sceneId == 0 || left is { bCameraTop: true } || m_SpecialCameraInfo.Get((uint)sceneId) is not null)
            Rig.NextDistance = CameraRig.NormalDistance;

        if (sceneId == 0 || left is null || left.sSceneFileName != SceneRow(newSceneId)?.sSceneFileName || cameraRoot is null)
            Rig.Build();
        else
            Rig.Follower?.ResetInitParam();
        TryCreateAndRefreshCamera(newSceneId);
    }

    private sealed class SpecialCameraInfo
    {
        public uint nSceneId = 0;
        public int nCameraZ = 0;
    }
}
