/*
 * Shows a CardView tile and checks that its counter, slider, state and icon follow both the card
 * given to SetData and the player's gold. Bind puts _user into the container, so the tile works
 * with the same player whose gold the test changes. MakeCard builds the card from two small
 * templates, for which Record, List and Object put the Amf values together.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Ui;

public class CardViewTests : ScreenFixture, IAssetSource
{
    private readonly UserInfo _user = new(new ServerTime(TimeProvider.System), new PersistentSettings())
    {
        Money = { [(int)MoneyId.Gold] = new(0) },
    };

    public CardViewTests() => ResourceManagerExt.Source = this;

    /// <summary>
    /// Gives a sprite named after whatever path is asked for, so the avatar "a" needs no real
    /// picture. Other types of asset give null.
    /// </summary>
    public T? Load<T>(string path)
        where T : class => new Sprite { Name = path, Size = default } as T;

    protected override void Bind(Bindings bindings) => bindings.Instance(_user);

    [Fact]
    public void A_cards_tile_shows_whether_the_player_has_enough_gold_for_the_next_level()
    {
        var view = ShowView("""
            <item>
              <component type="CardView"/>
              <image role="Avatar"/> <image role="Icon"/> <text role="Counter"/> <text role="Level"/> <slider role="Progress"/>
              <state role="Active"/> <state role="ShowLevel"/> <state role="Common"/> <state role="ProgressMax"/> <state role="ProgressBlue"/>
              <state role="ProgressGreen"/>
            </item>
            """);
        var tile = view.Node.Get<CardView>()!;
        var card = MakeCard();
        tile.SetData(new CardInfo(card, 1, 0) { Count = 7 });
        // The next level costs 10 copies and 50 gold, so 7 copies fill 0.7 of the slider. The icon
        // stays off, and the 100 gold set below doesn't bring it on, because copies are still
        // missing.
        Assert.Equal(("7/10", 0.7f, StateRole.ProgressBlue, false), Shown());
        _user.Gold.Value = 100;
        Assert.Equal(("7/10", 0.7f, StateRole.ProgressBlue, false), Shown());
        tile.SetData(new CardInfo(card, 1, 0) { Count = 12 });
        Assert.Equal(("12/10", 1f, StateRole.ProgressGreen, true), Shown());
        // No card is set here: the tile has to notice the change of gold by itself. With 49 of 50
        // gold the icon goes off, while the state stays green because the 12 copies are still
        // enough.
        _user.Gold.Value = 49;
        Assert.Equal(("12/10", 1f, StateRole.ProgressGreen, false), Shown());
        // The rarity has a single upgrade, so level index 1 is the highest. The tile changes its
        // state and level text but leaves the counter and slider as the card before had them,
        // which is why 12/10 and 1 are expected again and not 3.
        tile.SetData(new CardInfo(card, 1, 1) { Count = 3 });
        Assert.Equal(("12/10", 1f, StateRole.ProgressMax, false), Shown());
        Assert.Equal("2", view.GetText(TextRole.Level)!.Value);
        // A tile without a card must take a change of gold without an error and keep its last
        // state, even though 1000 would pay for the upgrade.
        tile.SetData(null);
        _user.Gold.Value = 1000;
        Assert.Equal(StateRole.ProgressMax, view.LastState);
        Assert.Empty(Problems);

        (string, float, StateRole, bool) Shown() => (
            view.GetText(TextRole.Counter)!.Value, view.GetSlider(SliderRole.Progress)!.Value, view.LastState,
            view.GetImage(ImageRole.Icon)!.Enabled);
    }

    /// <summary>
    /// The card finds its rarity by the name Common, so both records must spell it the same way.
    /// Cards[1] relies on the id that Record adds.
    /// </summary>
    private static Cards MakeCard()
    {
        var storage = new Storage();
        storage.AddFileBinary("cardRarity", Record(("rarity", "Common"), ("upgrades", List(Object(("cardCost", 10), ("money", 50))))));
        storage.AddFileBinary("cards", Record(("rarity", "Common"), ("avatar", "a")));
        return storage.Cards[1];
    }

    /// <summary>
    /// Makes a template with one record and puts id 1 in front of the given fields. They are
    /// assigned in order, so a field named id would replace it.
    /// </summary>
    private static Amf Record(params (string, Amf)[] fields)
    {
        var records = Amf.NewArray();
        records["a"] = Object([("id", 1), .. fields]);
        return records;
    }

    private static Amf List(Amf item)
    {
        var list = Amf.NewArray();
        list.Add(item);
        return list;
    }

    private static Amf Object(params (string, Amf)[] fields)
    {
        var value = Amf.NewArray();
        foreach (var (name, field) in fields)
        {
            value[name] = field;
        }

        return value;
    }
}
