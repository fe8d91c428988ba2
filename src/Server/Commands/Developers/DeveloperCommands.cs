/*
 * Developer commands that write into the sender's `call.State`, directly or through `Player`,
 * `StorePayments` and `Career` objects built on it. `Register` binds each name either to its
 * handler or to a refusal. `SetUserData` works through the optional parts of one request, checking
 * each entry against `storage` just before applying it, not all of them up front. Bad input ends a
 * command through `Require` or `Id.Number`, which both throw the same `WRONG_DATA` refusal.
 */
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Developers;

/// <summary>
/// Developers' commands, which change the data of the player who sends them. Only servers for developers carry them
/// out. Other servers refuse them and send the game its true state.
/// </summary>
internal sealed class DeveloperCommands(Storage storage, bool isDev)
{
    public void Register(CommandTable table)
    {
        Add("setUserData", SetUserData);
        Add("debugOfferAdd", AddOffer);

        // The game sends the number of a bank item or of an offer as "rateId".
        Add("debugMakePayment", call => new StorePayments(call, storage).HandOut(call.Request.GetInt("rateId"), ""));
        Add("completeCareerQuest", call => new Career(call.State, storage).CompleteTask());
        Add("completeCareerStage", call => new Career(call.State, storage).CompleteStage());
        Add("skipCareerTo", call => new Career(call.State, storage).SkipTo(call.Request.GetInt("stage")));

        // The choice is made once, at registration. The names exist on all servers, so a refused
        // command gets `NO_DEVELOPER` as its answer.
        void Add(string name, Action<Call> handler) =>
            table.Add(name, isDev ? handler : static _ => throw new Refusal("NO_DEVELOPER"));
    }

    private void SetUserData(Call call)
    {
        var player = new Player(call.State, storage);
        ForEach("money", (code, amount) =>
        {
            Require(storage.GetMoneyType(code.Number) != null);
            player.SetMoney(code.Number, amount);
        });
        ForEach("items", (id, count) =>
        {
            Require(storage.Items.ContainsKey(id.Number));
            player.Map("items")[id.Text] = count;
        });
        ForEach("skills", (code, value) =>
        {
            // Skills are matched by their `Code`, not by the dictionary's key, so the values have
            // to be searched. `Number` isn't read here, so a code needn't be numeric.
            Require(storage.Skills.Values.Any(skill => skill.Code == code.Text));
            player.SetSkill(code.Text, value);
        });
        foreach (var (key, card) in PartOf("cards"))
        {
            SetCard(player, new Id(key).Number, card.GetInt("count"));
        }

        SetWhole("castleExp", 0, int.MaxValue);
        // Values out of range are moved to the nearest limit, not refused: a level of 0 becomes 1.
        SetWhole("castleLevel", 1, storage.CastleSettings.Levels.Max(static level => level.Level));
        if (call.Request.ContainsKey("bankChests"))
        {
            // Only the key's presence matters; the value sent with it is ignored.
            call.State["bankChests"] = Amf.NewArray();
        }

        // A missing part yields no entries, so a request can change just one part.
        IEnumerable<KeyValuePair<string, Amf>> PartOf(string part) =>
            call.Request.ContainsKey(part) ? call.Request[part].Content : [];

        void ForEach(string part, Action<Id, int> set)
        {
            foreach (var (key, value) in PartOf(part))
            {
                Require(value.IntValue() >= 0);
                set(new Id(key), value.IntValue());
            }
        }

        void SetWhole(string part, int least, int most)
        {
            if (call.Request.ContainsKey(part))
            {
                call.State[part] = Math.Clamp(call.Request.GetInt(part), least, most);
            }
        }
    }

    private void SetCard(Player player, int cardId, int count)
    {
        Require(storage.Cards.ContainsKey(cardId) && count >= 0);
        if (player.HasCard(cardId))
        {
            // For an owned card, the count is replaced and the level is passed back unchanged.
            player.SetCard(cardId, count, player.GetCardLevel(cardId));
        }
        else
        {
            player.AddCards(cardId, count);
        }
    }

    private void AddOffer(Call call)
    {
        var id = call.Request.GetInt("offerId");
        Require(storage.Offers.TryGetValue(id, out var offer));
        // `Require` has thrown if the offer is unknown, so `offer` isn't null here. A duration of
        // 0 or less becomes one day, 86400 seconds.
        var duration = offer!.Duration > 0 ? offer.Duration : (int)TimeSpan.FromDays(1).TotalSeconds;
        // The stored "duration" is the end as a Unix time, not a length: at 1000000, a one-day
        // offer gets 1086400. Adding the offer again overwrites its entry.
        new Player(call.State, storage).Map("offers")[$"{id}"] = new Amf
        {
            ["cooldown"] = 0.0, ["duration"] = (double)(call.Now.ToUnixTimeSeconds() + duration),
        };
    }

    private static void Require(bool isRight)
    {
        if (!isRight)
        {
            throw new Refusal("WRONG_DATA");
        }
    }

    private readonly record struct Id(string Text)
    {
        /// <summary>
        /// Parsed on each access, so text that isn't a number is refused only where a number is
        /// needed.
        /// </summary>
        public int Number => int.TryParse(Text, out var number) ? number : throw new Refusal("WRONG_DATA");
    }
}
