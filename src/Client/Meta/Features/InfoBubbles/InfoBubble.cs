/*
 * Fills an info bubble with content chosen by the type and fields of its context. ShowContent
 * handles a treasure map first, then a simple context, whose money or card takes precedence over
 * its text; another context type throws. Each path sets a state and either hides the timer or
 * hands an end time to CountDown, which refreshes the remaining time until it runs out.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Battle;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>Explains a currency, a chest, a card or a treasure map, or shows a text.</summary>
[UiScreen(ScreenType.InfoBubble)]
public sealed class InfoBubble(ServerTime serverTime, StatsContainer statsContainer) : BubbleWindow
{
    protected override void ShowContent(AbstractInfoBubbleContext context)
    {
        if (context is TreasureMapInfoBubbleContext map)
        {
            SetState(StateRole.TreasureMap);
            SetText(TextRole.TreasureTitle, map.TreasureMap.Title);
            SetText(TextRole.TreasureDescription, map.TreasureMap.Description);
            SetImage(ImageRole.Treasure, map.TreasureMap.Icon);
            CountDown(map.UtcTime, Storage.GetPhrase("Adventure_new_maps"));
            return;
        }

        if (context is not SimpleInfoBubbleContext simple)
        {
            throw new ArgumentException($"The bubble can't show a {context.GetType().Name}.", nameof(context));
        }

        // The first field that is set wins, so a context with a money type ignores its card and
        // text.
        if (simple.MoneyType is { } money)
        {
            SetState(StateRole.Money);
            SetText(TextRole.MoneyTitle, money.Title);
            SetText(TextRole.Tip, money.Description);
            SetImage(ImageRole.Money, money.BubbleIcon);
            SetState(StateRole.HideTimer);
            return;
        }

        if (simple.Card is { } card)
        {
            ShowCard(card, simple.CardLevel);
            return;
        }

        SetText(TextRole.Tip, simple.Text);
        // A chest takes precedence over an icon when both are set.
        SetState(simple switch { { Lootbox: not null } => StateRole.Chest, { Icon: not null } => StateRole.ContentTextWithImage, _ => StateRole.ContentText });
        SetImage(ImageRole.Icon, simple.Icon);
        simple.Lootbox?.FillView(GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
        // Only a chest gets a countdown here. DateTime.MinValue is never later than the current
        // time, so CountDown hides the timer for the rest.
        CountDown(simple.Lootbox != null ? simple.UtcTime : DateTime.MinValue, simple.TimerTitle);
    }

    private void CountDown(DateTime end, string? title)
    {
        if (end <= serverTime.UtcNow)
        {
            SetState(StateRole.HideTimer);
            return;
        }

        SetState(StateRole.ShowTimer);
        SetText(TextRole.TimerTitle, title);
        // Declared before the assignment so that the callback can dispose its own countdown. It is
        // still null if the callback runs before EverySecond returns.
        IDisposable? countdown = null;
        countdown = EverySecond(() =>
        {
            var left = end - serverTime.UtcNow;
            SetTimeLeft(TextRole.Timer, left);
            if (left <= TimeSpan.Zero)
            {
                SetState(StateRole.HideTimer);
                countdown?.Dispose();
            }
        });
    }

    /// <summary>Shows the stats of a card that another card summons.</summary>
    private void ShowCard(Cards card, int level)
    {
        SetState(StateRole.Stats);
        SetState(StateRole.HideTimer);
        var view = GetInnerRef(InnerRefRole.Stats)!;
        view.SetText(TextRole.Title, card.Title);
        // Levels count from 0 in the data but from 1 on screen, so level 0 is shown as 1.
        view.SetTextValues(TextRole.Level, level + 1);
        var stats = view.GetContainer(ContainerRole.Stats)!;
        stats.Clear();
        statsContainer.Clear();
        statsContainer.AddCardStats(card, level, canUpgrade: false, stats, StatVarCreator.CreateVars(card, level), null);
    }
}
