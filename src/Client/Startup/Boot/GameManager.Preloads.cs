/*
 * Runs the last loading stage of the start as a coroutine that both boot paths wait for once the
 * tables are read. ProcessPreLoad takes its stages in order: footprint effects, shaders, the jobs
 * of the preload table, the pools, the font glyphs. Each row of the table becomes an iterator that
 * RunPreloads steps by hand; the loads report back through callbacks, which change a flag or a
 * counter that the iterator checks once a frame. Prefabs, sprites and textures end up in the
 * manager's shared dictionaries, where GetPrefabObject, GetSprite and GetTexture find them.
 */
using System.Collections;
using System.Numerics;
using Corelay.DLL;
using Corelay.Game.ResourceLoader;
using Engine;

// What is loaded before the game begins, so that its first scene doesn't stall.
public partial class GameManager
{
    /// <summary>
    /// Also the percentage that FillReserves shows after this pool, so a change here changes the
    /// text on the screen.
    /// </summary>
    private const int HeadTitleCount = 60;
    private const int TalkControlCount = 10;
    private const int PanelFloatTipCount = 60;
    /// <summary>
    /// Holds for each model, not for all together: every row of the table passes it along with its
    /// own monster.
    /// </summary>
    private const int MonsterModelCount = 10;
    private const int PlayerModelCount = 5;
    private const int SecondsUntilPlatesExpire = 60;

    /// <summary>Nothing may keep a player from starting: when no preload has ended for so many seconds, the rest is given up.</summary>
    private const double LongestSilence = 60;

    /// <summary>
    /// The tables must be read before the first step, because the effects here and the rows in
    /// RunPreloads come from DataManager. Each yielded iterator ends before the next stage begins.
    /// </summary>
    private IEnumerator ProcessPreLoad()
    {
        // The first run of a job shows its footprints at once.
        foreach (uint effect in DataManager.actorShowDataProvider.FootPrintEffects)
            EffectManager.PreLoad(effect);
        yield return LoadShaders();
        yield return RunPreloads();
        yield return FillReserves();
        RenderFontText();
    }

    private IEnumerator LoadShaders()
    {
        Mark(RbiType.eLoad, RbiLogDefine.sLoadShader, RbiState.eStart);
        Mark(RbiType.eClient, "2", RbiState.eStep6);
        long start = Brisa.GetRealTime();
        _viewLoader.SetTipsPreLoadShader();
        yield return ShaderManager.LoadShaders();
        Mark(RbiType.eLoad, RbiLogDefine.sLoadShader, RbiState.eCompelete);
        LogCost("LoadShaders", start);
    }

    /// <summary>Steps all jobs of the table side by side, until the last one has ended.</summary>
    private IEnumerator RunPreloads()
    {
        Mark(RbiType.eClient, "2", RbiState.eStep7);
        Mark(RbiType.eLoad, RbiLogDefine.sLoadCommonPre, RbiState.eStart);

        List<PreLoadInfo> rows = DataManager.globalDataProvider.PreLoadInfos;
        // Each ended job moves the bar by this much: with a PreProcessStep of 0.25 and 9 rows,
        // 0.45 / 9 = 0.05. Rows with an unknown action count in the divisor but never move the
        // bar. An empty table gives infinity, which is not used, since there is no job to end.
        float share = (_viewLoader.PreProcessStep + 0.2f) / rows.Count;
        float progress = _viewLoader.GetCurrentProgress();
        var jobs = new List<(string Name, IEnumerator Steps)>();
        foreach (PreLoadInfo row in rows)
        {
            // Creating the iterator runs none of its body. A bad id in a row therefore throws at
            // the first step, inside GoesOn, and not here.
            if (CreatePreload(row) is { } job)
                jobs.Add((row.Action + row.Arg1, job));
            else
                Log.Error($"PreLoad Error unknow action {row.Action}");
        }

        int total = jobs.Count;
        // All jobs share this start, so the cost logged for a job runs from the start of the whole
        // batch.
        long start = Brisa.GetRealTime();
        double lastEnd = Runtime.Current.Clock.Time;
        while (jobs.Count > 0)
        {
            // Decided once per pass. The first removal resets lastEnd, but the jobs that are left
            // must still be dropped in the same pass.
            bool late = Runtime.Current.Clock.Time - lastEnd > LongestSilence;
            // Backwards, because RemoveAt moves only the entries behind i, and those have had
            // their turn.
            for (int i = jobs.Count - 1; i >= 0; i--)
            {
                (string name, IEnumerator steps) = jobs[i];
                if (GoesOn(name, steps) && !late)
                    continue;
                if (late)
                    Log.Error($"The preload {name} takes too long and is given up.");
                jobs.RemoveAt(i);
                lastEnd = Runtime.Current.Clock.Time;
                LogCost(name, start);
                _viewLoader.SetProgress(progress += share);
                // The ended job is already out of the list: with 8 jobs and 2 left this shows 75,
                // and the last one brings 100.
                _viewLoader.SetLoadingText(Language.Fill(Language.TipsPreLoad, (total - jobs.Count) * 100f / total));
            }
            yield return null;
        }
        Mark(RbiType.eLoad, RbiLogDefine.sLoadCommonPre, RbiState.eCompelete);
    }

    /// <summary>
    /// Takes one step and tells whether the job has more to do. An exception ends only its own job.
    /// What the job yields is ignored, so jobs may yield nothing but null: a nested iterator or a
    /// wait would not be run.
    /// </summary>
    private static bool GoesOn(string name, IEnumerator job)
    {
        try
        {
            return job.MoveNext();
        }
        catch (Exception e)
        {
            Log.Exception(e, $"Preload {name}");
            return false;
        }
    }

    private IEnumerator? CreatePreload(PreLoadInfo row) => row.Action switch
    {
        "LoadPlayerDefaultModel" => LoadPlayerDefaultModel(row),
        "LoadMonsterDefaultModel" => LoadMonsterDefaultModel(row),
        "LoadCommonPrefab" => LoadCommonPrefab(row),
        "LoadCommonSprite" => LoadCommonSprite(row),
        "LoadCommonTexture" => LoadCommonTexture(row),
        "LoadCommonEffect" => LoadCommonEffect(row),
        _ => null,
    };

    /// <summary>The first part of the body, every part of the weapon, and the archives of the model's skill effects.</summary>
    private IEnumerator LoadPlayerDefaultModel(PreLoadInfo row)
    {
        ushort model = ParseId(row.Arg1);
        ActorShowData[]? body = DataManager.actorShowDataProvider.GetActorShowData(model, (int)CommonModelType.Body, ParseId(row.Arg2));
        ActorShowData[]? weapon = DataManager.actorShowDataProvider.GetActorShowData(model, (int)CommonModelType.Weapon, ParseId(row.Arg3));
        // Without a body part or without weapon data no model is loaded at all, and the job waits
        // for the effects only.
        ActorShowData[] parts = body is { Length: > 0 } && weapon != null ? [body[0], .. weapon] : [];
        var effects = DataManager.effectDataProvider.GetSkillEffects(model).Values;

        // Requests still open, shared with the callbacks. One body part, two weapon parts and
        // three known effects make 6; the job ends when all have reported. A callback that stays
        // away leaves the job to the time limit in RunPreloads.
        int missing = 0;
        foreach (ActorShowData part in parts)
        {
            if (part.AssetBundle.Length == 0)
                continue;
            missing++;
            ActorMgr.Instance.LoadCommonModel(part.AssetBundle, part.Mesh, instance =>
            {
                // Counted down before the null check, so that a failed load doesn't hold up the
                // job.
                missing--;
                instance?.SetActive(false);
                if (instance != null)
                    ActorMgr.Instance.CacheCommonModel(part.AssetBundle, part.Mesh, PlayerModelCount);
                return true;
            });
        }
        foreach (SkillEffectData effect in effects)
        {
            if (!ResManager.Knows(effect.AssetBundleName))
                continue;
            missing++;
            ResManager.LoadPrefab(effect.AssetBundleName, [], _ => missing--);
        }
        while (missing > 0)
            yield return null;
    }

    /// <summary>The start doesn't wait for a monster's model.</summary>
    private static IEnumerator LoadMonsterDefaultModel(PreLoadInfo row)
    {
        ushort monster = ParseId(row.Arg1);
        ActorMgr.Instance.LoadCommonModel(CommonModelType.Monster, monster, instance =>
        {
            // The clone is never given back, which keeps the model loaded.
            instance?.SetActive(false);
            if (instance != null)
                ActorMgr.Instance.CacheCommonModel(CommonModelType.Monster, monster, MonsterModelCount);
            return true;
        });
        yield return null;
    }

    /// <summary>Loads an archive with all that it needs, and leaves it loaded.</summary>
    internal static IEnumerator LoadMonsterModel(string archive)
    {
        if (ResourceLoaderManager.LoadBundleAsync(archive) is not { } load)
            yield break;
        // Relies on a runner that waits for what is yielded, so this can't become a job of
        // RunPreloads as it stands.
        yield return load;
        ResourceLoaderManager.ReleaseLoadBundleAsyncOperation(load);
    }

    private IEnumerator LoadCommonPrefab(PreLoadInfo row)
    {
        // An archive that the resource manager doesn't know counts as done, without an error.
        bool done = !ResManager.Knows(row.Arg1);
        if (!done)
        {
            _resHelper!.AsyncLoadPrefab(row.Arg1, row.Arg2, loaded =>
            {
                KeepPrefab(row.Arg1, row.Arg2, loaded);
                // Sets the flag that ends the wait below and returns true in one go; the error
                // callback does the same with the result of ReportMissing.
                return done = true;
            }, (_, _) => done = ReportMissing(row));
        }
        while (!done)
            yield return null;
    }

    private IEnumerator LoadCommonSprite(PreLoadInfo row)
    {
        bool done = !ResManager.Knows(row.Arg1);
        if (!done)
        {
            _resHelper!.AsyncLoadSprites(row.Arg1, row.Arg2, sprites =>
            {
                // The key is the archive alone, so the first set stays when a second row names the
                // same archive.
                _sprites.TryAdd(row.Arg1, sprites);
                return done = true;
            }, (_, _) => done = ReportMissing(row));
        }
        while (!done)
            yield return null;
    }

    private IEnumerator LoadCommonTexture(PreLoadInfo row)
    {
        bool done = !ResManager.Knows(row.Arg1);
        if (!done)
        {
            _resHelper!.AsyncLoadTexture(row.Arg1, row.Arg2, texture =>
            {
                // No error callback is passed here, so a failure shows as null. A texture that is
                // still alive is kept; only a missing or destroyed one is replaced.
                if (texture == null)
                    ReportMissing(row);
                else if (!_textures.GetValueOrDefault(row.Arg1).IsAlive())
                    _textures[row.Arg1] = texture;
                return done = true;
            });
        }
        while (!done)
            yield return null;
    }

    /// <summary>Plays an effect as often as the row says, to have as many of it in the pool.</summary>
    private IEnumerator LoadCommonEffect(PreLoadInfo row)
    {
        if (!uint.TryParse(row.Arg1, out uint id) || DataManager.effectDataProvider.GetEffectInfo(id) is not { } effect)
        {
            Log.Error($"PreLoad: there is no effect {row.Arg1}");
            yield break;
        }
        bool noClip = row.Arg3.Trim().Equals("true", StringComparison.OrdinalIgnoreCase);
        // The quality manager has no level yet, and each level has assets of its own.
        var quality = (QualityLevels)SettingManager.quality_level;
        var plays = new List<EffectInstance?>();
        // Plays at least once: "5" gives five plays, while "0" or an unreadable count gives one.
        do
        {
            plays.Add(EffectManager.PlayEffect(effect, unmanaged: true, loaded: instance => instance.PreLoad(noClip), quality: quality));
        }
        while (int.TryParse(row.Arg2, out int count) && plays.Count < count);
        // An effect that fails to load calls nobody back.
        while (plays[0] is { state: LoadState.Loading })
            yield return null;
        // Ended together, and only after the first has left the loading state, so that the plays
        // overlap instead of following one another. Plays that gave null are skipped.
        plays.ForEach(play => play?.Destory());
    }

    /// <summary>A frame for each pool, so that the bar keeps moving.</summary>
    private IEnumerator FillReserves()
    {
        ShowReserves(0);
        yield return null;
        HeadTitleControllerPool.singleton.minReserveCount = HeadTitleCount;
        HeadTitleControllerPool.singleton.latten = SecondsUntilPlatesExpire;
        ShowReserves(HeadTitleCount);
        yield return null;
        TalkControllerPool.singleton.minReserveCount = TalkControlCount;
        // The counts serve as percentages: 60 after the first pool, then 60 + 10 = 70.
        ShowReserves(HeadTitleCount + TalkControlCount);
        yield return null;
        PanelFloatTipPool.noIcon.minReserveCount = PanelFloatTipCount;
        PanelFloatTipPool.noIcon.latten = SecondsUntilPlatesExpire;
        PanelFloatTipPool.withIcon.minReserveCount = PanelFloatTipCount / 4;
        PanelFloatTipPool.withIcon.latten = SecondsUntilPlatesExpire;
        _viewLoader.SetLoadingText(Language.TipsLoadFontText);
        yield return null;
    }

    private void ShowReserves(int percent) => _viewLoader.SetLoadingText(Language.Fill(Language.TipsPreInitResText, percent));

    /// <summary>Draws the characters that the game shows most into the glyph atlas.</summary>
    private static void RenderFontText()
    {
        Mark(RbiType.eClient, "2", RbiState.eStep8);
        Mark(RbiType.eLoad, RbiLogDefine.sLoadText, RbiState.eStart);
        // If the text asset or the Text component on the canvas is missing, the glyphs are skipped
        // and the start goes on.
        if (Runtime.Current.Assets.BuiltIn<TextAsset>("Text") is { } characters
            && SceneObject.Find("Canvas")?.GetComponent<Text>() is { } canvas)
        {
            canvas.Font.Request(characters.Text, canvas.FontSize);
        }
        Mark(RbiType.eLoad, RbiLogDefine.sLoadText, RbiState.eCompelete);
    }

    private static bool ReportMissing(PreLoadInfo row)
    {
        Log.Error($"PreLoad: {row.Arg2} of {row.Arg1} can't be loaded");
        return true;
    }

    /// <summary>
    /// Accepts 0 to 65535. Empty text, "-1" or "70000" throws, which GoesOn logs before it drops
    /// that job.
    /// </summary>
    private static ushort ParseId(string text) =>
        ushort.TryParse(text, out ushort id) ? id : throw new FormatException($"\"{text}\" is no id");
}
