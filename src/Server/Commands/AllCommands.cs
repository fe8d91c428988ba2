using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Commands.Cards;
using Kesh.Server.Commands.Developers;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Commands.Mail;
using Kesh.Server.Commands.Profile;
using Kesh.Server.Commands.Quests;
using Kesh.Server.Commands.Rewards;
using Kesh.Server.Commands.Shop;
using Kesh.Server.Game;

namespace Kesh.Server.Commands;

/// <summary>All commands except the login. Each group of commands has a folder of its own.</summary>
public static class AllCommands
{
    /// <summary>
    /// Commands that the server answers without doing anything else. Games send them to check the connection, to get
    /// the current state, or to report something that the server doesn't keep.
    /// </summary>
    private static readonly string[] OnlyAnswered =
    [
        "fp", "adventureClose", "bankPendingRemove", "clientCommand", "clientUserEvent", "videoPlacementNotAvail",
    ];

    /// <param name="isDev">Whether the server carries out developers' commands.</param>
    /// <param name="describe">
    /// Returns the public data of the player with this id; null if there is no such player.
    /// </param>
    public static CommandTable Create(Storage storage, Matchmaker matchmaker, bool isDev = false, Func<long, Amf?>? describe = null)
    {
        var table = new CommandTable();
        new ProfileCommands(storage, describe).Register(table);
        new CardCommands(storage).Register(table);
        matchmaker.Register(table);
        new FightCommands(storage).Register(table);
        new AdventureCommands(storage).Register(table);
        new QuestCommands(storage).Register(table);
        new RewardCommands(storage).Register(table);
        new BattlePassCommands(storage).Register(table);
        new ShopCommands(storage).Register(table);
        new VideoCommands(storage).Register(table);
        new EventCommands(storage).Register(table);
        new MailCommands(storage).Register(table);
        new DeveloperCommands(storage, isDev).Register(table);
        foreach (var name in OnlyAnswered)
        {
            table.Add(name, static _ => { });
        }

        return table;
    }
}
