using Kesh.Content.Economy;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds missing pictures that a window draws for only some of a template's records. If all records need a picture, its
/// field is marked as required instead.
/// </summary>
internal static class PictureRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var offer in storage.Offers.Values.Where(static offer => !offer.NoGive && !offer.TypeIsBankDaily))
        {
            // Instead of this picture, offers of the other kinds show their card or chest.
            var shows = offer.StructVisualTypeChoice;
            report.That(offer.Widget != "" || shows == "cards" || (shows == "lootbox" && Sells<Bonus.BonusLootbox>(offer.BonusId)), offer,
                $"An offer that looks like \"{shows}\" needs a \"widget\", its large picture");
        }

        foreach (var item in storage.MobileBankItems.Values)
        {
            report.That(item.ImageForConfirmPopup != "" || !item.PriceIsInGame || !Sells<Bonus.BonusMoney>(item.BonusBuy), item,
                "Players are asked before they buy this, so it needs \"imageForConfirmPopup\", the picture in that window");
        }

        foreach (var community in storage.Communities.Values)
        {
            report.That(community.IconPath != "" || community.Languages.Count == 0, community,
                "Players see this in a list, so it needs \"iconPath\", its picture");
        }

        foreach (var entry in storage.Bots.Values.SelectMany(static bot => bot.Decks).SelectMany(static deck => deck.Cards))
        {
            report.That(entry.Card is not ({ Avatar: "" } or { AvatarSq: "" }), entry.Card!,
                "Bots have this card in their decks, so it needs its portraits, \"avatar\" and \"avatarSq\"");
        }
    }

    private static bool Sells<T>(Bonuses? bundle) => bundle?.Elements.Exists(static element => element.Data.Data is T) == true;
}
