/*
 * Registers the console commands that start a battle, leave it or force its result. Most handlers
 * check a precondition first, such as the app phase, the room state or offline mode, and throw
 * CommandRefused if it fails; otherwise they raise an event through Streams and leave the actual
 * work to its subscribers. Fights from tutorial or prepared content take a longer path: they are
 * looked up in the DB, brought into the form of a TutorialPhaseConf and handed to StartAtHome,
 * which either starts them or calls their own Run. No state is kept here, so conditions are read
 * anew for each command.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Launch;
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that start fights directly, and end them.</summary>
internal static class FightCommands
{
    /// <summary>
    /// Looks the slot up at each use instead of keeping the battle, because the battle in it
    /// changes. Null means that no battle is in the slot, and callers have to handle that.
    /// </summary>
    private static BattleContext? Battle => ConsoleCommands.GetOfLogin<Slot<BattleContext>>().Value;

    public static void Register()
    {
        AddStart("matching_duel_start", "начать матчинг в режим 1x1", static () =>
            AtBase(static () => Streams.Raise(UiEvent.FightButtonClick, FightMode.Duel)));
        AddStart("matching_coop_start", "начать матчинг в режим 2х2", static () =>
            AtBase(static () => Streams.Raise(UiEvent.FightButtonClick, FightMode.Coop)));
        AddStart("pve", "начать бой с ботом", static () => AtHome(static () => Streams.Raise(UiEvent.StartBotFight, FightMode.Duel)));
        AddStart("pve_2x2", "начать бой с ботами 2х2", static () => AtHome(static () => Streams.Raise(UiEvent.StartBotFight, FightMode.Coop)));
        AddStart("pve_adventure", "начать приключение", static () => AtBase(static () => Streams.Raise(UiEvent.AdventureModeButtonClick)));
        AddStart("run_certain_bot_fight", "run fight with bot id", static (int botId) => Against(botId, UiEvent.StartDuelFightWithBotId));
        AddStart(
            "run_certain_bot_fight_coop", "run coop fight with bot id",
            static (int botId) => Against(botId, UiEvent.StartCoopFightWithBotId));
        ConsoleCommands.Add("run_tutorial_fight", "run tutorial fight by index", static (int id) => StartTutorial(phase => phase.Id == id, $"{id}"));
        ConsoleCommands.Add(
            "run_tutorial_fight_by_name", "run tutorial fight by name",
            static (string name) => StartTutorial(phase => phase.TechnicalName == name, name));
        AddStart("test_fight", "start test fight with options", static () => ScreenCommands.OpenHere(ScreenType.FightConfigurator));
        AddStart("run_preconf_fight", "run preconf fight by id", StartPrepared);
        ConsoleCommands.Add("run_room_info_conf", "run room info conf by id", EnterRoom);
        AddEnd("quit", "аварийно выйти из боя", Quit);
        AddEnd("win", "win bot fight", static () => AgainstBot(DebugEvent.WinFight));
        AddEnd("lose", "lose bot fight", static () => AgainstBot(DebugEvent.LoseFight));
        AddEnd("draw", "draw bot fight", static () => AgainstBot(DebugEvent.DrawFight));
        AddEnd("win_round", "win bot round", WinRound);
        ConsoleCommands.Add(
            "kill_opponent_units", "kill opponent's units", KillOpponents,
            ConsoleCategory.Fight, ConsoleSection.Battle);
    }

    /// <summary>
    /// Takes a plain Delegate so that handlers of different shapes fit: without parameters, with an
    /// id, or returning a Task. AddEnd does the same for the section of fight results.
    /// </summary>
    private static void AddStart(string name, string help, Delegate method) =>
        ConsoleCommands.Add(name, help, method, ConsoleCategory.Fight, ConsoleSection.FightStart);

    private static void AddEnd(string name, string help, Delegate method) =>
        ConsoleCommands.Add(name, help, method, ConsoleCategory.Fight, ConsoleSection.FightResult);

    /// <summary>Refuses the command outside the home scene, because it opens windows of that scene.</summary>
    private static void AtBase(Action start)
    {
        if (ConsoleCommands.Get<AppContext>().AppPhase.Value != AppPhase.Base)
        {
            throw new CommandRefused("it works only on base");
        }

        start();
    }

    /// <param name="botId">
    /// Id of the bot; with 0 or less, it is the one that the server has chosen for the player.
    /// </param>
    /// <param name="start">The event that starts the fight with this bot.</param>
    private static void Against(int botId, UiEvent start)
    {
        // Ids of 0 or less skip the lookup, since they name no entry in Bots. So 0 passes at once,
        // while 7 passes only if Bots has the key 7.
        if (botId <= 0 || ConsoleCommands.Get<Storage>().Bots.ContainsKey(botId))
        {
            Streams.Raise(start, botId);
        }
        else
        {
            throw new CommandRefused($"There is no bot {botId}");
        }
    }

    /// <summary>
    /// Differs from AtBase in what it tests: being in a room counts here, not the app phase. The
    /// log window is hidden last, so a refusal leaves it as it was.
    /// </summary>
    private static void AtHome(Action start)
    {
        if (ConsoleCommands.Get<IRoomClient>().InRoom)
        {
            throw new CommandRefused("it works only on base");
        }

        start();
        LogWindow.Hide();
    }

    /// <summary>
    /// Raises an event that changes the battle, for example one that wins it. Refuses the command in battles with other
    /// players, because their games wouldn't change in the same way.
    /// </summary>
    private static void AgainstBot(DebugEvent order)
    {
        if (!ConsoleCommands.Get<IRoomClient>().OfflineMode)
        {
            throw new CommandRefused("it works only with bot");
        }

        // Reached only in offline mode. WinRound and KillOpponents rely on this method throwing
        // otherwise, which ends them before their own checks.
        Streams.Raise(order);
        LogWindow.Hide();
    }

    private static void WinRound()
    {
        AgainstBot(DebugEvent.WindRound);
        // The pattern fails both when there is no battle (null) and when IsInstantStart is false,
        // so either case is refused.
        if (Battle is not { IsInstantStart: true })
        {
            throw new CommandRefused("No round is running");
        }
    }

    private static void KillOpponents()
    {
        AgainstBot(DebugEvent.KillOpponentUnits);
        // Without a battle the phase is null, which is not RoundFight either, so that case is
        // refused too. The variable is captured here to name the phase in the message.
        if (Battle?.BattlePhase.Value is var phase and not BattlePhase.RoundFight)
        {
            throw new CommandRefused($"Can't kill opponent's units in a phase {phase}");
        }
    }

    /// <summary>
    /// Unlike the commands that force a result, this one doesn't ask for offline mode, so it also
    /// leaves battles with other players. It needs only the Battle phase.
    /// </summary>
    private static void Quit()
    {
        if (ConsoleCommands.Get<AppContext>().AppPhase.Value != AppPhase.Battle)
        {
            throw new CommandRefused("it works only in fight");
        }

        Streams.Raise(UiEvent.FightModeReturnToBase);
        LogWindow.Hide();
    }

    /// <summary>
    /// Wraps the prepared fight in a TutorialPhaseConf made on the spot, because StartAtHome and
    /// the event behind it accept only that type. The fight's own Run is passed along, so a start
    /// from elsewhere goes through the prepared fight and not through this temporary phase.
    /// </summary>
    private static Task StartPrepared(int id)
    {
        var fight = ConsoleCommands.Get<DB>().GetById<PreconfiguredFight>(id) ?? throw new CommandRefused($"There is no prepared fight {id}");
        var phase = new TutorialPhaseConf { PhaseType = PhaseType.Fight, FightMode = fight.FightMode, Mobs = fight.Mobs, Rounds = fight.Rounds };
        return StartAtHome(phase, fight.Run);
    }

    /// <summary>
    /// Checks only that the config exists; neither the app phase nor the room state is tested
    /// before the event is raised.
    /// </summary>
    private static void EnterRoom(int id)
    {
        if (ConsoleCommands.Get<DB>().GetById<RoomInfoConfig>(id) is { } config)
        {
            Streams.Raise(SyncEvent.RunRoomInfoConf, config);
        }
        else
        {
            throw new CommandRefused($"There is no prepared room {id}");
        }
    }

    /// <summary>
    /// Serves the search by id and the one by name; the predicate decides which. If several phases
    /// match, the first one in the order of GetAll is used. The name serves only for the refusal
    /// message.
    /// </summary>
    private static async Task StartTutorial(Func<TutorialPhaseConf, bool> isMeant, string name)
    {
        var phase = ConsoleCommands.Get<DB>().GetAll<TutorialPhaseConf>().FirstOrDefault(isMeant)
            ?? throw new CommandRefused($"There is no tutorial fight {name}");
        await StartAtHome(phase, phase.Run);
    }

    /// <param name="run">Goes home and runs the same command again. Returns whether this has succeeded.</param>
    private static async Task StartAtHome(TutorialPhaseConf phase, Func<Task<bool>> run)
    {
        // At home the fight starts at once, and run isn't called. In any other phase everything is
        // left to run, and a result of false becomes a refusal, so that the console doesn't report
        // success.
        if (ConsoleCommands.Get<AppContext>().AppPhase.Value == AppPhase.Base)
        {
            Streams.Raise(UiEvent.StartTutorialFight, phase);
        }
        else if (!await run())
        {
            throw new CommandRefused("The fight can't start now");
        }
    }
}
