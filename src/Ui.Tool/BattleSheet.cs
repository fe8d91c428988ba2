using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Ui.Tool;

/// <summary>
/// Plays battles and takes pictures of their windows in many states, with long names, high levels and many rewards.
/// </summary>
internal sealed partial class BattleSheet : GameSheet
{
    /// <summary>Id of the bot that the player fights against in the duel.</summary>
    private const int Opponent = 7;

    /// <summary>Level index of the player's cards, so that their badges show two digits.</summary>
    private const int HighLevel = 11;

    /// <summary>A time that is longer than the whole battle, in seconds.</summary>
    private const int Forever = 10_000;

    private BattleSheet(int width, int height, string language)
        : base(width, height, language)
    {
        Storage.BotSettings.BotNicks = language == "ru" ? "Вафельное полотенце" : "The Mayor of Upper Simmer";
        User.Nick.Value = language == "ru" ? "Вольфганг Мармеладов" : "Wolfgang Marmaladoff";
        foreach (var card in User.AvailCards.Concat(User.Deck.Cards))
        {
            card.LevelIndex = HighLevel;
        }
    }

    private static Window Hud => Window.GetWindow(ScreenType.HudNew)!;

    private Storage Storage => User.Storage;

    /// <param name="mode">"duel", "coop" or "adventure".</param>
    /// <param name="picture">Path of the PNG file.</param>
    /// <param name="language">Code of the language, such as "en".</param>
    /// <param name="width">Width of the window, in pixels.</param>
    /// <param name="height">Height of the window, in pixels.</param>
    public static void Draw(string mode, string picture, string language, int width, int height)
    {
        using var sheet = new BattleSheet(width, height, language);
        switch (mode)
        {
            case "duel":
                sheet.DrawDuel();
                break;
            case "coop":
                sheet.DrawCoop();
                break;
            case "adventure":
                sheet.DrawAdventure();
                break;
            default:
                throw new ArgumentException($"There are no {mode} battles.", nameof(mode));
        }

        sheet.Save(picture);
    }

    public override void Dispose()
    {
        Tweaks.Instance.InfinitePreparation = false;
        base.Dispose();
    }

    private void DrawDuel()
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        TakeIntro();
        UntilHandIsThere();
        foreach (var card in Painted.Scene.Get<Teams>().GetOpponents().OfType<Player>().First().Deck)
        {
            card.LevelIndex = HighLevel - 2;
        }

        Touch(ButtonRole.OpponentNickname);
        Take("the opponent's deck", 0.3f);
        Touch(ButtonRole.AllyNickname);
        Touch(ButtonRole.AllyNickname);
        Take("one's own deck", 0.3f);
        Touch(ButtonRole.AllyNickname);
        Streams.Raise(DebugEvent.UseBattleCard);
        Take("a card placed", 1f);
        DrawTalk();
        DrawInfo();
        var state = Painted.Scene.Get<SharedState>();
        Painted.Game.Until(() => state.PrepareTimer < 3f, "the last seconds");
        Take("the last seconds", 0.3f);
        TakeFight();
        Painted.Game.Until(() => ScreenType.RoundPopup.IsOpened(), "the round's result");
        Take("the round's result", 0.6f);

        DrawWaiting();
        Touch(ButtonRole.Cancel);
        Take("not ready after all", 1.5f);
        DrawPopups();
        DrawFinish(ScreenType.FightFinishDuel);
        DrawRewards(ScreenType.FightRewardsDuel, stage: 0, stages: 0);
    }

    /// <summary>
    /// Takes pictures of the next preparation until the player is ready. The opponent is still thinking then, and its
    /// units of the latest fight are visible, so the hud must not cover them.
    /// </summary>
    private void DrawWaiting()
    {
        var thinking = Storage.GameSettings.BotFightUndoDelay.Data;
        (thinking.Min, thinking.Max) = (Forever, Forever + 1);
        Painted.Game.Until(() => ScreenType.BonusCards.IsOpened(), "the new cards");
        Take("the next round", 0.6f);
        UntilHandIsThere();
        Streams.Raise(DebugEvent.UseBattleCard);
        Painted.Game.Step(0.4f);
        Touch(ButtonRole.Fight);
        Take("ready, with a way back", 2f);
        TellCovered("ready, with a way back");
    }

    private void DrawCoop()
    {
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        TakeIntro();
        var teams = Painted.Scene.Get<Teams>();
        TakeTurn("one's own turn", teams.Self);
        Streams.Raise(DebugEvent.UseBattleCard);
        Take("a card placed", 1f);
        Touch(ButtonRole.Fight);
        Take("a turn that ends", 0.4f);
        TakeTurn("the partner's turn", teams.Teammate!);
        TakeFight();
        foreach (var role in new[] { ButtonRole.AllyTeammateNickname, ButtonRole.OpponentNickname, ButtonRole.OpponentTeammateNickname })
        {
            Touch(role);
            Take($"{role}", 0.3f);
            Touch(role);
        }

        DrawTalk();
        DrawLaterTurns(teams);
        DrawFinish(ScreenType.FightFinish);
        WinnerType[] rounds = [WinnerType.Blue, WinnerType.Nobody, WinnerType.Blue];
        TakeOpened(ScreenType.CoopFinish, new CoopFinishContext(true, rounds, [new(MoneyId.Gold, 45), new(MoneyId.Token, 30)], static () => { }), "in short");
        TakeOpened(ScreenType.CoopFinish, new CoopFinishContext(false, rounds, [], static () => { }), "in short, without rewards");
        DrawRewards(ScreenType.FightRewardsCoop, stage: 0, stages: 0);
    }

    /// <summary>
    /// Takes pictures of the second preparation. From then on, the opponents' units of the latest fight are visible, so
    /// the hud must not cover them.
    /// </summary>
    private void DrawLaterTurns(Teams teams)
    {
        // Without this, the bots' turns could be over before their pictures are taken.
        var thinking = Storage.GameSettings.BotThinkingTime.Data;
        (thinking.Min, thinking.Max) = (Forever, Forever + 1);
        TakeTurn("the partner's turn in the next round", teams.Teammate!);
        TellCovered("the partner's turn");
        TakeTurn("one's own turn in the next round", teams.Self);
        TellCovered("one's own turn");
        while (Painted.Scene.Get<PlayerManager>().Summons.Value > 0)
        {
            Streams.Raise(DebugEvent.UseBattleCard);
            Painted.Game.Step(1f);
        }

        Take("all cards placed", 0.1f);
        Touch(ButtonRole.Fight);
        Take("both partners are ready", 1f);
        TellCovered("both partners are ready");
    }

    /// <summary>Waits for a player's turn in a co-op battle and takes a picture of it.</summary>
    private void TakeTurn(string label, Player player)
    {
        var state = Painted.Scene.Get<SharedState>();
        Painted.Game.Until(() => state.IsPreparation && state.GetState(player) is { IsPicked: true }, label);
        Painted.Game.Until(
            () => !ScreenType.RoundPopup.IsOpened() && !ScreenType.YourTurn.IsOpened() && !ScreenType.BonusCards.IsOpened(), "the banners' end");
        Take(label, 1.5f);
    }

    private void TakeIntro()
    {
        Painted.Game.Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
        Take("the intro", 2f);
        Painted.Game.Until(() => !ScreenType.BattleIntro.IsOpened(), "the intro's end");
    }

    private void UntilHandIsThere()
    {
        var context = Painted.Scene.Get<BattleContext>();
        Painted.Game.Until(
            () => context.BattlePhase.Value == BattlePhase.RoundPreparation && Painted.Scene.Get<PlayerManager>().Summons.Value > 0
                && !ScreenType.RoundPopup.IsOpened() && !ScreenType.BonusCards.IsOpened(),
            "the hand");
        Take("a new round", 0.7f);
    }

    /// <summary>
    /// Takes a picture of the emojis that the player can send, and one of all players sending an emoji.
    /// </summary>
    private void DrawTalk()
    {
        Touch(ButtonRole.Chat);
        Take("what one can say", 0.3f);
        var plate = Hud.GetInnerRef(InnerRefRole.Fight)!.GetContainer(ContainerRole.Plate)!;
        Painted.Touch(plate.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        foreach (var player in Painted.Scene.Get<BattleManager>().Players.Where(player => player.PlayerId != User.Id.Value))
        {
            Streams.Raise(NetGlobalEvent.SendSmile, SendSmileData.Create(player.PlayerId, User.EmojiDeck[0].Id));
        }

        Take("all say something", 0.5f);
        Painted.Game.Step(4f);
    }

    private void DrawInfo()
    {
        var card = Storage.Cards.Values.Where(static card => card.ShowInDeck)
            .MaxBy(static card => card.Talents.Sum(static talent => talent?.Description.Length))!;
        TakeOpened(ScreenType.BattleCardInfo, new BattleCardInfoContext(card) { LevelIndex = 9, BuffFactor = 1.5f, BuffCount = 2 }, "a card");
        var cell = Storage.SpecialCells.Values.MaxBy(static cell => cell.Description.Length)!;
        TakeOpened(ScreenType.BattleCardInfo, new BattleCardInfoContext(card) { SpecialCell = cell }, "a special cell");
    }

    private void DrawPopups()
    {
        var never = new TaskCompletionSource().Task;
        TakeOpened(ScreenType.RoundPopup, RoundWindowContext.NewRound(12, 9f), "a new round");

        // When a round ends, the hud is hidden.
        _ = Hud.SetState(StateRole.Invisible);
        TakeOpened(ScreenType.RoundPopup, RoundWindowContext.Victory(12, never) with { IsTimeUp = true }, "a round won");
        TakeOpened(ScreenType.RoundPopup, RoundWindowContext.Defeat(12, 1, never) with { IsTimeUp = true }, "a round lost");
        TakeOpened(ScreenType.RoundPopup, RoundWindowContext.Nobody(12, 2, never) with { IsTimeUp = true }, "a drawn round");
        _ = Hud.SetState(StateRole.Show);
        TakeOpened(
            ScreenType.RoundPopup,
            new RoundWindowContext(RoundWindowContext.ModeE.Prepare, 1) { PlayerNick = User.Nick.Value, OpponentNick = OpponentNick },
            "who fights");
        TakeOpened(ScreenType.BonusCards, new BonusCardsWindowContext(3, 3, 1, static () => { }), "more cards", 1f);
        TakeOpened(ScreenType.FightEscape, null, "leaving");
    }

    private string OpponentNick => Painted.Scene.Get<Teams>().GetOpponents().OfType<Player>().First().Nick;

    private void TakeOpened(ScreenType screen, object? context, string label, float seconds = 0.6f)
    {
        screen.Open(context);
        Take(label, seconds);
        screen.Close();
        Painted.Game.Step(0.1f);
    }

    private void Touch(ButtonRole role)
    {
        Painted.Touch(Hud.GetButton(role)!.Button.Node);
        Painted.Game.Step(0.1f);
    }
}
