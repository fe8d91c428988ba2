/*
 * Sends 3000 random commands to one player's server and fails if a reply carries the error
 * SERVER_ERROR. Each command holds a value from Anything for all the names in Fields, whether or
 * not the command uses them. The player is the same throughout, so a failure can depend on what
 * earlier commands left behind. After the loop, the size of the player's data and the sign of each
 * money amount are checked.
 */
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>Tests commands with values that no game would send.</summary>
public class HostileCommandTests
{
    private static readonly string[] Fields =
    [
        "cardId", "deckIndex", "deck", "emojiId", "slotId", "name", "tutorialPhaseIndex", "key", "value", "avatarId",
        "avatarFrameId", "type", "battleResult", "opponentRating", "botId", "roundsCount", "winRoundCount", "roundInfo",
        "lastSquad", "squadDamage", "heals", "stunnedBuffCount", "questId", "rating", "communityId", "points", "isPremium",
        "source", "status", "params", "bankItemId", "selectIndex", "challengeId", "stageNum", "taskIndex",
        "adventureId", "stage", "taskId", "id", "transaction", "offerId", "slotNum",
        "isEscaper", "isMusicOn", "isSoundOn", "itemId", "opponentUid", "rateId", "userId",
    ];

    private static readonly string Long = new('x', 20_000);

    [Fact]
    public void Commands_with_invalid_fields_are_refused_or_carried_out_but_never_fail()
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        // Sorting fixes the index of each name, so that the seeded random numbers pick the same
        // commands in each run.
        string[] commands = [.. player.Commands.Order(StringComparer.Ordinal)];
        var random = new Random(1);
        for (var i = 0; i < 3000; i++)
        {
            var command = commands[random.Next(commands.Length)];
            var reply = player.Ask(command, [.. Fields.Select(field => (field, Anything(random, 0)))]);
            Assert.False(reply.GetString("err") == "SERVER_ERROR", command);
            player.Link.Messages.Clear();
        }

        // The upper bound catches commands that let the player's data grow with the values they
        // are sent.
        Assert.InRange(player.State.Encode().Length, 1, 150_000);
        Assert.InRange(player.Hidden.Encode().Length, 1, 150_000);
        Assert.All(player.State["money"].Content, money => Assert.True(money.Value.IntValue() >= 0, money.Key));
    }

    private static Amf Anything(Random random, int depth)
    {
        // The cases from 7 up make arrays, so 3 in 10 values are arrays down to depth 2. At depth
        // 3 only 0 to 6 can be drawn, which ends the recursion.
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
                return new[] { "duel", "coop", "", "9999999999999999999999", "<b>", "\0", "questReroll", "offer", Long }[random.Next(9)];
            case 5:
                // The last of these values is the player's own id.
                return new[] { 0, 1, 2, 1000 }[random.Next(4)];
            case 6:
                return 1e300;
            default:
                var array = Amf.NewArray();
                // Runs zero to five times, so the array can stay empty. Named keys can repeat, and
                // then the later value replaces the earlier one.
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
