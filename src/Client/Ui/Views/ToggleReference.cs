using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Ui.Views;

public sealed class ToggleReference : BaseReference<ToggleRole>
{
    public required Toggle Toggle { get; init; }

    /// <summary>Calls the action at once, and then whenever the toggle reports a change.</summary>
    public IDisposable SubscribeValueChanged(Action action)
    {
        action();
        return Observable.FromEvent<bool>(h => Toggle.Changed += h, h => Toggle.Changed -= h).Subscribe(_ => action());
    }

    /// <summary>
    /// Calls the action at once, and then with each new value that the toggle reports. A sliding switch reports it
    /// after its animation.
    /// </summary>
    public IDisposable SubscribeValueCommit(Action<bool> action) => Toggle.OnValueCommitAsObservable().Subscribe(action);

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyToggleLink, this);
}

public static class ToggleExtensions
{
    /// <summary>The present value, and then those of <see cref="OnNextCommitAsObservable"/>.</summary>
    public static Observable<bool> OnValueCommitAsObservable(this Toggle toggle) =>
        toggle.OnNextCommitAsObservable().Prepend(() => toggle.IsOn);

    /// <summary>
    /// Each new value that the toggle reports, without the present one. A sliding switch reports it after its
    /// animation.
    /// </summary>
    public static Observable<bool> OnNextCommitAsObservable(this Toggle toggle) => toggle is ToggleSlider slider
        ? Observable.FromEvent<bool>(h => slider.OnValueCommit += h, h => slider.OnValueCommit -= h)
        : Observable.FromEvent<bool>(h => toggle.Changed += h, h => toggle.Changed -= h);
}
