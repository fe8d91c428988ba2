using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// The scenes that can be filmed. Each brings the game into a state, starts the recording, and plays a part of the game
/// up to its end. The recording ends with the scene.
/// </summary>
internal static partial class MotionScenes
{
    public static readonly IReadOnlyDictionary<string, Action<FilmedGame>> All = new Dictionary<string, Action<FilmedGame>>
    {
        ["start"] = Start,
        ["popups"] = ClosePopups,
        ["news"] = ReadNews,
        ["new-league"] = ReachLeague,
        ["tabs"] = ChangeTabs,
        ["notices"] = ReadNotices,
        ["menu"] = OpenMenu,
        ["claims"] = ClaimMoney,
        ["pass"] = ClaimInPass,
        ["upgrade"] = Upgrade,
        ["chest"] = OpenChest,
        ["language"] = ChangeLanguage,
        [Tutorial + "click"] = ClickInTutorial,
        ["battle-start"] = StartBattle,
        ["card-back"] = TakeCardBack,
        ["reveal"] = Reveal,
        ["rounds"] = WinRound,
        ["round-lost"] = LoseRound,
        ["round-draw"] = DrawRound,
        ["last-round"] = WinLastRound,
        ["duel-end"] = EndDuel,
        ["give-up"] = GiveUp,
        ["coop-turns"] = TakeTurns,
        ["coop-end"] = EndCoop,
        ["tricks"] = ShowTricks,
        ["crowd"] = FightInCrowd,
        ["adventure"] = ContinueAdventure,
        ["adventure-cells"] = FightOverCells,
        ["adventure-end"] = EndAdventure,
        [Tutorial + "home"] = LearnAtHome,
        ["errands"] = ClaimErrands,
        ["last-errand"] = ClaimLastErrand,
        ["event"] = ClaimInEvent,
        ["mail"] = ReadMail,
        ["purchase"] = Buy,
        ["settings"] = ChangeSettings,
        ["reconnect"] = Reconnect,
        ["maintenance"] = WaitForMaintenance,
    };

    /// <summary>Short scenes from all parts of the game, which are checked for flashes with the tests.</summary>
    public static readonly string[] Checked = ["start", "popups", "new-league", "pass", Tutorial + "click", "duel-end", "coop-end"];

    /// <summary>Beginning of the names of scenes in which the player starts with the tutorial.</summary>
    public const string Tutorial = "tutorial-";

    private static Node ButtonOf(Node item, ButtonRole role) => item.Get<ReferenceView>()!.GetButton(role)!.Button.Node;
}
