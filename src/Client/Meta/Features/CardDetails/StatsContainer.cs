/*
 * Builds one row per visible stat by evaluating the stat's formula with the variables of the
 * current level and, if an upgrade is possible, of the next. Rows that will change are remembered
 * together with a subscription to their animation. Upgrade then only starts the animations, and
 * each row swaps in its new value when its own animation raises the event for it. The lists
 * outlive a single fill, so Clear has to run before the next AddCardStats, or old rows would be
 * animated too.
 */
using System.Globalization;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Formulas;
using R3;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>
/// Fills a container with a card's stats and with what the next level adds to them. Clear this object and the container
/// before you fill them again.
/// </summary>
public sealed class StatsContainer(Storage storage, FormulaManager formulaManager)
{
    public const string SquadCount = "squad_count";

    private const string StatIncreaseEvent = "StatIncrease";
    private const string NoValueKey = "CardPopupNotAttack";

    private readonly List<ReferenceView> _upgradableStats = [];
    private readonly CompositeDisposable _subscriptions = [];

    /// <param name="level">Level index, starting with 0.</param>
    /// <param name="canUpgrade">Whether to show what the next level adds.</param>
    /// <param name="vars">Variables for this level, from <see cref="StatVarCreator"/>.</param>
    /// <param name="nextLevelVars">Variables for the next level; may be null if it isn't shown.</param>
    public void AddCardStats(
        Cards card, int level, bool canUpgrade, ContainerView container,
        IReadOnlyDictionary<string, object> vars, IReadOnlyDictionary<string, object>? nextLevelVars)
    {
        var row = 0;
        foreach (var id in storage.GameSettings.BaseCardStats)
        {
            // Ids that the card excludes or that the storage doesn't know are skipped silently.
            // The additional stats below don't go through this filter.
            if (!card.ExcludeStats.Contains(id) && storage.CardStats.TryGetValue(id, out var stat))
            {
                AddStat(stat);
            }
        }

        foreach (var stat in card.AdditionalStats)
        {
            AddStat(stat.Data);
        }

        void AddStat(ICardStat stat)
        {
            // This tests the formula's text, so a stat that mentions the squad size anywhere is
            // left out for a card with fewer than two subunits. The early return also keeps the
            // row number unchanged, because only visible rows count.
            if (stat.FormulaValue.Contains(SquadCount, StringComparison.Ordinal) && card.SubunitsNumber < 2)
            {
                return;
            }

            var view = container.AddReferenceView();
            view.SetImage(ImageRole.Icon, stat.IconPath);
            view.SetText(TextRole.Name, stat.TitleValue);
            var value = Calculate(stat, vars);
            if (value is Cards summoned)
            {
                SetWithInfoStat(view, stat, summoned, level, canUpgrade, row);
            }
            else
            {
                // Passing the same value twice makes the row count as not upgradable, so no
                // separate flag is needed.
                SetOrdinaryStat(view, stat, value, canUpgrade && nextLevelVars != null ? Calculate(stat, nextLevelVars) : value);
            }

            row++;
        }
    }

    public void Clear()
    {
        _upgradableStats.Clear();
        // Clear disposes the subscriptions but leaves the collection usable for the next fill,
        // which Dispose would not.
        _subscriptions.Clear();
    }

    /// <summary>Starts the animations that show the values of the next level.</summary>
    public void Upgrade()
    {
        foreach (var view in _upgradableStats)
        {
            // This changes no text. The new value was fixed when the row was built and appears on
            // the animation's event.
            view.SetState(StateRole.Upgrade, quietly: true);
        }
    }

    /// <summary>
    /// A stat without a formula gives null at both levels, so its row shows just the postfix and is
    /// never upgradable.
    /// </summary>
    private object? Calculate(ICardStat stat, IReadOnlyDictionary<string, object> vars) =>
        stat.FormulaValue == "" ? null : formulaManager.Calc(stat.FormulaValue, vars);

    /// <summary>
    /// Shows a stat whose value is another card: the one that this card summons. A button opens the summoned card's
    /// details.
    /// </summary>
    private void SetWithInfoStat(ReferenceView view, ICardStat stat, Cards summoned, int level, bool canUpgrade, int row)
    {
        view.SetState(StateRole.VisibleInfoButton, quietly: true);
        // The level is an index, so index 0 shows 1 here, +1 as the increase, and 2 once the
        // upgrade's animation has replaced the value.
        view.SetText(TextRole.Value, $"{level + 1}{stat.PostfixValue}");
        view.SetText(TextRole.NextValue, $"+1{stat.PostfixValue}");
        view.SetState(canUpgrade ? StateRole.Upgradable : StateRole.NotUpgradable, quietly: true);
        var bubble = new SimpleInfoBubbleContext
        {
            States = [StateRole.ArrowBottom, row % 2 == 1 ? StateRole.ArrowRight : StateRole.ArrowCenter],
            Anchor = view.GetObject(ObjectRole.BubbleAnchor)?.Rect,
            Card = summoned,
            CardLevel = level,
        };
        if (view.GetButton(ButtonRole.Info) is { } info)
        {
            _subscriptions.Add(info.Subscribe(bubble.Open));
        }

        if (canUpgrade)
        {
            AddUpgradable(view, $"{level + 2}{stat.PostfixValue}");
        }
    }

    private void SetOrdinaryStat(ReferenceView view, ICardStat stat, object? value, object? next)
    {
        view.SetState(StateRole.HiddenInfoButton, quietly: true);
        view.SetText(TextRole.Value, ToValueAsText(value) + stat.PostfixValue);
        // Equals compares the boxed numbers by value, where == would compare references. It also
        // accepts null on both sides.
        if (Equals(value, next))
        {
            view.SetState(StateRole.NotUpgradable, quietly: true);
            view.SetState(StateRole.ContentText, quietly: true);
            return;
        }

        view.SetState(StateRole.Upgradable, quietly: true);
        // Only numbers have a difference to show: 100 and 120 give an increase of 20 and a later
        // value of 120, both formatted. Other values that differ, such as texts, are marked
        // upgradable but aren't registered for the animation.
        if (value is int or float && next is int or float)
        {
            var (from, to) = (Convert.ToSingle(value), Convert.ToSingle(next));
            view.SetText(TextRole.NextValue, $"+{storage.GetFormattedNumber(to - from)}{stat.PostfixValue}");
            AddUpgradable(view, storage.GetFormattedNumber(to) + stat.PostfixValue);
        }
        else
        {
            view.SetState(StateRole.ContentText, quietly: true);
        }
    }

    private void AddUpgradable(ReferenceView view, string nextValue)
    {
        _upgradableStats.Add(view);
        // Waiting for the event keeps the old value visible until the animation reaches the point
        // where the number should change.
        _subscriptions.Add(view.AnimationEvent.Subscribe(name =>
        {
            if (name == StatIncreaseEvent)
            {
                view.SetText(TextRole.Value, nextValue);
            }
        }));
    }

    /// <summary>
    /// A float of zero or less becomes a phrase, whereas an int of zero is still written as an
    /// amount. Texts such as the speed phrases aren't IFormattable and reach the last case
    /// unchanged.
    /// </summary>
    private string ToValueAsText(object? value) => value switch
    {
        null => "",
        float number => number > 0f ? storage.GetFormattedNumber(number) : storage.GetPhrase(NoValueKey),
        int number => new Amount(number).ToString(),
        IFormattable other => other.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString() ?? "",
    };
}
