using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>Whether the top bar can be used. Screens that mustn't lead elsewhere switch it off while they are open.</summary>
public sealed class TopPanelClicks
{
    public ReactiveProperty<bool> IsTopPanelClicksAvail { get; } = new(false);
}
