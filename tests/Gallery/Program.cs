using System.Numerics;
using Corelay.Gallery;
using Engine;

using var runtime = new Runtime(new RuntimeOptions { Window = true, Title = "Gallery", Width = 1280, Height = 720, ManualStep = 1 / 30f, Embedded = args.Contains("--embedded") });
var camera = new SceneObject("Main Camera").AddComponent<Camera>();
camera.Transform.Position = new Vector3(0, 2, -5);
camera.Transform.LookAt(new Vector3(0, 0.5f, 0));
var sun = new SceneObject("Sun").AddComponent<Light>();
sun.Transform.EulerAngles = new Vector3(25, 70, 0);
new SceneObject("Sky").AddComponent<Sky>();
var box = new SceneObject("Box").AddComponent<MeshRenderer>();
box.Mesh = Shapes.Box(Vector3.One);
box.SharedMaterial = new Material(Shader.Find("Engine/Diffuse")!) { Color = Color.FromRgb(0xC8553D) };
box.Transform.EulerAngles = new Vector3(0, 30, 0);
for (int i = 0; i < 3; i++)
    runtime.Frame();
camera.StartRoutine(Photographer.TakePicture("/tmp/team/drawing-1.png"));
runtime.Frame();
return 0;
