/*
 * Checks how cards, rewards and emoji fill the views they are given. The tests build a small view
 * with ShowView, hand it to a record made from the templates in _content, and read back the texts,
 * states and pictures. The constructor makes this class the asset source and adds the templates
 * that the rewards refer to by id, code or rarity, so it has to run before a record is used. Add
 * and Reward keep the making of templates and bonuses short.
 */
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Records;

public class RecordViewTests : ScreenFixture, IAssetSource
{
    private readonly Storage _content = new();
    private readonly UserInfo _player = new(new ServerTime(TimeProvider.System), new PersistentSettings());

    public RecordViewTests()
    {
        ResourceManagerExt.Source = this;
        _player.Skills[Skill.LeagueRatingMax] = new(0);
        _content.AddFileBinary("leagues", Amf.NewArray());
        Add("moneyTypes", new Amf { ["id"] = 1, ["code"] = 2 });
        Add("lootboxes", new Amf
        {
            ["id"] = 4, ["iconPathBase"] = "body", ["iconPathShadow"] = "shadow",
            ["iconPathCoverOpened"] = "open", ["iconPathCoverClosed"] = "closed"
        });
        // The position in upgrades is the level index. Index 0 asks for no cards and 5 gold, index
        // 1 for 4 cards and 50 gold, and index 2 has no entry, which makes it the highest level.
        Add("cardRarity", new Amf
        {
            ["id"] = 1, ["rarity"] = "Epic", ["startLevel"] = 1,
            ["upgrades"] = Amf.Parse(new List<object>
            {
                new Dictionary<string, object> { ["cardCost"] = 0, ["money"] = 5 },
                new Dictionary<string, object> { ["cardCost"] = 4, ["money"] = 50 }
            }),
        });
        Add("cards", new Amf { ["id"] = 12, ["rarity"] = "Epic", ["avatar"] = "tall", ["avatarSq"] = "square" });
    }

    /// <summary>
    /// The level text is the index plus one. At index 1 a card costs 4 copies, so 3 copies give
    /// 0.75 and blue, while 6 give green with the slider held at 1. Gold doesn't change the colour,
    /// only the Upgradable tag: 49 is too little and 50 is just enough. A cost of 0 reads 0/0 in
    /// the counter but 0/1 in the progress text, and its slider stays at 0.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 9, "1 0/0 0/1", StateRole.ProgressGreen, 0f, true)]
    [InlineData(1, 3, 99, "2 3/4 3/4", StateRole.ProgressBlue, 0.75f, false)]
    [InlineData(1, 6, 49, "2 6/4 6/4", StateRole.ProgressGreen, 1f, false)]
    [InlineData(1, 6, 50, "2 6/4 6/4", StateRole.ProgressGreen, 1f, true)]
    [InlineData(2, 6, 50, "3  ", StateRole.ProgressMax, 0f, false)]
    public void A_cards_tile_shows_the_progress_to_the_next_level(
        int level, int count, int gold, string texts, StateRole state, float progress, bool isUpgradable)
    {
        var view = ShowView("""
            <item>
              <text role="Level"/><text role="Counter"/><text role="Progress"/><slider role="Progress"/>
              <state role="ProgressBlue"/><state role="ProgressGreen"/><state role="ProgressMax"/>
            </item>
            """);
        var card = _content.Cards[12];
        card.AddLevelInfo(view, new CardInfo(card, 12, level) { Count = count }, gold);

        // The three texts are joined with spaces, so the empty counter and progress of the highest
        // level leave two spaces after the 3. They belong to the expected string.
        Assert.Equal(texts, string.Join(' ', new[] { TextRole.Level, TextRole.Counter, TextRole.Progress }.Select(role => view.GetText(role)!.Value)));
        Assert.Equal((state, progress), (view.LastState, view.GetSlider(SliderRole.Progress)!.Value));
        Assert.Equal(isUpgradable, view.Tags.Contains(CardRecords.Upgradable));
        Assert.Empty(Problems);
    }

    [Fact]
    public void A_reward_has_the_look_of_its_kind()
    {
        var view = ShowView("""
            <item>
              <text role="MoneyCount"/><text role="CardCount"/><text role="Count"/><image role="Avatar"/>
              <view role="ChestItem"><image role="ChestBase"/><image role="ChestShadow"/><image role="ChestCover"/></view>
              <state role="Money"/><state role="Gold"/><state role="Cards"/><state role="Chest"/><state role="Epic"/><state role="RarityEpic"/>
            </item>
            """);
        Reward("money", ("money", 70), ("moneyType", 2)).InitView(view, _player, false);
        Reward("card", ("cardId", 12), ("count", 3)).InitView(view, _player, false);
        Reward("card", ("rarity", "Epic"), ("count", 5)).InitView(view, _player, false);
        Reward("lootbox", ("lootboxId", 4)).InitView(view, _player, true);
        Reward("skill").InitView(view, _player, true);
        Reward("nonsense").InitView(view, _player, true);

        // All the rewards use one view, so its history runs through them in order: Money and Gold
        // for the coins, Cards and Epic for the named card, Cards and RarityEpic for the random
        // ones. Chest closes the list, so the skill and the unknown choice set no state and raise
        // no problem.
        Assert.Equal(
            [StateRole.Money, StateRole.Gold, StateRole.Cards, StateRole.Epic, StateRole.Cards, StateRole.RarityEpic, StateRole.Money, StateRole.Chest],
            view.StateHistory);
        // Each kind of reward writes its amount to a text with a role of its own, so the values
        // survive the rewards that come later: 70 for the money, 3 for the named card, 5 for the
        // random cards.
        Assert.Equal(["70", "3", "5"], new[] { TextRole.MoneyCount, TextRole.Count, TextRole.CardCount }.Select(role => view.GetText(role)!.Value));
        // The picture is the card's avatarSq and not its avatar, which is called tall in the
        // template.
        Assert.Equal("square", view.GetImage(ImageRole.Avatar)!.Sprite!.Name);
        Assert.Equal("open", view.GetInnerRef(InnerRefRole.ChestItem)!.GetImage(ImageRole.ChestCover)!.Sprite!.Name);
        Assert.Empty(Problems);
    }

    [Fact]
    public void Random_cards_look_like_those_that_the_player_would_get()
    {
        _content.AddFileBinary("cardRarity", new Amf
        {
            ["Common"] = new Amf { ["id"] = 1, ["rarity"] = "Common", ["sortOrder"] = 1 },
            ["Epic"] = new Amf { ["id"] = 2, ["rarity"] = "Epic", ["sortOrder"] = 3 },
        });
        _content.AddFileBinary("cards", new Amf
        {
            ["pan"] = new Amf { ["id"] = 12, ["rarity"] = "Common", ["showInDeck"] = Amf.Parse(true) },
            ["oven"] = new Amf { ["id"] = 13, ["rarity"] = "Epic", ["showInDeck"] = Amf.Parse(true) },
        });
        _content.AddFileBinary("leagues", new Amf
        {
            ["first"] = new Amf { ["id"] = 1, ["rating"] = 100, ["cards"] = Amf.Parse(new[] { 12 }) },
            ["second"] = new Amf { ["id"] = 2, ["rating"] = 200, ["cards"] = Amf.Parse(new[] { 13 }) },
        });
        var view = ShowView("""<item><text role="CardCount"/><state role="Cards"/><state role="RarityCommon"/><state role="RarityEpic"/></item>""");
        // The reward asks for Epic both times. With a best rating of 0 the player is below the
        // first league, whose card is Common, so the tile must show RarityCommon instead. At 150
        // the first league's 100 is passed, and the Epic card of the next league counts although
        // its 200 isn't reached yet.
        foreach (var (rating, look) in new[] { (0, StateRole.RarityCommon), (150, StateRole.RarityEpic) })
        {
            _player.RatingMax.Value = rating;
            Reward("card", ("rarity", "Epic"), ("count", 5)).InitView(view, _player, false);
            Assert.Equal(look, view.LastState);
        }
    }

    [Fact]
    public void A_reward_can_open_an_explanation()
    {
        // ShowPopup opens the CardPopup screen, so that screen must exist before it is called.
        // TestWindow keeps the contexts it was opened with, and the test reads the card from
        // there.
        Files["card.xml"] = """<window class="TestWindow"/>""";
        Start("""<screens><screen type="CardPopup" src="card"/></screens>""");
        AbstractInfoBubbleContext? bubble = null;
        // Keeps the last bubble that was asked for. If none is published, the variable stays null
        // and the check of its states fails.
        using var popups = Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.OpenInfoPopup, context => bubble = context);
        var view = ShowView("""<item><panel role="MoneyInfoAnchor" at="center 300 0" size="9 9"/></item>""");

        Reward("money", ("moneyType", 2)).ShowInfoPopup(view, null!);
        Reward("card", ("cardId", 12)).DataAsCard!.ShowPopup();

        Assert.Empty(Problems);
        Assert.Equal([StateRole.ArrowRight, StateRole.ArrowBottom], bubble!.States);
        var window = (TestWindow)UIController.GetScreenInfo(ScreenType.CardPopup)!.Views[0];
        var card = Assert.IsType<CardWindowContext>(Assert.Single(window.Opened)).CardInfo!;
        // The reward gives nothing but the card's id. The window still gets a complete CardInfo,
        // with no copies and with level index 1, which equals the rarity's startLevel in the
        // template.
        Assert.Equal((12, 1, 0), (card.CardId, card.LevelIndex, card.Count));
    }

    [Fact]
    public void An_emoji_is_animated_and_the_opponent_may_see_a_different_one()
    {
        var view = ShowView("""<item><skeleton role="AnimationRoot" size="9 9"/><state role="StaticAnimation"/></item>""");
        var skeleton = view.GetObject(ObjectRole.AnimationRoot)!.Get<Skeleton>()!;
        var laugh = new Emoji(_content, new Amf { ["path"] = "laugh", ["pathForEnemy"] = "jeer" });

        laugh.InitView(view, isAlternative: true);
        Assert.Equal("jeer", skeleton.Data!.Path);
        laugh.InitView(view, isAlternative: false);
        Assert.Equal("laugh", skeleton.Data!.Path);
        // Without a pathForEnemy, the alternative look falls back to the common path, so the
        // opponent sees the same cry.
        new Emoji(_content, new Amf { ["path"] = "cry" }).InitView(view, isAlternative: true);
        Assert.Equal(("cry", StateRole.StaticAnimation), (skeleton.Data!.Path, view.LastState));
        // The view still holds the previous emoji here. A record without a path has to clear the
        // skeleton, or a reused view would go on showing cry.
        new Emoji(_content, new Amf()).InitView(view, isAlternative: false);
        Assert.Null(skeleton.Data);
        Assert.Empty(Problems);
    }

    /// <summary>
    /// Answers each path with a new asset that carries the path: as Path in a skeleton, as Name in
    /// a sprite. That lets the tests tell which field of a record was used. A type that is neither
    /// of the two gives null, because the cast with "as" fails.
    /// </summary>
    T? IAssetSource.Load<T>(string path)
        where T : class => typeof(T) == typeof(SkeletonData)
            ? new SkeletonData(path) as T
            : new Sprite { Name = path, Page = new TexturePage(1, 1), Size = Vector2.One } as T;

    /// <summary>
    /// Stores a template with a single record. The key "a" has no meaning for the tests, which find
    /// records by their id, as in Cards[12].
    /// </summary>
    private void Add(string template, Amf record) => _content.AddFileBinary(template, new Amf { ["a"] = record });

    /// <summary>
    /// Puts the choice and its values side by side in one record, so Reward("money", ("money", 70))
    /// becomes choice = money, money = 70. Values are converted one at a time, which lets a call
    /// mix numbers and strings.
    /// </summary>
    private Bonus Reward(string choice, params (string Key, object Value)[] values)
    {
        var data = new Amf { ["choice"] = choice };
        foreach (var (key, value) in values)
        {
            data[key] = Amf.Parse(value);
        }

        return new Bonus(_content, data);
    }
}
