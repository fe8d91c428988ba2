using Kesh.Client.Ui.Roles;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// What happens when the player uses something. All of it ends by itself when the window closes or when a list or
/// container shows something else in the view, so nothing piles up. Every element with the role counts.
/// </summary>
public sealed partial class ReferenceView
{
    private CompositeDisposable? _whileShown;

    /// <summary>What lives until the window closes or the view is filled anew.</summary>
    public CompositeDisposable WhileShown => _whileShown ??= [];

    public void OnClick(ButtonRole role, Action action) => Listen(Buttons, role, "button", b => b.Subscribe(action));

    /// <summary>Buttons of "kit/tab": the first is selected at once, later the one that the player touches.</summary>
    /// <param name="selected">Is told of each.</param>
    public TabGroup AddTabs(Action<ButtonRole> selected, params ButtonRole[] tabs)
    {
        var group = new TabGroup(this, selected, tabs);
        group.Select(tabs[0]);
        return group;
    }

    /// <summary>Once a switch has come to rest.</summary>
    public void OnChange(ToggleRole role, Action<bool> action) =>
        Listen(Toggles, role, "toggle", t => t.Toggle.OnNextCommitAsObservable().Subscribe(action));

    public void OnChange(SliderRole role, Action<float> action) => Listen(
        Sliders, role, "slider", s => Observable.FromEvent<float>(h => s.Slider.Changed += h, h => s.Slider.Changed -= h).Subscribe(action));

    /// <summary>With the index of the choice.</summary>
    public void OnChange(DropdownRole role, Action<int> action) => Listen(
        Dropdowns, role, "dropdown",
        d => Observable.FromEvent<int>(h => d.DropdownField.Changed += h, h => d.DropdownField.Changed -= h).Subscribe(action));

    /// <summary>With every letter; see also <see cref="OnEnter"/>.</summary>
    public void OnChange(TextInputRole role, Action<string> action) => Listen(
        TextsInputs, role, "text input",
        i => Observable.FromEvent<string>(h => i.InputField.Changed += h, h => i.InputField.Changed -= h).Subscribe(action));

    /// <summary>When the player ends the line with the Enter key.</summary>
    public void OnEnter(TextInputRole role, Action<string> action) => Listen(
        TextsInputs, role, "text input",
        i => Observable.FromEvent<string>(h => i.InputField.Submitted += h, h => i.InputField.Submitted -= h).Subscribe(action));

    /// <summary>
    /// At once, and then every second: for countdowns. Ends as above, or when the result is disposed. Between two calls it
    /// takes no memory.
    /// </summary>
    public IDisposable EverySecond(Action action)
    {
        var clock = Stage.Loop.Clock;
        var (isOver, next) = (false, clock.RealTime + 1d);
        var end = Disposable.Create(() => isOver = true);
        WhileShown.Add(end);
        action();
        Waits.WaitForCondition(() =>
        {
            if (!isOver && clock.RealTime >= next)
            {
                next = Math.Max(next + 1d, clock.RealTime);
                action();
            }

            return isOver;
        }).Forget("#ui# What happens every second");
        return end;
    }

    /// <summary>Ends what belonged to whatever the view showed before.</summary>
    internal void EndShown()
    {
        _whileShown?.Dispose();
        _whileShown = null;
        foreach (var inner in InnerRefs)
        {
            inner.InnerRef.EndShown();
        }
    }

    private void Listen<T, TRole>(List<T> list, TRole role, string kind, Func<T, IDisposable> subscribe)
        where T : BaseReference<TRole>
        where TRole : struct, Enum
    {
        if (Find(list, role, kind) == null)
        {
            return;
        }

        foreach (var element in list)
        {
            if (element.Is(role))
            {
                WhileShown.Add(subscribe(element));
            }
        }
    }
}
