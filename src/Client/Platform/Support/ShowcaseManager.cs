using Kesh.Client.Platform.Tolv;
using R3;

namespace Kesh.Client.Platform.Support;

/// <summary>Shows the publisher's other games, and knows how many of them the player hasn't seen yet.</summary>
public sealed class ShowcaseManager : ITOLVShowcaseDelegate
{
    private readonly TOLVShowcase _showcase = TOLVShowcase.getInstance();

    public ShowcaseManager() => _showcase.Delegate = this;

    public ReactiveProperty<int> NumNewEvents { get; } = new(0);

    public void PresentShowcase() => _showcase.presentShowcase(() => NumNewEvents.Value = 0);

    void ITOLVShowcaseDelegate.didReceiveNewShowcaseContent(int count) => NumNewEvents.Value = count;
}
