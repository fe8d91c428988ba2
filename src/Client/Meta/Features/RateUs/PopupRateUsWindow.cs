/*
 * Keeps the number of the last star clicked in _numStars and passes it along with AcceptRateUs
 * when the player clicks Ok, while Exit and Cancel raise CancelRateUs without a number.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>Asks the player to rate the game with one to five stars.</summary>
[UiScreen(ScreenType.PopupRateUs)]
public sealed class PopupRateUsWindow : Window
{
    private static readonly (ButtonRole Button, StateRole State)[] Stars =
    [
        (ButtonRole.Star1, StateRole.Star1), (ButtonRole.Star2, StateRole.Star2), (ButtonRole.Star3, StateRole.Star3),
        (ButtonRole.Star4, StateRole.Star4), (ButtonRole.Star5, StateRole.Star5),
    ];

    private int _numStars;

    protected override void OnOpen(object? context)
    {
        OnClick(ButtonRole.Ok, () => Streams.Raise(UiEvent.AcceptRateUs, _numStars));
        OnClick(ButtonRole.Exit, static () => Streams.Raise(UiEvent.CancelRateUs));
        OnClick(ButtonRole.Cancel, static () => Streams.Raise(UiEvent.CancelRateUs));
        for (var i = 0; i < Stars.Length; i++)
        {
            // Copies made inside the loop body. A handler that captured i itself would see its
            // final value, 5, whichever star was clicked.
            var (count, star) = (i + 1, Stars[i]);
            OnClick(star.Button, () =>
            {
                _numStars = count;
                SetState(StateRole.Active);
                SetState(star.State);
            });
        }

        // Forgets the stars of an earlier opening; 0 means that none has been clicked yet.
        _numStars = 0;
        SetState(StateRole.Inactive);
    }
}
