/*
 * Turns the records in the storage into linked definitions and hands them over as one
 * FightContent. Buffs are read first, then bullets, talents and cards, because each stage looks up
 * definitions that earlier stages put into the shared dictionaries. References from a buff's
 * effects, for example to a card, stay plain ids, so buffs can be read before the things they
 * name. A logged fault doesn't stop the reading; faults found by Check and by ReadTalent's own
 * tests also clear CanBeApplied or CanBeCast.
 */
using Kesh.Content;
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Battle.Talents;
using Kesh.Content.Records;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using DeactivationInfoE = Kesh.Content.Battle.Buffs.CardBuff.ConfStruct.DeactivationInfoE;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// Converts the content's records to the form that fights need. Logs faults that could disturb a fight.
/// </summary>
public sealed class FightContentReader
{
    private readonly Storage _storage;
    private readonly AnimationTable _animations;
    private readonly Action<string> _log;
    /// <summary>
    /// These four dictionaries start empty and are filled stage by stage in Read. They become part
    /// of the result without being copied, so nothing may write to them after Read returns.
    /// </summary>
    private readonly Dictionary<int, BuffDef> _buffs = [];
    private readonly Dictionary<int, BulletDef> _bullets = [];
    private readonly Dictionary<int, TalentDef> _talents = [];
    private readonly Dictionary<int, CardDef> _cards = [];

    private FightContentReader(Storage storage, AnimationTable animations, Action<string> log)
    {
        _storage = storage;
        _animations = animations;
        _log = log;
    }

    /// <summary>
    /// Each call uses a new reader, so the dictionaries of one result are never filled again by a
    /// later call.
    /// </summary>
    public static FightContent Read(Storage storage, AnimationTable animations, Action<string> log) =>
        new FightContentReader(storage, animations, log).Read();

    private FightContent Read()
    {
        // Buffs need no other definitions, but bullets, talents and cards all refer to them. If
        // this loop ran later, Resolve would log every buff as missing and FindBuffs would
        // silently drop them.
        foreach (var record in _storage.CardBuffs.Values)
        {
            _buffs[record.Id] = ReadBuff(record);
        }

        foreach (var record in _storage.CardBullets.Values)
        {
            _bullets[record.Id] = ReadBullet(record);
        }

        foreach (var record in _storage.CardTalents.Values)
        {
            _talents[record.Id] = ReadTalent(record);
        }

        // Cards come last of the four because they refer to bullets, talents and start buffs.
        foreach (var record in _storage.Cards.Values)
        {
            _cards[record.Id] = ReadCard(record);
        }

        return new FightContent
        {
            Cards = _cards,
            Talents = _talents,
            Buffs = _buffs,
            Bullets = _bullets,
            MobCards = ReadMobCards(),
            Leagues = [.. _storage.Leagues.Values.Select(league => new LeagueCards(league.Rating, [.. league.Cards]))],
            UnitsVerticalOffset = _storage.GameSettings.UnitsVerticalOffset,
        };
    }

    /// <summary>
    /// Maps special cells to the definitions already made for their cards, so cells with the same
    /// card share one object. Cells without a card get no entry. It must run after the cards are
    /// read, because the lookup throws for an id that isn't there.
    /// </summary>
    private Dictionary<int, CardDef> ReadMobCards()
    {
        var cards = new Dictionary<int, CardDef>();
        foreach (var cell in _storage.SpecialCells.Values)
        {
            if (cell.Conf.Card is { } card)
            {
                cards[cell.Id] = _cards[card.Id];
            }
        }

        return cards;
    }

    private CardDef ReadCard(Cards card)
    {
        // The tables have one entry more than the rarity has upgrades: 4 upgrades give level
        // indexes 0 to 4. Without a rarity there is a single entry with the card's own value,
        // which CardDef then returns for any level.
        var levels = (card.Rarity?.Upgrades.Count ?? 0) + 1;
        // Coords takes the row first, so the buff cells pass Y before X. A missing talent or start
        // buff is logged and left out by Resolve, whereas the bullet is looked up directly and
        // must already be in the dictionary.
        return new CardDef
        {
            Id = card.Id,
            Title = card.Title,
            TechnicalName = card.TechnicalName,
            Record = card,
            Type = card.CardType,
            Attack = card.AttackTypeChoiceType switch
            {
                Cards.AttackTypeChoiceE.Melee => AttackKind.Melee,
                Cards.AttackTypeChoiceE.Bullet => AttackKind.Bullet,
                _ => AttackKind.None,
            },
            Speed = card.Speed,
            AttackDelay = card.AttackDelay,
            AttackCooldown = card.AttackCooldown,
            AttackDistance = card.AttackDistance,
            AttackLines = card.AttackLines,
            AttackOffsets =
            [
                .. card.AttackOffsets.Select(
                    offset => new AttackOffset(new(offset.X, offset.Y), new(offset.OpponentX, offset.OpponentY))),
            ],
            SubunitsNumber = card.SubunitsNumber,
            BuffFactor = card.BuffFactor,
            BuffCells = [.. card.Buffs.Select(cell => new Coords(cell.Y, cell.X))],
            Lines = [.. card.Lines.Select(line => (int)line.Line)],
            HpByLevel = [.. Enumerable.Range(0, levels).Select(i => card.Rarity?.GetCurrentHp(card, i) ?? card.Hp)],
            DamageByLevel =
                [.. Enumerable.Range(0, levels).Select(i => card.Rarity?.GetCurrentDamage(card, i) ?? card.Damage)],
            MechanicGroups = Ids(card.MechanicGroups),
            RarityId = card.Rarity?.Id ?? 0,
            Animations = _animations[card.Prefab],
            Bullet = card.AttackTypeAsBullet?.CardBullet is { } bullet ? _bullets[bullet.Id] : null,
            Talents = Resolve(card.Talents, _talents, card),
            StartBuffs = Resolve(card.StartBuffs, _buffs, card),
        };
    }

    private BulletDef ReadBullet(CardBullets bullet) => new()
    {
        Id = bullet.Id,
        Title = bullet.Title,
        Record = bullet,
        Speed = bullet.Speed,
        IsBoomerang = bullet.IsBoomerang,
        DisableBoomerangReturn = bullet.DisableBoomerangReturn,
        CollisionsCount = bullet.CollisionsCount,
        IsBallistaProjectile = bullet.IsBallistaProjectile,
        BallistaRadius = bullet.BallistaRadius,
        ProjectileFlightScale = bullet.ProjectileFlightScale,
        Buffs = Resolve(bullet.Buffs, _buffs, bullet),
    };

    /// <summary>
    /// Effects without parameters are left out here, and Check makes the buff unusable because of
    /// them. Faults in an effect's predicates are only logged: they don't change CanBeApplied,
    /// since a faulty condition simply never holds.
    /// </summary>
    private BuffDef ReadBuff(CardBuff buff)
    {
        var conf = buff.Conf;
        return new BuffDef
        {
            Id = buff.Id,
            Title = buff.Title,
            Record = buff,
            Groups = Ids(buff.Group),
            IsNotStackable = conf.IsNotStackable,
            CanBeApplied = Check(buff),
            Effects =
            [
                .. from item in conf.Effects
                   where item.Effects is not null
                   select EffectDef.Read(item.EffectInfosType, item.Effects!, text => Fault(buff, text)),
            ],
            DeactivationKind = conf.DeactivationInfoType,
            Deactivation = conf.Deactivation,
            IdleAnimation = NamedAnimation.Of(conf.IdleAnimation),
            WalkAnimation = NamedAnimation.Of(conf.WalkAnimation),
            RunAnimation = NamedAnimation.Of(conf.RunAnimation),
            AttackAnimation = NamedAnimation.Of(conf.AttackAnimation),
            ActivateAnimation = buff.ActivateAnimation,
            DeactivateAnimation = buff.DeactivateAnimation,
            CasterFx = FxPaths.WithVariation(conf.CasterFx, conf.CasterOpponentFx),
            TargetFx = FxPaths.WithVariation(conf.TargetFx, conf.TargetOpponentFx),
        };
    }

    /// <summary>
    /// Returns whether fights can apply the buff. It carries on after a fault so that one run logs
    /// the others too; the result can only change from true to false.
    /// </summary>
    private bool Check(CardBuff buff)
    {
        // True if nothing undefined is found. Otherwise the right side runs, logs the value and
        // yields false.
        var sound = UnknownMembers.Find(buff.Conf) is not { } unknown || Fault(buff, $"There is no {unknown}");
        foreach (var item in buff.Conf.Effects)
        {
            if (item.Effects is null or NothingEffectInfo)
            {
                sound = Fault(buff, $"No effect for {item.EffectInfosType}");
            }
            else if (item.Effects is ParamValuesModifierEffectInfo values)
            {
                foreach (var value in values.Items)
                {
                    if (value.ParamType == ParamValuesModifierEffectInfo.ModifierParamTypesE.None)
                    {
                        sound = Fault(buff, $"Unsupported ModifierParamTypesE: {value.ParamType}.");
                    }
                }
            }
        }

        // These two kinds of deactivation make the buff unusable whatever the checks above found.
        return buff.Conf.DeactivationInfoType is DeactivationInfoE.ByChessTurn or DeactivationInfoE.Auto
            ? Fault(buff, $"No buff deactivation for {buff.Conf.DeactivationInfoType}")
            : sound;
    }

    private TalentDef ReadTalent(CardTalents talent)
    {
        var conf = talent.Conf;
        var castFrames = LogicFrames.FromSeconds(talent.CastDuration);
        var applyFrames = LogicFrames.FromSeconds(talent.CastApplyDelay);
        var sound = UnknownMembers.Find(conf) is not { } unknown || Fault(talent, $"There is no {unknown}");
        // Drops the result of Fault, so a faulty predicate is logged but leaves the talent
        // castable.
        void report(string text) => Fault(talent, text);
        // The effect has to come no later than the end of the cast. A delay of 10 frames in a cast
        // of 10 passes, 11 doesn't.
        if (applyFrames > castFrames)
        {
            sound = Fault(talent, $"Incorrect Delay or Duration in talent {talent.Title}.");
        }

        // A talent triggered before the attack's impact must work at once. The test uses the
        // seconds from the record, so it doesn't depend on how they are converted to frames.
        if (conf.TriggerIsPreAttackImpact && (talent.CastDuration > 0f || talent.CastApplyDelay > 0f))
        {
            sound = Fault(talent, $"BeforeAttackImpact talent {talent.Title} has CastApplyDelay > 0");
        }

        // Values that belong to another kind of trigger get neutral defaults: priority 0, radius 0
        // and no group. Unknown ids of caster and target buffs are skipped without a log entry,
        // unlike those that Resolve handles.
        return new TalentDef
        {
            Id = talent.Id,
            Title = talent.Title,
            Record = talent,
            Conf = conf,
            Trigger = conf.TriggersType,
            CanBeCast = sound,
            TriggerInfo = conf.Trigger,
            Priority = conf.TriggerAsBattleCry?.PriorityGroup?.Priority ?? 0,
            CollisionRadius = conf.TriggerAsOnCollision?.Radius ?? 0f,
            RemovedBuffGroup = conf.TriggerAsOnBuffGroupRemoved?.Group?.Id,
            CastFrames = castFrames,
            ApplyDelayFrames = applyFrames,
            CasterPredicate = PredicateReader.Read(conf.CasterPredicate.Data, report),
            CasterPredicates = PredicateReader.Read(conf.CasterPredicates, report),
            TargetPredicate = PredicateReader.Read(conf.TargetPredicate.Data, report),
            TargetPredicates = PredicateReader.Read(conf.TargetPredicates, report),
            CasterFx = FxPaths.WithVariation(talent.CasterFx, talent.CasterOpponentFx),
            TargetFx = FxPaths.WithVariation(talent.TargetFx, talent.TargetOpponentFx),
            CasterBuffs = FindBuffs(conf.CasterBuffs),
            TargetBuffs = FindBuffs(conf.TargetBuffs),
        };
    }

    /// <summary>Returns the buffs with these ids. Unknown ids are skipped.</summary>
    private BuffDef[] FindBuffs(List<int> ids) =>
        [.. ids.Where(_buffs.ContainsKey).Select(id => _buffs[id])];

    /// <summary>
    /// Keeps the length and order of the list; a record that can't be found gives 0 instead of
    /// being left out.
    /// </summary>
    private static int[] Ids<T>(RefList<T> records)
        where T : ContentEntity
    {
        var ids = new int[records.Count];
        for (var i = 0; i < ids.Length; i++)
        {
            ids[i] = records[i]?.Id ?? 0;
        }

        return ids;
    }

    /// <summary>
    /// Looks up definitions in the order of the list and keeps duplicates. It goes through the ids,
    /// not the records, so that it can name a missing one: with ids 3, 8 and 5 and no definition
    /// for 8, it returns those for 3 and 5 and logs 8.
    /// </summary>
    private TDef[] Resolve<T, TDef>(RefList<T> records, Dictionary<int, TDef> defs, ContentEntity owner)
        where T : ContentEntity
    {
        var found = new List<TDef>(records.Count);
        foreach (var id in records.Ids)
        {
            if (defs.TryGetValue(id, out var def))
            {
                found.Add(def);
            }
            else
            {
                Fault(owner, $"No {typeof(T).Name} with id {id}");
            }
        }

        return [.. found];
    }

    /// <summary>Logs a fault in a record. Always returns false, so that checks can use it as their result.</summary>
    private bool Fault(ContentEntity owner, string text)
    {
        // Adds the record's type, id and title, so callers only describe the fault itself.
        _log($"{text} ({owner.GetType().Name} {owner.Id}, {owner.Title})");
        return false;
    }
}
