using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.Screens;

/// <summary>Explains a modifier of the adventure run. The window closes at the next touch.</summary>
[UiScreen(ScreenType.BattleBonusInfo)]
public sealed class BattleBonusInfoWindow : Window, IUpdated
{
    private BattleBonusInfoContext? _context;
    private bool _isClosing;

    public void Update()
    {
        if (_context == null)
        {
            return;
        }

        if (_isClosing)
        {
            CloseSelf();
            return;
        }

        _isClosing = Stage.Pointers.Touch?.Phase == TouchPhase.Began;
    }

    protected override void OnOpen(object? context)
    {
        _context = (BattleBonusInfoContext)context!;
        _isClosing = false;
        SetText(TextRole.Title, _context.Data.Modifier.Title);
        SetText(TextRole.Description, _context.Data.GetDescription());
        SetImage(ImageRole.Icon, _context.Data.Modifier.Icon);
    }

    /// <summary>
    /// Reports that the window has closed. Otherwise, clicking the same modifier again wouldn't open it.
    /// </summary>
    protected override void OnClose()
    {
        if (_context is { } context)
        {
            _context = null;
            Streams.Raise(UiEvent.CloseBattleBonusInfo, context);
        }
    }
}
