using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

/// <summary>A command under which the game stands still until it is answered.</summary>
public abstract class GameCommandWithWaitingWindow : GameCommandBase
{
    protected GameCommandWithWaitingWindow(string name, params (string Key, Amf Value)[] fields)
        : base(name, fields)
    {
    }

    protected GameCommandWithWaitingWindow(string name, Amf fields)
        : base(name, fields)
    {
    }

    public override bool ShowsWaitingScreen => true;
}
