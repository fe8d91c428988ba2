/*
 * Chooses a destination once, in Activate, and moves a unit there through Fight.Jump. The target
 * moves, except that CasterToTargetSelectCellType moves the caster if there is one. An instant
 * teleport jumps within Activate; otherwise FadeOut, FadeIn and Release follow one another through
 * Fight.Timers, and the fields carry the unit, its destination and its old column between them.
 * Walking and attacking stay disabled from FadeOut until Release, so both branches of FadeIn must
 * lead to Release.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using PlaceTypeE = Kesh.Content.Battle.Buffs.TeleportImpactEffectInfo.RandomSelectCellType.RandomCellPlaceTypeE;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Moves a unit to another cell, either at once or after it has faded out. While it fades, it neither walks nor
/// attacks.
/// </summary>
internal sealed class TeleportImpactEffect(TeleportImpactEffectInfo info, Buff buff) : EffectBase(buff), IImpactEffect
{
    private BattleUnit _teleporter = null!;
    private Coords _coords;
    private LogicPoint _logicPosition;
    private int _prevCol;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        var field = Fight.Field;
        _teleporter = Target;
        // A positive offset shifts the target against its own direction, but the caster (below)
        // along its own. It counts slots: 0.5 with a SlotHeight of 2 shifts by 1.
        var shift = Target.LogicDirection * -info.Offset * field.SlotHeight;
        if (info.SelectType is TeleportImpactEffectInfo.CasterToTargetSelectCellType && Caster is not null)
        {
            _teleporter = Caster;
            shift = Caster.LogicDirection * info.Offset * field.SlotHeight;
        }

        if (SelectCell() is not { } selected)
        {
            // If no cell can be chosen, the unit stays where it is.
            Fight.Events.Log(FightLogLevel.Warning, $"No cell to teleport to for {Buff}");
            return;
        }

        // The coordinates are read back from the shifted position, so a large offset can lead to
        // another cell than the selected one.
        _logicPosition = field.GetLogicPosition(selected) + shift;
        _coords = Fight.GetCoordsOnField(_logicPosition);
        _prevCol = _teleporter.LogicCoords.Col;
        Fight.PlaceFx(new(info.AllyFx, info.EnemyFx), Target, Target);
        if (!info.Instantly)
        {
            FadeOut(frame);
        }
        else if (Target.Hp > 0)
        {
            Move();
        }
    }

    private void FadeOut(int frame)
    {
        _teleporter.AddChannelDisabler(BattleUnitChannelsE.Walk, this);
        _teleporter.AddChannelDisabler(BattleUnitChannelsE.AttackOwner, this);
        _teleporter.SafeView?.PlayFadeOut();
        var fadeFrames = LogicFrames.FromSeconds(_teleporter.Card.Animations.Death);
        // Both fades last fadeFrames. With 15 frames and a start at frame 100, the jump comes at
        // 115 and Release at 130.
        Fight.Timers.At(frame + fadeFrames, () => FadeIn(fadeFrames));
    }

    private void FadeIn(int fadeFrames)
    {
        if (_teleporter.Hp > 0)
        {
            // Show the unit even if the move was cancelled. Otherwise it would fight on invisibly.
            _teleporter.SafeView?.PlayFadeIn();
        }

        // Either unit may have died during the fade. Without a jump, the disablers are removed at
        // once.
        if (Target.Hp > 0 && _teleporter.Hp > 0)
        {
            Move();
            Fight.Timers.At(Fight.Frame + fadeFrames, Release);
        }
        else
        {
            Release();
        }
    }

    private void Release()
    {
        _teleporter.RemoveChannelDisabler(BattleUnitChannelsE.Walk, this);
        _teleporter.RemoveChannelDisabler(BattleUnitChannelsE.AttackOwner, this);
    }

    private void Move() => Fight.Jump(_teleporter, _coords, _logicPosition, _prevCol, Buff);

    /// <summary>
    /// Null cancels the teleport: the list is empty, a needed caster is missing or the type isn't
    /// handled. Cells relative to a unit are first filtered to the field; absolute cells are taken
    /// as listed.
    /// </summary>
    private Coords? SelectCell() => info.SelectType switch
    {
        TeleportImpactEffectInfo.AbsoluteSelectCellType type => Pick(type.Cells, default),
        TeleportImpactEffectInfo.FromTargetSelectCellType type =>
            Pick(GetSafeCells(type.Cells, Target.LogicCoords), Target.LogicCoords),
        TeleportImpactEffectInfo.FromCasterSelectCellType type when Caster is not null =>
            Pick(GetSafeCells(type.Cells, Caster.LogicCoords), Caster.LogicCoords),
        TeleportImpactEffectInfo.CasterToTargetSelectCellType when Caster is not null => Target.LogicCoords,
        TeleportImpactEffectInfo.MirrorTargetSelectCellType => Target.LogicCoords.ReflectRow(Fight.Field),
        TeleportImpactEffectInfo.MirrorCasterSelectCellType => Caster?.LogicCoords.ReflectRow(Fight.Field),
        TeleportImpactEffectInfo.RandomSelectCellType type => DrawCell(type.PlaceType),
        _ => null,
    };

    private Coords? Pick(List<CoordsInfo> cells, Coords origin)
    {
        if (cells.Count == 0)
        {
            return null;
        }

        var cell = Fight.Random.Pick(cells).Data;
        return new(origin.Row + cell.Row, origin.Col + cell.Col);
    }

    private List<CoordsInfo> GetSafeCells(List<CoordsInfo> cells, Coords origin) =>
        cells.FindAll(cell => Fight.Field.IsInside(origin.Row + cell.Data.Row, origin.Col + cell.Data.Col));

    /// <summary>
    /// Returns a random cell of the whole field or of one half. The place "Self" always means Blue's half, and "Enemy"
    /// always means Red's half, whichever side the unit is on.
    /// </summary>
    private Coords DrawCell(PlaceTypeE place)
    {
        var rows = Fight.Field.Rows;
        // With 8 rows, Self covers rows 0 to 3 and Enemy rows 4 to 7. With 7 rows, Enemy's half
        // has the extra row.
        var row = Fight.Random.Next(place == PlaceTypeE.Enemy ? rows / 2 : 0, place == PlaceTypeE.Self ? rows / 2 : rows);
        return new(row, Fight.Random.Next(Fight.Field.Cols));
    }
}
