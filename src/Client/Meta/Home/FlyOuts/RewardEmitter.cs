using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Ui.Markup;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>On a reward: icons can burst out of it. Screens use it through <see cref="EmitterHelper"/>.</summary>
public sealed class RewardEmitter(EmitterToAnchor toAnchor, EmitterInPlace inPlace, WrappersContainer wrappers) : Component
{
    /// <summary>What flies when somebody only tries how it looks.</summary>
    [Authored]
    public CurrencyType CurrencyType { get; set; } = CurrencyType.Gold;

    /// <summary>The icons show this currency instead.</summary>
    [Authored]
    public CurrencyType OverrideIconType { get; set; }

    /// <summary>The figures may lie under a popup: they come up for the flight.</summary>
    [Authored]
    public bool ShowTopPanel { get; set; }

    /// <summary>The player has the reward already: the figure counts up to what he has now.</summary>
    public void EmitToAnchor(CurrencyType currency, AnchorType anchor, int diff)
    {
        if (wrappers.Get(currency) is { } wrapper)
        {
            EmitToAnchor(currency, anchor, Math.Max(0, wrapper.LastValue - diff), wrapper.LastValue);
        }
    }

    public void EmitToAnchor(CurrencyType currency, AnchorType anchor, int startValue, int endValue) =>
        Fly(currency, anchor, startValue, endValue).Forget("#ui# Rewards on their way");

    public void EmitInPlace(CurrencyType currency) => inPlace.Emit(Node.WorldPosition, currency);

    public void RunToAnchorTest(int diff) => EmitToAnchor(CurrencyType, (AnchorType)CurrencyType, diff);

    public void RunInPlaceTest() => EmitInPlace(CurrencyType);

    private async Task Fly(CurrencyType currency, AnchorType anchor, int startValue, int endValue)
    {
        if (ShowTopPanel)
        {
            Streams.Raise(UiEvent.ShowTopPanel);
        }

        await toAnchor.Emit(Node.WorldPosition, currency, OverrideIconType, anchor, startValue, endValue);
        if (ShowTopPanel)
        {
            Streams.Raise(UiEvent.HideTopPanel);
        }
    }
}
