using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>On a level's root "Map": how many columns and rows of tiles the scene has. With -1 nothing is streamed.</summary>
public sealed class SceneGridInfo : Component
{
    public uint GridSize = CustomSceneManager.GridSize;
    public int MaxGridX = -1;
    public int MaxGridY = -1;
}

/// <summary>On a tile that was baked with its level and stored apart from it: gives its renderers their light maps back.</summary>
public sealed class SceneGroupInfo : Component
{
    public RendererInfo[] RendererList = [];

    protected override void OnCreated()
    {
        foreach (RendererInfo info in RendererList ?? [])
        {
            if (info.Target != null
                && (info.Target == "." ? SceneObject : SceneObject.FindChild(info.Target))?.GetComponent<Renderer>() is { } renderer)
                (renderer.LightMapIndex, renderer.LightMapScaleOffset) = (info.LightmapIndex, info.LightmapOffsetScale);
        }
    }

    public struct RendererInfo
    {
        /// <summary>The path from the tile to the renderer's node; "." is the tile itself.</summary>
        public string? Target;

        public int LightmapIndex;
        public Vector4 LightmapOffsetScale;
    }
}

/// <summary>On a level's object "MapInfo": how the picture of the map lies over the scene.</summary>
public sealed class MapInfo : Component
{
    // The picture's size, in units of the scene.
    public float srcMapWidth;
    public float srcMapHeight;

    // The point of the scene that the middle of the picture shows.
    public float nOffX;
    public float nOffZ;

    // Degrees by which the picture is turned against the scene. The map goes by the turn about the vertical axis.
    public float nRotateX;
    public float nRotateY;
    public float nRotateZ;
}
