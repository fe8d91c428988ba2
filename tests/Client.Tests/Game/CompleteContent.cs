/*
 * Supplies the content folder for tests, filling gaps in the packed content with records made from
 * existing ones. The first use of Folder runs Make, which reads the bank and the offers, asks the
 * two Find methods what is missing and returns the packed folder itself if nothing is. Otherwise,
 * it copies the content to a temporary folder and adds the records there, so the packed files stay
 * unchanged. Later uses share the same result.
 */
using Kesh.Client.Tests.Game.Online;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// The game's content, with at least one record of each kind that tests buy or open. If the authors have removed the
/// last one, the tests have one of their own.
/// </summary>
internal static class CompleteContent
{
    private const string Bank = "mobileBankItems.amf";
    private const string Offers = "offers.amf";

    private static readonly string Packed = Path.Combine(System.AppContext.BaseDirectory, "content");
    /// <summary>
    /// Lazy runs Make once, even if several tests ask for the folder at the same time.
    /// </summary>
    private static readonly Lazy<string> Made = new(Make);

    /// <summary>The folder with the content. It is a copy only if something was missing.</summary>
    public static string Folder => Made.Value;

    private static string Make()
    {
        var (bank, offers) = (Read(Bank), Read(Offers));
        // Each record is paired with its file, so the loop below can write chests and offers
        // alike.
        var added = FindMissingChests(bank).Select(static record => (File: Bank, Record: record))
            .Concat(FindMissingOffers(bank, offers).Select(static record => (File: Offers, Record: record))).ToList();
        if (added.Count == 0)
        {
            return Packed;
        }

        var folder = Directory.CreateTempSubdirectory("kesh-content").FullName;
        // The folder is shared by all tests of the process, so it can't be deleted before the
        // process ends.
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        ChangedContent.Copy(Packed, folder);
        foreach (var (file, record) in added)
        {
            // The key is built from the id, for example "test_9011", so the added records need
            // different ids to not replace each other.
            ChangedContent.Change(folder, $"en/{file}", records => records[$"test_{record.GetInt("id")}"] = record);
        }

        return folder;
    }

    /// <summary>Returns a chest for each behaviour that no chest of the bank has.</summary>
    private static IEnumerable<Amf> FindMissingChests(List<Amf> bank)
    {
        foreach (var behaviour in Enum.GetValues<MobileBankItems.BehaviourE>().Where(static behaviour => behaviour != MobileBankItems.BehaviourE.None))
        {
            if (!bank.Exists(item => item.GetString("behaviour") == $"{behaviour}"))
            {
                // Any chest with a behaviour serves as the template, and First throws if the bank
                // has none. The id adds the enum's value to 9000: a value of 2 gives 9002.
                var chest = Copy(bank.First(static item => item.ContainsKey("behaviour")), 9000 + (int)behaviour);
                chest["behaviour"] = $"{behaviour}";
                var isForKeys = behaviour == MobileBankItems.BehaviourE.keys;
                chest["price"] = Price(10, isForKeys ? MoneyId.Keys : MoneyId.Gems);
                chest["conditions"] = ChangedContent.IsFromLeague(isForKeys ? 1 : 2);
                yield return chest;
            }
        }
    }

    /// <summary>Returns a gift of the day, offers for pocket money and an offer for videos if there are none.</summary>
    private static IEnumerable<Amf> FindMissingOffers(List<Amf> bank, List<Amf> offers)
    {
        // A daily offer counts as a gift only if its price is 0. If there is none, a paid daily
        // offer is copied and made free, so at least one daily offer must exist.
        if (!offers.Exists(static offer => IsDaily(offer) && offer["price"].GetInt("money") == 0))
        {
            var gift = Copy(offers.First(IsDaily), 9010);
            (gift["price"], gift["groupId"], gift["conditions"]) = (Price(0, MoneyId.Gold), 9010, Amf.NewArray());
            yield return gift;
        }

        // The template for the offers below. It must not have noGive set, as the copy for videos
        // keeps that field as it is.
        var ordinary = offers.First(static offer => offer["type"].GetString("choice") is "limited" or "cooldown" && !offer.GetBool("noGive"));
        // Offers for real prices are needed both without and with noGive; they get the ids 9011
        // and 9012. The price is taken from a bank item, so it is one that the content already
        // uses.
        foreach (var isStep in (bool[])[false, true])
        {
            if (!offers.Exists(offer => IsFor("external", offer) && offer.GetBool("noGive") == isStep))
            {
                var offer = Copy(ordinary, isStep ? 9012 : 9011);
                (offer["price"], offer["noGive"], offer["priority"]) = (bank.First(static item => IsFor("external", item))["price"], Amf.Parse(isStep), 100);
                yield return offer;
            }
        }

        if (!offers.Exists(static offer => IsFor("ad", offer)))
        {
            var videos = Copy(ordinary, 9013);
            videos["price"] = new Amf { ["choice"] = "ad", ["value"] = 2 };
            // The reward is borrowed from a bank item that has an in-game price and no behaviour,
            // so that it refers to an existing bonus.
            var gold = bank.First(static item => IsFor("inGame", item) && !item.ContainsKey("behaviour"))["bonusBuy"];
            videos["type"] = new Amf { ["choice"] = "ad", ["bonusId"] = gold, ["adCooldown"] = 600 };
            (videos["visualType"], videos["priority"]) = (new Amf { ["choice"] = "video" }, 100);
            yield return videos;
        }
    }

    private static bool IsDaily(Amf offer) => offer["type"].GetString("choice") == "bankDaily";

    private static bool IsFor(string kind, Amf item) => item["price"].GetString("choice") == kind;

    private static Amf Price(int money, MoneyId currency) => new() { ["choice"] = "inGame", ["money"] = money, ["moneyType"] = (int)currency };

    private static Amf Copy(Amf record, int id)
    {
        // Encoding and decoding yields a deep copy, so changes to nested values such as the price
        // don't reach the template.
        var copy = Amf.Decode(record.Encode());
        copy["id"] = id;
        return copy;
    }

    /// <summary>
    /// Reads one language's version, the first that GetLanguages lists, to find out which records
    /// exist.
    /// </summary>
    private static List<Amf> Read(string file) =>
        [.. Amf.Decode(File.ReadAllBytes(Path.Combine(Packed, ChangedContent.GetLanguages(Packed)[0], file))).Content.Values];
}
