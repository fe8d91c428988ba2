using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;
using static Kesh.Content.Economy.Bonus;
using static Kesh.Content.Economy.Bonus.BonusSkill;

namespace Kesh.Client.User;

/// <content>Rewards. The player gets them at once, before the server's next snapshot confirms them.</content>
public sealed partial class UserInfo
{
    /// <summary>Reads the rewards from a server's reply and gives them to the player.</summary>
    public List<BonusInfo> TakeRewards(Amf reply)
    {
        var bonuses = BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", reply["data"], Storage);
        Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
        return bonuses;
    }

    public void GiveBonusInfoList(List<BonusInfo> bonuses) => bonuses.ForEach(GiveBonusInfo);

    /// <summary>Gives the player a reward, and the compensation for cards that they had no use for.</summary>
    public void GiveBonusInfo(BonusInfo info)
    {
        GiveBonus(info.BonusProto);
        info.CompensationCollection?.ForEach(compensation => GiveBonus(compensation.BonusProto));
    }

    /// <summary>
    /// Gives the player a reward. Chests, bundles, and points and stages of the battle pass are ignored here, because
    /// the server reports their effect separately.
    /// </summary>
    public void GiveBonus(Bonus bonus)
    {
        switch (bonus.Data)
        {
            case BonusMoney money:
                AddMoney(MoneyCount.CreateFromServerMoneyCount(money));
                break;
            case BonusCard { CardId: { } record } card:
                AddCard(new CardInfo(record) { Count = card.RealCount });
                break;
            case BonusSkill { Skill: { } skill } change:
                ChangeSkill(skill.Code, change);
                break;
            case BonusEmoji { EmojiId: { } emoji }:
                if (!AvailableEmoji.Contains(emoji))
                {
                    AvailableEmoji.Add(emoji);
                }

                UnavailableEmoji.Remove(emoji);
                break;
            case BonusItem { ItemId: { } record } item:
                AddItem(new ItemInfo { ItemId = record.Id, Item = record, Count = item.Count });
                break;
            case BonusAvatar { AvatarId: { } avatar }:
                AvailableAvatarsExpireDates[avatar.Id] = GetExpiry(avatar);
                break;
            case BonusAvatarFrame { AvatarFrameId: { } frame }:
                AvailableAvatarsFramesExpireDates[frame.Id] = GetExpiry(frame);
                break;
            case null:
                Log.Error("Unknown bonus type");
                break;
        }
    }

    private DateTime GetExpiry(IAvatarPart part) =>
        part.Duration == TimeSpan.Zero ? DateTime.MaxValue : time.UtcNow + part.Duration;

    private void ChangeSkill(string code, BonusSkill change)
    {
        var skill = GetSkill(code);
        switch (change.Func)
        {
            case BonusSkillChangeFunctionE.None:
                break;
            case BonusSkillChangeFunctionE.add:
                skill.Value += change.Value;
                break;
            case BonusSkillChangeFunctionE.set:
                skill.Value = change.Value;
                break;
            case BonusSkillChangeFunctionE.min:
                skill.Value = Math.Min(skill.Value, change.Value);
                break;
            case BonusSkillChangeFunctionE.max:
                skill.Value = Math.Max(skill.Value, change.Value);
                break;
            default:
                Log.Error($"Unknown func {change.Func}");
                break;
        }
    }
}
