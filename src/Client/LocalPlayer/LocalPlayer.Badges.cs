namespace Corelay.LocalPlay;

// The badges on the top layer that say what the player does by himself.
public partial class LocalPlayer
{
    /// <summary>A path that ends or is replaced at once never shows its badge.</summary>
    private const byte PathBadgeDelayInFrames = 2;

    private readonly Badge autoFightEffect = new(611, isPlaced: true);
    private readonly Badge autoPathEffect = new(612, isPlaced: true);
    private readonly Badge followEffect = new(644, isPlaced: true);
    private readonly Badge autoWabao = new(642, isPlaced: false);
    private readonly Badge trusteeEffect = new(643, isPlaced: false);
    private byte showAutoPathEffectFrame;

    public void ShowAutoFightUIEffect() => autoFightEffect.Show();

    public void RemoveAutoFightUIEffect() => autoFightEffect.Remove();

    public void CheckShowAutoFightEffect(bool bShow)
    {
        if (!bShow)
            RemoveAutoFightUIEffect();
        else if (m_bIsOnAutoFight)
            ShowAutoFightUIEffect();
    }

    public void ShowAutoPathUIEffect()
    {
        if (showAutoPathEffectFrame == 0)
            showAutoPathEffectFrame = PathBadgeDelayInFrames;
    }

    public void RemoveAutoPathUIEffect()
    {
        showAutoPathEffectFrame = 0;
        autoPathEffect.Remove();
    }

    public void ShowFollowEffect() => followEffect.Show();

    public void RemoveFollowUIEffect() => followEffect.Remove();

    /// <summary>The badge of digging for treasure.</summary>
    public void ShowAutoWabaoUIEffect() => autoWabao.Show();

    public void RemoveAutoWabaoUIEffect() => autoWabao.Remove();

    /// <summary>The scripts run the trusteeship; the host shows it, and ends it when the player runs, fights or is hit.</summary>
    public void ShowTrusteeUIEffect() => trusteeEffect.Show();

    /// <summary>Answers whether there was a trusteeship to end.</summary>
    public bool RemoveTrusteeUIEffect()
    {
        if (!trusteeEffect.Remove())
            return false;
        ScriptCall.Run("CBattleModule.StopTrusteeExpState");
        return true;
    }

    public void ToStopTrustee() => RemoveTrusteeUIEffect();

    public override void playRunAction()
    {
        base.playRunAction();
        RemoveTrusteeUIEffect();
    }

    private void CountDownToPathBadge()
    {
        if (showAutoPathEffectFrame != 0 && --showAutoPathEffectFrame == 0)
            autoPathEffect.Show();
    }

    private void RemoveBadges()
    {
        RemoveAutoFightUIEffect();
        RemoveAutoPathUIEffect();
        RemoveTrusteeUIEffect();
        RemoveFollowUIEffect();
        RemoveAutoWabaoUIEffect();
    }
}
