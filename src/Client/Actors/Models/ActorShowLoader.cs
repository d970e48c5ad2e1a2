/*
 * Looks up the body row and the weapon rows, asks the caller's loader for a template per row, and
 * builds the model when the last one has arrived. Rows and templates share their index: 0 is the
 * body, the weapons follow from 1. The model is made of copies, so the templates stay as they were
 * loaded.
 */
using Engine;

namespace Corelay.Actors;

/// <summary>
/// Puts a display model together from a body and its weapons, past the model cache: the caller loads, and owns the result.
/// </summary>
public static class ActorShowLoader
{
    private const string PartName = "mesh";

    public delegate void ABLoadFunc(string archive, string asset, Action<SceneObject> onLoaded, Action onFailed);

    /// <summary>
    /// Model 1, body 2 and weapon 3 give 4295098371. Keys are distinct only as long as body and
    /// weapon ids stay below 65536.
    /// </summary>
    public static ulong MakeShowKey(uint modelId, uint bodyId, uint weaponId) => ((ulong)modelId << 32) + ((ulong)bodyId << 16) + weaponId;

    /// <summary>False when the table lacks the body or the weapon. If a part fails to load, the log says so and no model comes.</summary>
    public static bool LoadActorShow(uint modelId, uint bodyId, uint weaponId, Action<SceneObject> onFinished, ABLoadFunc load)
    {
        ActorShowDataProvider shows = DataManager.actorShowDataProvider;
        if (shows.GetActorShowData(modelId, (int)CommonModelType.Body, bodyId) is not [ActorShowData body, ..]
            || shows.GetActorShowData(modelId, (int)CommonModelType.Weapon, weaponId) is not { } weapons)
        {
            return false;
        }

        ActorModelData model = DataManager.actorModelDataProvider.GetActorModelInfo((ushort)modelId) ?? new();
        ActorShowData[] rows = [body, .. weapons];
        var templates = new SceneObject[rows.Length];
        // Holds the full count before the first load, so a loader that answers at once can't
        // finish the model early. onFinished may then run before this method returns.
        int missing = rows.Length;
        foreach ((int index, ActorShowData row) in rows.Index())
        {
            load(row.AssetBundle, row.Mesh, OnLoaded, () => Log.Error($"Model {modelId}: {row.Mesh} of {row.AssetBundle} can't be loaded"));

            void OnLoaded(SceneObject template)
            {
                templates[index] = template;
                if (--missing == 0)
                    onFinished(AttachWeapons(model, rows, templates));
            }
        }

        return true;
    }

    private static SceneObject AttachWeapons(ActorModelData model, ActorShowData[] rows, SceneObject[] templates)
    {
        SceneObject body = SceneObject.Copy(templates[0]);
        (string Bone, int Part)[] mounts =
            [(model.WeaponIdle0, 1), (model.Weapon0, 1), (model.WeaponIdle1, 2), (model.Weapon1, 2), (model.Back, templates.Length - 1)];
        foreach (Transform bone in body.GetComponentsInChildren<Transform>(inactiveToo: true))
        {
            foreach ((string name, int part) in mounts)
            {
                // With a single weapon row there are two templates: part 2 is skipped, and part 1
                // goes on the back bone as well.
                if (name.Length > 0 && name == bone.Name && part < templates.Length)
                    Attach(templates[part], bone);
            }
        }

        for (int part = 1; part < rows.Length; part++)
        {
            // An animated part gets a copy on the root, whatever bones matched above.
            if (rows[part].IsAnim)
                Attach(templates[part], body.Transform);
        }

        return body;
    }

    private static void Attach(SceneObject template, Transform parent)
    {
        SceneObject part = SceneObject.Copy(template);
        part.Name = PartName;
        part.HangOn(parent);
    }
}
