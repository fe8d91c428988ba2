using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.Screens;

/// <summary>What a modifier of the run does. The next touch closes it.</summary>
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

    /// <summary>Whoever closes it: its opener must know, or the icon opens nothing any more.</summary>
    protected override void OnClose()
    {
        if (_context is { } context)
        {
            _context = null;
            Streams.Raise(UiEvent.CloseBattleBonusInfo, context);
        }
    }
}
