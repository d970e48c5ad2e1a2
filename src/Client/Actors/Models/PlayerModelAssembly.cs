using Engine;

namespace Corelay.Actors;

/// <summary>
/// One request for a player-shaped model: it collects body, weapons, back piece and wings from the cache and puts them together.
/// </summary>
internal sealed class PlayerModelAssembly
{
    private readonly ushort _modelId;
    private readonly ActorShowData[] _rows;
    private readonly SceneObject[] _parts;
    private readonly ActorMgr.LoadActorShowDelegate _completed;
    private readonly Action? _failed;
    private int _missing;
    private bool _hasFailed;

    private PlayerModelAssembly(ushort modelId, ActorShowData[] rows, ActorMgr.LoadActorShowDelegate completed, Action? failed)
    {
        (_modelId, _rows, _completed, _failed) = (modelId, rows, completed, failed);
        _parts = new SceneObject[rows.Length];
        _missing = rows.Length;
    }

    /// <summary>False when the outfit table has no such body or weapon; neither callback runs then.</summary>
    public static bool Start(
        ushort modelId, ushort body, ushort weapon, ushort back, ushort wings, ActorMgr.LoadActorShowDelegate completed, Action? failed)
    {
        if (Rows(CommonModelType.Body, body) is not [{ } bodyRow, ..] || Rows(CommonModelType.Weapon, weapon) is not { } weaponRows)
            return false;
        if (DataManager.actorModelDataProvider.GetActorModelInfo(modelId) is not { } model)
            return Refuse("the model has no row");

        List<ActorShowData> rows = [bodyRow];
        for (int i = 0; i < weaponRows.Length; i++)
            rows.AddRange(Enumerable.Repeat(weaponRows[i], (i == 0 ? model.weapon_0_attach : model.weapon_1_attach).Count));
        rows.AddRange(Rows(CommonModelType.Back, back)?.Take(1) ?? []);
        rows.AddRange(Rows(CommonModelType.Wing, wings)?.Take(1) ?? []);
        if (rows.Find(row => ModelKey.Of(row).IsEmpty) is { } unnamed)
            return Refuse($"the part {unnamed.Mesh} has no archive");

        new PlayerModelAssembly(modelId, [.. rows], completed, failed).RequestParts();
        return true;

        ActorShowData[]? Rows(CommonModelType type, ushort show) =>
            DataManager.actorShowDataProvider.GetActorShowData(modelId, (int)type, show);

        bool Refuse(string reason)
        {
            Log.Error($"___loadActorShowInternal ERROR__ model_id:{modelId}  msg:{reason}");
            failed?.Invoke();
            return true;
        }
    }

    /// <summary>Hangs each part on the bone for its kind and gives the body. A part for which the body has no bone is hidden.</summary>
    public static SceneObject Attach(ushort modelId, SceneObject[] parts, ActorShowData[] rows, List<SceneObject>? weapons)
    {
        SceneObject body = parts[0];
        ActorModelData model = DataManager.actorModelDataProvider.GetActorModelInfo(modelId) ?? new ActorModelData();
        int weaponCount = 0;
        for (int i = 1; i < parts.Length; i++)
        {
            SceneObject part = parts[i];
            if (rows[i].Family == CommonModelType.Back)
            {
                Hang(part, model.Back, part.Name.StartsWith("back", StringComparison.Ordinal) ? part.Name : $"back{part.Name}");
            }
            else if (rows[i].Family == CommonModelType.Wing)
            {
                Hang(part, model.Wings, $"wings{part.Name}");
            }
            else
            {
                // The first weapon stands in the list once for each of its bones, then the second one.
                int index = weaponCount++;
                bool isFirst = index < model.weapon_0_attach.Count;
                index -= isFirst ? 0 : model.weapon_0_attach.Count;
                string? bone = (isFirst ? model.weapon_0_attach : model.weapon_1_attach).ElementAtOrDefault(index);
                if (Hang(part, bone, $"weapon{(isFirst ? 0 : 1)}_{index}"))
                    weapons?.Add(part);
            }
        }
        return body;

        bool Hang(SceneObject part, string? boneName, string name)
        {
            if (string.IsNullOrEmpty(boneName) || body.FindInTree(boneName) is not { } bone)
            {
                part.SetActive(false);
                return false;
            }
            part.Name = name;
            part.HangOn(bone.Transform);
            return true;
        }
    }

    private void RequestParts()
    {
        for (int i = 0; i < _rows.Length && !_hasFailed; i++)
        {
            int index = i;
            ActorMgr.Models.Load(ModelKey.Of(_rows[i]), part => OnPartArrived(index, part));
        }
    }

    private bool OnPartArrived(int index, SceneObject? part)
    {
        if (_hasFailed)
            return false;
        if (part is null)
        {
            _hasFailed = true;
            Array.ForEach(_parts, ActorMgr.Models.Release);
            _failed?.Invoke();
            return false;
        }

        // Nobody shall see a part that waits for the others.
        part.SetActive(false);
        _parts[index] = part;
        if (--_missing == 0)
            Complete();
        return true;
    }

    /// <summary>From here on the parts are the caller's, whatever happens to him.</summary>
    private void Complete()
    {
        try
        {
            _parts[0].SetActive(true);
            _completed(Attach(_modelId, _parts, _rows, null), _parts, _rows);
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, $"Installing player model {_modelId}");
        }
    }
}
