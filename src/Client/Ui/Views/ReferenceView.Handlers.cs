using Kesh.Client.Ui.Roles;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Views;

/// <content>Handlers for what the player does. Each handler applies to all elements with the given role.</content>
/// <remarks>
/// Handlers are removed when the window closes, or when a list or container uses the view for something else.
/// </remarks>
public sealed partial class ReferenceView
{
    private CompositeDisposable? _whileShown;

    /// <summary>
    /// Subscriptions and other objects that are disposed when the window closes or the view shows something else.
    /// </summary>
    public CompositeDisposable WhileShown => _whileShown ??= [];

    public void OnClick(ButtonRole role, Action action) => Listen(Buttons, role, "button", b => b.Subscribe(action));

    /// <summary>
    /// Makes a group of tabs from buttons that use the file "kit/tab". The first tab is selected at once.
    /// </summary>
    /// <param name="selected">
    /// Called with the role of the selected tab: at once for the first tab, and whenever the selection changes.
    /// </param>
    public TabGroup AddTabs(Action<ButtonRole> selected, params ButtonRole[] tabs)
    {
        var group = new TabGroup(this, selected, tabs);
        group.Select(tabs[0]);
        return group;
    }

    /// <summary>
    /// Calls the action with each new value. A sliding switch reports its new value only when it has stopped moving.
    /// </summary>
    public void OnChange(ToggleRole role, Action<bool> action) =>
        Listen(Toggles, role, "toggle", t => t.Toggle.OnNextCommitAsObservable().Subscribe(action));

    public void OnChange(SliderRole role, Action<float> action) => Listen(
        Sliders, role, "slider", s => Observable.FromEvent<float>(h => s.Slider.Changed += h, h => s.Slider.Changed -= h).Subscribe(action));

    /// <summary>Calls the action with the index of each newly selected option.</summary>
    public void OnChange(DropdownRole role, Action<int> action) => Listen(
        Dropdowns, role, "dropdown",
        d => Observable.FromEvent<int>(h => d.DropdownField.Changed += h, h => d.DropdownField.Changed -= h).Subscribe(action));

    /// <summary>
    /// Calls the action with the whole text after each change by the player. See also <see cref="OnEnter"/>.
    /// </summary>
    public void OnChange(TextInputRole role, Action<string> action) => Listen(
        TextsInputs, role, "text input",
        i => Observable.FromEvent<string>(h => i.InputField.Changed += h, h => i.InputField.Changed -= h).Subscribe(action));

    public void OnEnter(TextInputRole role, Action<string> action) => Listen(
        TextsInputs, role, "text input",
        i => Observable.FromEvent<string>(h => i.InputField.Submitted += h, h => i.InputField.Submitted -= h).Subscribe(action));

    /// <summary>
    /// Calls the action at once and then every second, for example to update a countdown. The calls end when the result
    /// or <see cref="WhileShown"/> is disposed.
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

    /// <summary>Disposes <see cref="WhileShown"/> for this view and its inner views.</summary>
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
