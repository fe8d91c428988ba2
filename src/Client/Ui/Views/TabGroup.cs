using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Ui.Views;

/// <summary>A group of tabs, one of which is selected. See <see cref="ReferenceView.AddTabs"/>.</summary>
public sealed class TabGroup
{
    private readonly ReferenceView _view;
    private readonly Action<ButtonRole> _selected;
    private readonly ButtonRole[] _tabs;

    internal TabGroup(ReferenceView view, Action<ButtonRole> selected, ButtonRole[] tabs)
    {
        (_view, _selected, _tabs) = (view, selected, tabs);
        foreach (var tab in tabs)
        {
            view.OnClick(tab, () => Select(tab));
        }
    }

    public ButtonRole Selected { get; private set; }

    /// <summary>Selects a tab and reports it. Does nothing if the tab is already selected.</summary>
    public void Select(ButtonRole selected)
    {
        if (selected == Selected)
        {
            return;
        }

        Selected = selected;
        foreach (var tab in _tabs)
        {
            var look = _view.GetButton(tab)?.Button.Node.GetInParents<ReferenceView>();
            look?.SetState(tab == selected ? StateRole.Selected : StateRole.Deselected);
        }

        _selected(selected);
    }
}
