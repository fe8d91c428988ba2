namespace Kesh.Content.Facts;

/// <summary>
/// A battle for developers. Its cards are defined in advance for every round. The console command "run_preconf_fight
/// ID" starts it.
/// </summary>
public sealed class PreconfiguredFight : Fact
{
    public FightMode FightMode { get; set; }

    public List<PlaceMobInfo> Mobs { get; set; } = [];

    public List<TutorialRoundConf> Rounds { get; set; } = [];
}
