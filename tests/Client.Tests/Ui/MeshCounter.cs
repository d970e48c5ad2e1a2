using Engine;

namespace Client.Tests.Ui;

/// <summary>Counts how often the graphic of its object builds its mesh.</summary>
internal sealed class MeshCounter : MeshEffect
{
    public int Builds { get; private set; }

    protected override void ChangeMesh(UiMeshBuilder mesh) => Builds++;
}
