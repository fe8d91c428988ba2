using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.Match.Adventure;

/// <summary>
/// All battles of an adventure run, which are fought in one scene. After each battle the next opponent comes, until the
/// player loses, leaves or has fought all of them.
/// </summary>
public sealed class AdventureBattleContext(
    BattleContext.InitConf conf, UserInfo userInfo, Storage storage, Tweaks tweaks, BattleTimeManager timeManager, IRoomClient rooms)
    : BattleContext(conf, userInfo, storage, tweaks, timeManager, rooms)
{
    private Bot? _bot;
    private string? _skin;

    /// <summary>Opponent in the current battle.</summary>
    public override Bot? BotConfig => _bot;

    public override int FightNumber => Data.BattleFinishCount + 1;

    public override int PlayerLives => Data.Lives;

    private AdventureModeData Data => UserInfo.AdventureMode;

    private AdventureRun Run => field ??= new(Storage, Rand, new FightRandom(SharedRandom.Range(0, int.MaxValue)), Log.Error);

    public override void SetPlayerLives(int value) => Data.Lives = value;

    public override IReadOnlyList<CardInfo> GetUserDeck() => Data.Deck?.Cards ?? [];

    /// <summary>Returns the battlefield's skin, which is chosen again for each battle of the run.</summary>
    public override string GetBattlegroundSkin() => _skin ??= Run.GetSkinPath() ?? base.GetBattlegroundSkin();

    public override void PreInitMode()
    {
        Data.BattleFinishCount = 0;
        StartBattle(null);
        ScreenType.LoadingSplashScreen.Open();
    }

    /// <summary>Puts the opponent that was drawn for this battle into the bot's seat.</summary>
    public override void OnBattleReady(Teams teams)
    {
        base.OnBattleReady(teams);
        UserInfo.IsInMapRun = Data.TreasureMap != null;
        var castleLevel = UserInfo.CastleLevel.Value;
        foreach (var seat in RoomInfo.Players.Where(static seat => seat.BotId > 0))
        {
            seat.BotId = _bot!.Id;
            seat.CastleLevel = int.Max(1, castleLevel + _bot.CastleLevel);
            seat.BaseCardsLevelIndex = castleLevel - 1;
        }
    }

    public override void OnBattleFinishEnded(bool fightContinue, PlayerBattleFinishData data)
    {
        Log.Info("#pve# PveBattleController.OnBattleFinishEnded");
        Data.BattleFinishCount++;
        if (!fightContinue || !Run.GoesOn(data.BattleResult, Data.BattleFinishCount))
        {
            Data.Active = false;
            Streams.Raise(UiEvent.AdventureModeReturnToBase);
            return;
        }

        if (Run.GetsHarder(Data.BattleFinishCount))
        {
            Data.DifficultyLevel++;
        }

        _skin = null;
        Teams.Reset();
        Streams.Raise(SyncEvent.BattleReset);
        StartBattle(StateRole.Invisible);
    }

    protected override FightRulesConf GetRulesConf() => base.GetRulesConf() with
    {
        Modifiers = [.. Data.Modifiers.Select(static entry => (entry.Modifier, entry.Rank))],
    };

    /// <param name="hud">Context that the HUD window is opened with.</param>
    private void StartBattle(object? hud)
    {
        _bot = Run.GenerateBot(UserInfo.Rating.Value, Data.DifficultyLevel);
        RenewRules();
        Log.Info("#pve# PveBattleContext.StartBattle");
        ScreenType.HudNew.Close();
        ScreenType.HudNew.Open(hud);
        SendPlayerReady();
    }
}
