using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Input;

/// <summary>
/// Opens a window with the details of a unit or a mob after a long press, and closes it when the player lets go.
/// </summary>
public sealed class CardInfoPress(Storage storage)
{
    private float _timer = -1f;
    private BattleCardInfoContext? _context;

    /// <summary>
    /// Begins a press. The length of the current frame doesn't count, because that time was before the press.
    /// </summary>
    public void Begin(BattleCardInfoContext context) =>
        (_context, _timer) = (context, storage.GameSettings.CardInfoLongTapDelay + FrameLoop.Current.Clock.Delta);

    /// <summary>Call this once per frame.</summary>
    /// <returns>Whether the window opens in this frame.</returns>
    public bool Tick()
    {
        if (!_timer.IsTimerComplete() || _context is not { } context)
        {
            return false;
        }

        _context = null;
        ScreenType.BattleCardInfo.Open(context);
        return true;
    }

    /// <summary>
    /// Ends the press and closes the window with the details, even if it was opened for a card in the hand.
    /// </summary>
    public void End()
    {
        Forget();
        CloseInfo();
    }

    public void Forget() => (_context, _timer) = (null, -1f);

    /// <summary>Closes the window with the details at the end of the frame if it is open.</summary>
    public static void CloseInfo()
    {
        if (ScreenType.BattleCardInfo.IsOpened())
        {
            CloseAtEndOfFrame().Forget("#ui# Closing the card popup");
        }
    }

    private static async Task CloseAtEndOfFrame()
    {
        await Waits.WaitForEndOfFrame();
        if (ScreenType.BattleCardInfo.IsOpened())
        {
            ScreenType.BattleCardInfo.Close();
        }
    }
}
