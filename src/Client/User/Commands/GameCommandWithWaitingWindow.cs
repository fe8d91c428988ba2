using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

/// <summary>A command that blocks the game with a waiting window until the server has answered.</summary>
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
