/*
 * Opens each place that FindPlaces lists and passes its buttons to Try, which counts the clicks
 * and collects wrong presses for Judge to check at the end. A place is opened again only when the
 * previous try has changed the state.
 */
using System.Numerics;

namespace Kesh.Client.Tests.Game;

/// <summary>Double-clicks the buttons in the windows that can appear at home.</summary>
public abstract class DoubleClickWalk : HomeWalk
{
    [Theory, MemberData(nameof(Pauses))]
    public void A_double_click_presses_only_the_button_that_the_first_click_hits(float pause)
    {
        StartRich();
        Stage.Size = IsWide ? new Vector2(1600f, 900f) : new Vector2(562f, 1000f);
        foreach (var (name, open) in FindPlaces())
        {
            TryAll(name, open, pause);
        }

        Judge(leastClicks: 300, leastWindows: 40);
    }

    private void TryAll(string name, Action open, float pause)
    {
        Reopen(open);
        var isFresh = true;
        foreach (var button in FindButtons().ConvertAll(static found => found.Name))
        {
            if (!IsNew(name, button))
            {
                continue;
            }

            if (!isFresh)
            {
                Reopen(open);
            }

            // The node is looked up again by name, since reopening may have replaced it. A button
            // that can't be pressed now is skipped.
            if (FindButtons(button) is [var (_, node)])
            {
                isFresh = Try($"{name}: {button}", node, pause);
            }
        }
    }
}
