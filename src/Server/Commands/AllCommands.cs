using Kesh.Content;
using Kesh.Server.Game;

namespace Kesh.Server.Commands;

/// <summary>Every command that does more than being answered. A family of commands is a class beside this one.</summary>
public static class AllCommands
{
    public static CommandTable Create(Storage storage)
    {
        var table = new CommandTable();
        ProfileCommands.Register(table);
        new CardCommands(storage).Register(table);
        new FightCommands(storage).Register(table);
        return table;
    }
}
