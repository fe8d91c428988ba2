using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>
/// Shows how long a letter can still be read. If the caller allows it, the time turns red on the last day.
/// </summary>
public sealed class MailCountdown
{
    private static readonly TimeSpan LastDay = TimeSpan.FromDays(1);

    private readonly ReferenceView _view;
    private readonly MailInfo _letter;
    private readonly ServerTime _serverTime;
    private bool _isRed;

    public MailCountdown(ReferenceView view, MailInfo letter, ServerTime serverTime)
    {
        (_view, _letter, _serverTime) = (view, letter, serverTime);
        view.SetState(StateRole.TimerNormal);
    }

    public void Update(bool canBeRed)
    {
        var left = _letter.DateEnd - _serverTime.UtcNow;
        _view.SetTimeLeft(TextRole.Timer, left);
        if (canBeRed && left <= LastDay != _isRed)
        {
            _isRed = !_isRed;
            _view.SetState(_isRed ? StateRole.TimerRed : StateRole.TimerNormal);
        }
    }
}
