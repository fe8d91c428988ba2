using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// Whether the top bar's buttons work. A window switches them off while the player must not leave that window.
/// </summary>
public sealed class TopPanelClicks
{
    public ReactiveProperty<bool> IsTopPanelClicksAvail { get; } = new(false);
}
