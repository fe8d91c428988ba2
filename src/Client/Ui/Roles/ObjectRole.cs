namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of elements that code uses as plain nodes. The value of a new member is <see cref="StableName.Hash"/> of its
/// name.
/// </summary>
public enum ObjectRole
{
    Unknown, Container, Buttons, Interface, Panel, Decor, PhaseOne, PhaseTwo, Waiting, Victory, Defeat, Reward,
    EnergyTimer, PhaseThree, Circle, Top, Bottom, Left, Right, Video, Gold, Noise, BattlePass, Bubble, Countdown,
    Hand, MountPoint, FxUpgrade, StatDamage, StatHp, StatDPS,

    Separator = 500927517, BottomPanel = 1769387745, OpponentHpMask = -1030996479, PlayerHpMask = 785161023,
    BubbleAnchor = -657263149, StatAbility = -799300273, BubbleAnchor1 = -1001502140, RewardRoot = 1747945477,
    RewardEmitter = 547045845, MoneyInfoAnchor = -207385429, AnimationRoot = -794566288, EmojiSelector = 1180718869,
    HeartsArrow = -2006704536, StatTarget = -1738232025, TurnSign = -1678299308,
}
