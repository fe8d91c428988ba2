using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Game;

namespace Kesh.Server;

/// <summary>Commands whose fields hold what no game would send.</summary>
public class HostileCommandTests
{
    private static readonly string[] Commands =
    [
        "cardUpgrade", "setUserDeck", "emojiSetSlot", "setUserSettings", "setTutorialPhase", "setValue", "avatarSet",
        "avatarFrameSet", "matchingStart", "fightFinish", "finishQuest", "checkQuests", "battlePassCheckSeason", "getCurrentOffers",
    ];

    private static readonly string[] Fields =
    [
        "cardId", "deckIndex", "deck", "emojiId", "slotId", "name", "tutorialPhaseIndex", "key", "value", "avatarId",
        "avatarFrameId", "type", "battleResult", "opponentRating", "botId", "roundsCount", "winRoundCount", "roundInfo",
        "lastSquad", "squadDamage", "heals", "stunnedBuffCount", "questId",
    ];

    [Fact]
    public void They_are_refused_or_carried_out_but_never_fail()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        using var accounts = new AccountStore(null);
        var server = new GameServer(accounts, AllCommands.Create(storage), new PlayerRules(storage), TimeProvider.System);
        var (uid, key) = server.Login("device");
        var link = new TestLink(server);
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key });

        var random = new Random(1);
        for (var number = 1; number <= 3000; number++)
        {
            var command = Commands[random.Next(Commands.Length)];
            var reply = link.Ask(command, number, message =>
            {
                foreach (var field in Fields)
                {
                    message[field] = Anything(random, 0);
                }
            });
            Assert.False(reply.GetString("err") == "SERVER_ERROR", command);
            link.Messages.Clear();
        }

        Assert.InRange(accounts.Find(uid)!.State.Encode().Length, 1, 150_000);
        Assert.All(accounts.Find(uid)!.State["money"].Content, money => Assert.True(money.Value.IntValue() >= 0, money.Key));
    }

    private static Amf Anything(Random random, int depth)
    {
        switch (random.Next(depth > 2 ? 7 : 10))
        {
            case 0:
                return new Amf();
            case 1:
                return random.Next(-3, 30);
            case 2:
                return random.Next(int.MinValue, int.MaxValue);
            case 3:
                return double.NaN;
            case 4:
                return new[] { "duel", "coop", "", "9999999999999999999999", "<b>", "\0" }[random.Next(6)];
            case 5:
                return random.Next(3);
            case 6:
                return 1e300;
            default:
                var array = Amf.NewArray();
                for (var i = random.Next(6); i > 0; i--)
                {
                    array.Add(Anything(random, depth + 1));
                    array[Fields[random.Next(Fields.Length)]] = Anything(random, depth + 1);
                    array["self"] = 1;
                    array["damage"] = Anything(random, depth + 1);
                }

                return array;
        }
    }
}
