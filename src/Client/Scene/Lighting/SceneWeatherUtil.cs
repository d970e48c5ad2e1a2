using Engine;

namespace Corelay.Scene;

/// <summary>
/// Changes the weather of the world scene. The ground's wet shine, its ripples and its smoothness each follow a ramp of their own, so
/// that it gets wet before it ripples and dries last. The particles are the scripts' business.
/// </summary>
public sealed class SceneWeatherUtil
{
    private const float DryingDelay = 6;
    private const float RippleDelay = 4;
    private const string RainTexture = "_Level0";

    private readonly Ramp _brightness = new(seconds: 2, value: 0);
    private readonly Ramp _wave = new(seconds: 2, value: 0);
    private readonly Ramp _smoothness = new(seconds: 1, value: 1);
    private SceneLightingParam? _lighting;
    private SceneObject? _sun;
    private int _weatherId;
    private double _startTime;
    private bool _isChanging;
    private bool _areEffectsDue;

    /// <summary>The lighting set of the world scene. Without one the weather stands still.</summary>
    public static SceneLightingParam? sceneLightParam
    {
        get => Current._lighting;
        set
        {
            if (value == Current._lighting)
                return;
            // Another level is dry and has no drops yet, so the weather that the server has named begins anew.
            int weather = curWeatherId;
            Current._lighting = value;
            ResetCurrentInfo();
            ChangeWeather(0, weather);
        }
    }

    public static SceneObject? sceneDirectLight { get => Current._sun; set => Current._sun = value; }

    /// <summary>0 for no weather.</summary>
    public static int curWeatherId => Current._weatherId;

    private static SceneWeatherUtil Current => Runtime.Current.Get<SceneWeatherUtil>();

    /// <summary>Starts from the weather that is shown, whatever the old id says. An unknown new id throws and changes nothing.</summary>
    public static void ChangeWeather(int nOldWeather, int nNewWeather) => Current.Change(nNewWeather);

    /// <summary>Called in every frame.</summary>
    public static void UpdataWeather() => Current.Step();

    /// <summary>A new level begins dry, at once.</summary>
    public static void ResetCurrentInfo() => Current.Reset();

    /// <summary>Puts the world's light out while a UI scene is shown, and holds a change of weather meanwhile.</summary>
    public static void SetSceneWeather(bool active)
    {
        if (sceneLightParam is { IsDestroyed: false } lighting)
        {
            lighting.SceneObject.SetActive(active);
            Current._isChanging = active;
            if (active)
            {
                lighting.SetupParams();
                // It may have been lit before, and a UI scene that went since then took the rain along.
                lighting.CheckRain();
            }
        }
        sceneDirectLight?.GetComponent<Light>()?.LayerMask = active ? uint.MaxValue : 0;
    }

    private void Change(int weatherId)
    {
        if (weatherId == _weatherId)
            return;
        SceneWeatherDefine? weather = weatherId == 0 ? null : DataManager.sceneDataProvider.GetSceneWeatherDefine(weatherId);
        SceneWeatherDefine? rain = weather is { bRain: true } ? weather : null;
        (_weatherId, _startTime, _isChanging, _areEffectsDue) = (weatherId, Runtime.Current.Clock.Time, true, true);
        _brightness.RunTo(rain?.nMingliang / 100f ?? 0);
        _wave.RunTo(rain?.nRaodong / 100f ?? 0);
        _smoothness.RunTo(rain?.nPinghuaRate / 100f ?? 1);
        if (weather == null)
            return;
        _brightness.Delay = _brightness.IsRising ? 0 : DryingDelay;
        _wave.Delay = _smoothness.Delay = RippleDelay;
        if (rain != null && _lighting.IsAlive())
            StartRain(_lighting);
    }

    private static void StartRain(SceneLightingParam lighting)
    {
        lighting._WeatherCtrlTex0 = Managers.Game.GetTexture(RainTexture);
        lighting._showRain = true;
        if (lighting._WeatherCtrlTex0 == null)
            Log.Error($"gameManager.GetTexture({RainTexture}) is null");
    }

    private void Step()
    {
        if (!_isChanging || !_lighting.IsAlive())
            return;
        float age = (float)(Runtime.Current.Clock.Time - _startTime);
        bool goesOn = _brightness.Step(age, ref _lighting._brightness);
        goesOn |= _wave.Step(age, ref _lighting._wave);
        goesOn |= _smoothness.Step(age, ref _lighting._SmoothnessRate);
        if (!goesOn && !_areEffectsDue)
        {
            _isChanging = false;
            _lighting._showRain &= _brightness.Value > Ramp.Tolerance;
        }
        if (_areEffectsDue && age > 0)
        {
            // The first drops fall a second before the ripples, the last ones a second after them.
            _areEffectsDue = false;
            float delay = _wave.Delay + (_brightness.IsRising ? -1 : 1);
            ScriptCall.Run("WeatherModule.ChangeWeatherEffect", _weatherId, delay);
        }
    }

    private void Reset()
    {
        (_weatherId, _isChanging, _areEffectsDue) = (0, false, false);
        _brightness.Clear();
        _wave.Clear();
        _smoothness.Clear();
        if (_lighting.IsAlive())
            (_lighting._brightness, _lighting._wave, _lighting._SmoothnessRate) = (0, 0, 0);
    }

    /// <summary>One value on its way to another. It stops when it is near enough.</summary>
    private sealed class Ramp(float seconds, float value)
    {
        public const float Tolerance = 0.01f;

        private float _from = value;
        private float _to = value;

        public float Value { get; private set; } = value;

        public float Delay { get; set; }

        public bool IsRising => Value < _to;

        public void RunTo(float end) => (_from, _to) = (Value, end);

        public void Clear() => Value = _from = _to = 0;

        /// <summary>False when it had arrived.</summary>
        public bool Step(float age, ref float shown)
        {
            if (Math.Abs(Value - _to) <= Tolerance)
                return false;
            if (age > Delay)
                shown = Value = Maths.LerpClamped(_from, _to, (age - Delay) / seconds);
            return true;
        }
    }
}
