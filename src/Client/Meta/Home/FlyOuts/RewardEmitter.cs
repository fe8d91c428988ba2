using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Ui.Markup;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Lets icons burst out of the reward's view. Windows use it through <see cref="EmitterHelper"/>.</summary>
public sealed class RewardEmitter(EmitterToAnchor toAnchor, EmitterInPlace inPlace, WrappersContainer wrappers) : Component
{
    /// <summary>The currency that the methods for testing use.</summary>
    [Authored]
    public CurrencyType CurrencyType { get; set; } = CurrencyType.Gold;

    /// <summary>
    /// Another currency whose icon flies to the anchor; Unknown to use the icon of the reward's own currency.
    /// </summary>
    [Authored]
    public CurrencyType OverrideIconType { get; set; }

    /// <summary>Whether to show the top bar above other windows during the flight, because it may be covered.</summary>
    [Authored]
    public bool ShowTopPanel { get; set; }

    /// <summary>
    /// Time before the first icon appears, in seconds. Set this for rewards that appear later.
    /// </summary>
    public float IconDelay { get; set; }

    /// <summary>Lets icons fly to an anchor. The currency's amount counts up to what the player has now.</summary>
    /// <param name="diff">Amount of the reward. It must already be part of what the player has.</param>
    public void EmitToAnchor(CurrencyType currency, AnchorType anchor, int diff)
    {
        if (wrappers.Get(currency) is { } wrapper)
        {
            EmitToAnchor(currency, anchor, Math.Max(0, wrapper.LastValue - diff), wrapper.LastValue);
        }
    }

    public void EmitToAnchor(CurrencyType currency, AnchorType anchor, int startValue, int endValue) =>
        Fly(currency, anchor, startValue, endValue).Forget("#ui# Rewards on their way");

    /// <summary>
    /// Keeps the shown amount until the result is disposed. Returns null if the currency isn't shown.
    /// </summary>
    public IDisposable? Hold(CurrencyType currency) => wrappers.Get(currency)?.Hold();

    public void EmitInPlace(CurrencyType currency) => inPlace.Emit(Node, currency, IconDelay);

    public void RunToAnchorTest(int diff) => EmitToAnchor(CurrencyType, (AnchorType)CurrencyType, diff);

    public void RunInPlaceTest() => EmitInPlace(CurrencyType);

    private async Task Fly(CurrencyType currency, AnchorType anchor, int startValue, int endValue)
    {
        if (ShowTopPanel)
        {
            Streams.Raise(UiEvent.ShowTopPanel);
        }

        await toAnchor.Emit(Node.WorldPosition, currency, OverrideIconType, anchor, startValue, endValue, IconDelay);
        if (ShowTopPanel)
        {
            Streams.Raise(UiEvent.HideTopPanel);
        }
    }
}
