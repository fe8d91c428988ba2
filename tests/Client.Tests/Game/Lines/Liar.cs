using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>Plays a cheater whose game is the master and lies to the other player in a certain way.</summary>
internal sealed class Liar(string lie, Teams teams, SharedState state, IRoomClient rooms, Action<string> tell)
{
    /// <summary>Time by which a lie moves the end of a phase into the future: eleven days, in milliseconds.</summary>
    private const int FarAhead = 950_400_000;

    private bool _hasLied;
    private bool _isGone;

    /// <summary>Number of frames since the first fight began.</summary>
    private int _foughtFrames;

    private Player Other => teams.GetOpponents()[0]!;

    /// <summary>
    /// Returns whether the game may send an event. For some lies, the event that ends a preparation or a fight isn't
    /// sent to the other player.
    /// </summary>
    public bool MaySay(byte code)
    {
        var isKept = rooms.Players.Count > 1 && ((lie == "never ends a preparation" && code == (byte)NetGlobalEvent.RoundPreparationFinished)
            || (lie == "never ends a fight" && code == (byte)NetPlayerEvent.RoundFinished));
        if (isKept)
        {
            Note();
        }

        return !isKept;
    }

    public void Tick()
    {
        if (!_isGone && _hasLied && lie.StartsWith("never", StringComparison.Ordinal) && rooms.Players.Count == 1)
        {
            // The other player has given up on the liar and left the room. The liar's own game would wait forever for
            // the event that was never sent.
            Leave();
        }

        _foughtFrames += state.StartRoundFightTime == 0 ? 0 : 1;
        if (lie == "stops a fight and leaves" && !_hasLied && _foughtFrames > 60 && rooms.Players.Count > 1)
        {
            StopAndLeave();
        }

        if (_hasLied || !state.IsPreparation || state.PrepareTimer > state.PrepareDuration - 2f)
        {
            return;
        }

        var self = teams.Self;
        switch (lie)
        {
            case "wins at once":
                Note();
                var winner = LogicUtils.ToWinnerType(self.Team);
                Other.Send(PlayerEndRoundData.Create(FightResultType.Defeat, 0, [winner], []));
                Other.Send(PlayerBattleFinishData.Create([winner], winner, FightResultType.Defeat, teams.GetOpponentInfo(Other)));
                break;
            case "fields giants":
                Note();
                Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(self.PlayerId, 0, Enumerable.Range(0, 20).Select(i => new SquadUnitInfo
                {
                    UniqId = 900 + i, CardUnitId = self.Deck[0].CardId, LevelIndex = 30, OwnerId = self.PlayerId, Coords = new Coords(i / 5, i % 5),
                })));
                break;
            case "deals itself too many cards":
                Note();
                self.Summons.Value = 20;
                self.FillBattleShop(null);
                Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(self, 0));
                break;
            case "stops a preparation and leaves" when rooms.Players.Count > 1:
                StopAndLeave();
                break;
        }
    }

    private void StopAndLeave()
    {
        Note();
        Other.Send(ResetSharedStateData.Create(new SharedState
        {
            Phase = state.Phase, PrepareTimer = FarAhead / 1000f,
            StartRoundTime = state.StartRoundTime, FinishRoundPrepareTime = state.StartRoundTime + FarAhead,
            StartFightTime = state.StartFightTime + FarAhead, FinishFightTime = state.FinishFightTime + FarAhead,
            StartRoundFightTime = state.StartRoundFightTime + FarAhead,
        }));
        Leave();
    }

    private void Leave()
    {
        _isGone = true;
        tell("result none");
        Streams.Raise(UiEvent.FightModeReturnToBase);
    }

    private void Note()
    {
        if (!_hasLied)
        {
            _hasLied = true;
            tell($"lied: {lie}");
        }
    }
}
