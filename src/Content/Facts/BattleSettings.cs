namespace Kesh.Content.Facts;

/// <summary>The effects that every battle uses, by the paths of their pictures, and the grid of each way to fight.</summary>
public sealed class BattleSettings : Fact
{
    [Asset(AssetKind.View)] public string FxMoney { get; set; } = "";

    [Asset(AssetKind.View)] public string FxDisabled { get; set; } = "";

    [Asset(AssetKind.Picture)] public string CellBuffIndicator { get; set; } = "";

    [Asset(AssetKind.Picture)] public string BuffIndicatorPrefab { get; set; } = "";

    /// <summary>How far a touch moves before it drags a unit, in the world's units.</summary>
    public float StartTouchDistance { get; set; } = 3;

    [Asset(AssetKind.Effect)] public string FxEnemyAppearStationary { get; set; } = "";

    [Asset(AssetKind.Effect)] public string FxEnemyAppearNew { get; set; } = "";

    [Asset(AssetKind.Effect)] public string MortalDeathEffectPrefab { get; set; } = "";

    [Asset(AssetKind.Effect)] public string DamageEffectPrefab { get; set; } = "";

    [Asset(AssetKind.Effect)] public string DeathEffectFrontPrefab { get; set; } = "";

    [Asset(AssetKind.Effect)] public string DeathEffectBackPrefab { get; set; } = "";

    [Asset(AssetKind.Effect)] public string CastleDamageEffectPrefab { get; set; } = "";

    [Asset(AssetKind.Effect)] public string PingEffectPrefab { get; set; } = "";

    [Asset(AssetKind.View)] public string DamageValueLabelPrefab { get; set; } = "";

    /// <summary>Seconds between the end of a fight and its result.</summary>
    public float FightFinishWindowDelay { get; set; } = 0.5f;

    public List<FightModeInfo> FightModeInfos { get; set; } = [];

    public FightModeInfo GetFightModeInfo(FightMode mode) =>
        FightModeInfos.Find(info => info.FightMode == mode) ?? new FightModeInfo { FightMode = mode };
}

/// <summary>The whole grid, both halves.</summary>
public sealed class FightModeInfo
{
    public FightMode FightMode { get; set; }

    public int Rows { get; set; } = 8;

    public int Cols { get; set; } = 5;

    /// <summary>The size of field and units on the screen.</summary>
    public float FieldScale { get; set; } = 1;
}
