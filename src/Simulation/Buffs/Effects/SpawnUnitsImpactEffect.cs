/*
 * Creates one unit when the buff is activated, provided that there is a place, a card and room
 * under the limits. Activate runs the checks in order: FindPlace yields the cell and position,
 * then the mirrored cell and the limits are examined, and Spawn builds the unit. The card comes
 * from the source set in the info, or from the definition's ReferenceId if that source yields
 * nothing. The new unit inherits level, buff values and owner from the target, and a generation
 * one higher, which is what ends endless chains.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Adds a new unit to the running fight, either near the target or in the mirrored row of the field's other half.
/// </summary>
internal sealed class SpawnUnitsImpactEffect(SpawnUnitsImpactEffectInfo info, EffectDef def, Buff buff)
    : EffectBase(buff), IImpactEffect
{
    /// <summary>Maximum length of a chain in which spawned units lead to further spawns.</summary>
    private const int MaxGeneration = 16;

    /// <summary>Maximum number of spawned units that are alive at once in the whole fight.</summary>
    private const int MaxSpawned = 200;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        if (!FindPlace(out var cell, out var position) || HasBrotherInMirroredCell())
        {
            return;
        }

        // Reached only if the spawn would otherwise take place, so a spawn without a valid place
        // isn't reported as endless.
        if (Target.Generation == MaxGeneration || IsFieldFull())
        {
            Fight.Faults.DropEndless(Buff.Card);
            return;
        }

        Spawn(frame, cell, position);
    }

    private bool IsFieldFull()
    {
        // Units that Spawn has put into SpawnedUnits count as well, so several spawns in a row
        // can't pass the limit unnoticed.
        var count = Fight.SpawnedUnits.Count;
        foreach (var unit in Fight.Units)
        {
            count += unit.Source == UnitSource.Spawn && unit.Hp > 0 ? 1 : 0;
        }

        return count >= MaxSpawned;
    }

    private bool FindPlace(out Coords cell, out LogicPoint position)
    {
        var field = Fight.Field;
        var beside = Target.LogicCoords with { Col = Target.LogicCoords.Col + info.OffsetX };
        if (info.Mirror)
        {
            cell = beside.ReflectRow(field);
            position = field.GetLogicPosition(cell);
        }
        else
        {
            // Offset is counted in slots along the target's direction: with offset 1.5, slot
            // height 2 and direction -1, Y drops by 3. Here the cell follows from the position; in
            // the mirrored case it is the reverse.
            position = new(
                field.GetLogicPosition(beside).X,
                Target.LogicPosition.Y + (Target.LogicDirection.Y * info.Offset * field.SlotHeight));
            cell = Fight.GetCoordsByLogic(position);
        }

        // Column and row are corrected separately, and only a corrected axis snaps to the slot's
        // position. With 5 columns, a target in column 4 and OffsetX 1, the cell would be in
        // column 5: the spawn is dropped, or moved back to column 4 if OnMeIfAbroad is set.
        if (cell.Col < 0 || cell.Col >= field.Cols)
        {
            if (!info.OnMeIfAbroad)
            {
                return false;
            }

            cell = cell with { Col = Target.LogicCoords.Col };
            position = position with { X = field.GetLogicPosition(cell).X };
        }

        if (cell.Row < 0 || cell.Row >= field.Rows)
        {
            if (!info.OnMeIfAbroad)
            {
                return false;
            }

            // The column is already valid here. A row of -1 becomes 0, and one beyond the end
            // becomes the last row.
            cell = cell with { Row = int.Clamp(cell.Row, 0, field.Rows - 1) };
            position = position with { Y = field.GetLogicPosition(cell).Y };
        }

        return true;
    }

    /// <summary>
    /// Whether the spawn is forbidden because a unit with the target's card is already in the mirrored cell. Of several
    /// units in that cell, only the first in the fight's list counts.
    /// </summary>
    private bool HasBrotherInMirroredCell()
    {
        if (!info.IgnoreIfBrotherInCell)
        {
            return false;
        }

        var mirrored = new Coords(Target.LogicCoords.Row, Target.LogicCoords.Col + info.OffsetX)
            .ReflectRow(Fight.Field);
        foreach (var unit in Fight.Units)
        {
            if (unit.LogicCoords == mirrored)
            {
                // Only the card is compared, not the team.
                return ReferenceEquals(unit.Card, Target.Card);
            }
        }

        return false;
    }

    private void Spawn(int frame, Coords cell, LogicPoint position)
    {
        if (GetSourceCard(frame) is not { } card)
        {
            Fight.Events.Log(FightLogLevel.Error, $"No card to spawn for {Buff}");
            return;
        }

        var direction = Target.LogicDirection;
        // The goal keeps the target's row but takes the column where the new unit stands.
        var goal = new Coords(Target.LogicTargetCoords.Row, cell.Col);
        // A mob's spawn joins the team of the context's interactor, and stays a mob if there is
        // none.
        var team = Target.Team == Team.Mob ? Buff.Context?.Interactor?.Team ?? Team.Mob : Target.Team;
        if (info.InvertTeam)
        {
            goal = goal.ReflectRow(Fight.Field);
            // Every team other than Blue becomes Blue, so a mob does too.
            team = team == Team.Blue ? Team.Red : Team.Blue;
            direction = -direction;
        }

        var unit = new BattleUnit(Fight, card, new(Fight.NextSpawnedUnitId(), team, UnitSource.Spawn)
        {
            OwnerId = Target.OwnerId,
            LevelIndex = Target.LevelIndex,
            BuffCount = Target.BuffCount,
            OwnBuffCount = Target.OwnBuffCount,
            BuffFactor = Target.BuffFactor,
            IsStationary = Target.IsStationary,
            Generation = Target.Generation + 1,
        })
        {
            // This frame lies half a second ahead. StartFightFrame below is the frame after the
            // later of now and the last battle cry: in frame 100, a cry at 120 gives 121, and one
            // at 80 gives 101.
            LastSpawnFrame = frame + LogicFrames.FromSeconds(0.5f),
            LastBattleCryFrame = Target.LastBattleCryFrame,
            StartFightFrame = int.Max(frame, Target.LastBattleCryFrame) + 1,
            LogicPosition = position,
            LogicCoords = cell,
            LogicDirection = direction,
            LogicTargetCoords = goal,
        };
        Fight.SpawnedUnits.Add(unit);
        Fight.ShowUnit(unit);
        Fight.PlaceFx(new(info.AllyFx, info.EnemyFx), Target, unit);
    }

    private CardDef? GetSourceCard(int frame)
    {
        var card = info.Source switch
        {
            SpawnUnitsImpactEffectInfo.CardSpawnUnitsSource => Find(def.SourceId),
            SpawnUnitsImpactEffectInfo.RandomCardSpawnUnitsSource { Cards.Count: > 0 } source =>
                Find(Fight.Random.Pick(source.Cards)),
            SpawnUnitsImpactEffectInfo.RandomUnlockCardSpawnUnitsSource source when Target.Team != Team.Mob =>
                PickUnlockedCard(source, frame),
            _ => null,
        };
        // Also covers an empty random list, a mob with an unlock source and an unknown id. If this
        // lookup fails too, the result is null, and Spawn logs an error.
        return card ?? Find(def.ReferenceId);
    }

    /// <summary>
    /// Returns a random card that is unlocked in the league of the unit's owner. All machines choose the same one.
    /// </summary>
    private CardDef? PickUnlockedCard(SpawnUnitsImpactEffectInfo.RandomUnlockCardSpawnUnitsSource source, int frame)
    {
        if (Fight.FindLeagueRating(Target.OwnerId) is not { } rating)
        {
            return null;
        }

        // Collects cards from all leagues up to the owner's rating. A card listed in two of them
        // is added twice and is therefore more likely to be picked.
        var candidates = new List<CardDef>();
        foreach (var league in Fight.Content.Leagues)
        {
            if (league.Rating > rating)
            {
                continue;
            }

            foreach (var id in league.Cards)
            {
                if (!source.IgnoreCards.Contains(id) && Find(id) is { } card && source.Rarity.Contains(card.RarityId))
                {
                    candidates.Add(card);
                }
            }
        }

        if (candidates.Count == 0)
        {
            return null;
        }

        // The generator is separate from Fight.Random and depends only on these values, so the
        // same target in the same frame picks the same card from the same candidates. An overflow
        // wraps around instead of throwing.
        var seed = unchecked(
            Fight.Input.Seed + frame + Target.UniqId + ((int)Target.Team * 100) + Fight.Input.RoundIndex);
        return new FightRandom(seed).Pick(candidates);
    }

    private CardDef? Find(int id) => Fight.Content.Cards.GetValueOrDefault(id);
}
