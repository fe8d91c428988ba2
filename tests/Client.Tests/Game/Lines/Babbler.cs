using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Plays a cheater whose game sends random events. Some of them claim to come from an opponent, and in some, random
/// bytes are changed.
/// </summary>
internal sealed class Babbler(Random random, Teams teams, IRoomClient rooms)
{
    private readonly List<(byte Code, byte[] Bytes)> _words =
    [
        .. MessageTests.Samples.Select(sample =>
            (CustomPhotonTypesProvider.Records.First(record => record.Value == sample.GetType()).Key, rooms.Payloads.Encode(sample)))
    ];

    public void Tick()
    {
        if (rooms.OfflineMode || random.Next(4) > 0)
        {
            return;
        }

        var (code, bytes) = _words[random.Next(_words.Count)];
        if (random.Next(3) > 0)
        {
            bytes = Twist(bytes);
        }

        if (rooms.Payloads.TryDecode(bytes, out var content))
        {
            Pretend(content);
            var receivers = random.Next(3) switch { 0 => NetworkUtils.OptionsMaster, 1 => NetworkUtils.OptionsSlaves, _ => NetworkUtils.OptionsGlobal };
            rooms.Raise(code, content, receivers);
        }
    }

    private void Pretend(object? content)
    {
        if (content is PlayerBattleFinishData { BattleResult: FightResultType.Victory } end)
        {
            // The opponent would believe that this player gives up, and the duel would be over.
            end.BattleResult = FightResultType.Defeat;
        }

        if (random.Next(3) > 0 && content?.GetType().GetProperty("PlayerId") is { CanWrite: true } id)
        {
            id.SetValue(content, (random.Next(2) == 0 ? teams.Self : teams.GetOpponents()[0]!).PlayerId);
        }
    }

    /// <summary>Changes up to three random bytes.</summary>
    private byte[] Twist(byte[] bytes)
    {
        byte[] twisted = [.. bytes];
        for (var i = random.Next(1, 4); i > 0 && twisted.Length > 1; i--)
        {
            twisted[random.Next(1, twisted.Length)] = (byte)random.Next(256);
        }

        return twisted;
    }
}
