namespace Kesh.Content.Facts;

/// <summary>Effects and other settings, mostly for battles, and the grid for each kind of battle.</summary>
public sealed class BattleSettings : Fact
{
    [Asset(AssetKind.View)] public string FxMoney { get; set; } = "";

    [Asset(AssetKind.View)] public string FxDisabled { get; set; } = "";

    [Asset(AssetKind.Picture), Required] public string CellBuffIndicator { get; set; } = "";

    [Asset(AssetKind.Picture)] public string BuffIndicatorPrefab { get; set; } = "";

    /// <summary>Distance that a touch must move before it drags a unit, in world units.</summary>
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

    /// <summary>Delay before the window with a battle's result opens, in seconds.</summary>
    public float FightFinishWindowDelay { get; set; } = 0.5f;

    public List<FightModeInfo> FightModeInfos { get; set; } = [];

    public FightModeInfo GetFightModeInfo(FightMode mode) =>
        FightModeInfos.Find(info => info.FightMode == mode) ?? new FightModeInfo { FightMode = mode };
}

/// <summary>The size of the whole grid with both halves, for one kind of battle.</summary>
public sealed class FightModeInfo
{
    public FightMode FightMode { get; set; }

    public int Rows { get; set; } = 8;

    public int Cols { get; set; } = 5;

    /// <summary>
    /// Width and height of a cell, in field units. A fighter's speed stays the same, so it takes longer to cross a
    /// larger cell.
    /// </summary>
    public float FieldScale { get; set; } = 1;
}
