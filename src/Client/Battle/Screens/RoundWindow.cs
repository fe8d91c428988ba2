using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// The banner that announces a round or shows its result. While it is open, the player can't use cards or change
/// whether they are ready.
/// </summary>
[UiScreen(ScreenType.RoundPopup)]
public sealed class RoundWindow(BattleContext battleContext) : Window
{
    private const float FadeOutDuration = 0.4f;

    /// <remarks>Units move meanwhile. If the previous frame dissolved above them, they would be doubled.</remarks>
    public override bool Dissolves => false;

    protected override void OnOpen(object? context)
    {
        var round = (RoundWindowContext)context!;
        SkipDeactivating = false;
        SetTextValues(TextRole.Title, round.RoundNum);
        SetText(TextRole.Info, round switch
        {
            { IsTimeUp: false } => "",
            { Mode: RoundWindowContext.ModeE.Nobody } => Storage.GetPhrase("Round_time_draw"),
            _ => Storage.GetPhrase("Round_time"),
        });
        _ = SetState(StateRole.FadeIn);
        if (round.ReadyToClosing is { } ready)
        {
            CloseAfter(FadeAfter(ready)).Forget("#ui# Closing a round's banner");
        }
        else if (round.Lifetime > 0f)
        {
            // Only fade the banner out here. The code that opened it also closes it.
            FadeAfter(Waits.WaitSeconds(round.Lifetime - FadeOutDuration)).Forget("#ui# Fading a round's banner");
        }

        switch (round.Mode)
        {
            case RoundWindowContext.ModeE.NewRound:
                _ = SetState(StateRole.New);
                break;
            case RoundWindowContext.ModeE.Victory:
                _ = SetState(StateRole.Victory);
                Streams.Raise(BattleSoundEvent.RoundWin, (object)this);
                break;
            case RoundWindowContext.ModeE.Defeat:
                ShowHearts(ContainerRole.Items, round.Hearts);
                _ = SetState(StateRole.Defeat);
                Streams.Raise(BattleSoundEvent.RoundDefeat, (object)this);
                break;
            case RoundWindowContext.ModeE.Nobody:
                ShowHearts(ContainerRole.Common, round.Hearts);
                _ = SetState(StateRole.Draw);
                break;
            case RoundWindowContext.ModeE.Prepare:
                SetText(TextRole.Name, PlayerText.Literal(round.PlayerNick));
                SetText(TextRole.OpponentNick, PlayerText.Literal(round.OpponentNick));
                _ = SetState(StateRole.Prepare);
                break;
        }

        Streams.Raise(UiEvent.SetHudButtonsDisabled, true);
    }

    protected override void OnClose()
    {
        Streams.Raise(UiEvent.SetHudButtonsDisabled, false);
        if (LastState != StateRole.FadeOut)
        {
            // The banner closes early if the battle is over or the player wants to leave.
            FadeAfterClosing().Forget("#ui# Fading a banner that has closed early");
        }
    }

    /// <summary>Keeps the closed banner visible while it fades out. It can't be touched any more.</summary>
    private async Task FadeAfterClosing()
    {
        var opening = Closed;
        SkipDeactivating = true;
        _ = SetState(StateRole.FadeOut);
        await Waits.WaitSeconds(FadeOutDuration);
        if (opening == Closed && !IsDestroyed)
        {
            Node.ActiveSelf = false;
        }
    }

    private async Task FadeAfter(Task ready)
    {
        var closed = Closed;
        await ready;
        if (!closed.IsCancellationRequested)
        {
            await SetState(StateRole.FadeOut);
            await Waits.WaitSeconds(FadeOutDuration);
        }
    }

    /// <summary>Shows the remaining hearts. The heart that was just lost fades out.</summary>
    private void ShowHearts(ContainerRole role, int left)
    {
        var hearts = GetContainer(role)!;
        hearts.Clear();
        for (var i = 0; i < battleContext.Rules.FullPlayerLives; i++)
        {
            var heart = hearts.AddReferenceView();
            _ = heart.SetState(i > left ? StateRole.Inactive : StateRole.Active);
            if (i == left)
            {
                _ = heart.SetState(StateRole.FadeOut);
            }
        }
    }
}
