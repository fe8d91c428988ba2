using Kesh.Server.Game;

namespace Kesh.Server.Commands;

/// <summary>Every command that does more than being answered. A family of commands is a class beside this one.</summary>
public static class AllCommands
{
    public static CommandTable Create()
    {
        var table = new CommandTable();
        ProfileCommands.Register(table);
        return table;
    }
}
