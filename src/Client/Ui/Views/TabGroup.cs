using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Ui.Views;

/// <summary>Tabs of which one is selected. See <see cref="ReferenceView.AddTabs"/>.</summary>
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

    /// <summary>Shows the tab as selected, the others not, and tells its owner unless it was selected before.</summary>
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
