using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the number of the next round and how many cards the player gets for it.</summary>
[UiScreen(ScreenType.BonusCards)]
public sealed class BonusCardsWindow : Window
{
    [Authored]
    public float FadeOutDelay { get; set; } = 1f;

    [Authored]
    public float FadeOutDuration { get; set; } = 0.5f;

    [Authored]
    public float FadeInDuration { get; set; } = 0.4f;

    /// <summary>
    /// How much longer the window stays open if there are extra cards, so that their animation can play, in seconds.
    /// </summary>
    [Authored]
    public float BonusAnimDuration { get; set; } = 1f;

    protected override void OnOpen(object? context)
    {
        var bonus = (BonusCardsWindowContext)context!;
        OnAfterClose = bonus.OnAfterClose;
        SetTextValues(TextRole.Title, bonus.RoundNum);
        SetText(TextRole.Number, bonus.BaseValue);
        SetText(TextRole.Counter, bonus.ExtraValue);
        _ = SetState(StateRole.Inactive);
        _ = SetState(StateRole.FadeIn);
        CloseAfter(Show(bonus.ExtraValue > 0)).Forget("#ui# Showing the round's cards");
    }

    private async Task Show(bool hasExtra)
    {
        var (closed, delay) = (Closed, FadeOutDelay);
        if (hasExtra)
        {
            await Waits.WaitSeconds(FadeInDuration, closed);
            _ = SetState(StateRole.Active);
            delay += BonusAnimDuration - FadeInDuration;
        }

        await Waits.WaitSeconds(delay, closed);
        await SetState(StateRole.FadeOut);
        await Waits.WaitSeconds(FadeOutDuration, closed);
    }
}
