using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Quests;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows the progress that the player has made in a battle, and offers for watching videos. Each item has its own page.
/// </summary>
public sealed class ProgressPages(ReferenceView window, Action<List<IQuestInfo>> collect, Action<IQuestInfo> show, int page)
{
    private readonly List<IQuestInfo> _items = [];
    private int _page = page;

    public void Rebuild()
    {
        _items.Clear();
        collect(_items);
        Sort(_items);
        if (_items.Count == 0)
        {
            _ = window.SetState(StateRole.NoQuests);
            return;
        }

        _ = window.SetState(StateRole.Quests);
        window.SetTextValues(TextRole.Count, _items.Count);
        _page = _page >= 0 && _page < _items.Count ? _page : 0;
        Show();
    }

    /// <param name="step">Number of pages to turn; negative to go back.</param>
    public void Turn(int step)
    {
        var page = Math.Clamp(_page + step, 0, Math.Max(0, _items.Count - 1));
        if (page != _page)
        {
            _page = page;
            Show();
        }
    }

    /// <summary>
    /// Sorts the items by progress, the furthest first. If two items differ by less than one percentage point, their
    /// priority decides.
    /// </summary>
    /// <remarks>
    /// This is an insertion sort, because such a comparison can contradict itself: A may equal B and B equal C,
    /// although A is before C.
    /// </remarks>
    internal static void Sort(List<IQuestInfo> items)
    {
        for (var i = 1; i < items.Count; i++)
        {
            var item = items[i];
            var at = i;
            for (; at > 0 && Compare(items[at - 1], item) > 0; at--)
            {
                items[at] = items[at - 1];
            }

            items[at] = item;
        }
    }

    private static int Compare(IQuestInfo a, IQuestInfo b)
    {
        var byProgress = (int)((b.Progress - a.Progress) * 100f);
        if (byProgress != 0)
        {
            return byProgress;
        }

        var byPriority = a.VisualPriorityProgress().CompareTo(b.VisualPriorityProgress());
        return byPriority != 0 ? byPriority : a.Id.CompareTo(b.Id);
    }

    private void Show()
    {
        window.SetText(TextRole.Page, $"{_page + 1}/{_items.Count}");
        window.GetButton(ButtonRole.Left)!.Button.Node.ActiveSelf = _page > 0;
        window.GetButton(ButtonRole.Right)!.Button.Node.ActiveSelf = _page < _items.Count - 1;
        show(_items[_page]);
    }
}
