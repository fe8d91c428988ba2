/*
 * Checks which sounds the battle's sound controller starts for units, for things that cards show
 * and for talents. The class is itself the asset source, so a loaded sound is only a config that
 * carries its path. A subscription to the shared stream writes each started path into a list. The
 * tests act on a view or raise an event and then compare that list.
 */
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Sounds;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Battle;

public sealed class BattleSoundTests : IDisposable, IAssetSource
{
    private readonly BattleFixture _battle = new();
    private readonly List<string> _played = [];
    private readonly BattleSoundController _controller = new(new SoundSettings
    {
        BattleHitSound = new("common hit"),
        BattlePingEffectSound = new("ping"),
        Units = { ["units/pan"] = new UnitSounds { Death = new("clang") } },
        BattleSounds = [new BattleSoundItem("by key", new("found"))],
    });

    private readonly IDisposable _heard;
    private object? _scope;

    public BattleSoundTests()
    {
        ResourceManagerExt.Source = this;
        _controller.Initialize();
        _heard = Streams.Subscribe<SoundActionChainConfig?, object?>(
            SoundEvent.ExecuteChain, (chain, scope) =>
            {
                _played.Add(chain!.ConfigPath);
                _scope = scope;
            });
    }

    /// <summary>
    /// Loading "by key" gives null, so the controller has to look for the name in BattleSounds,
    /// where it leads to "found". Other paths come back inside the config.
    /// </summary>
    public T? Load<T>(string path)
        where T : class => path == "by key" ? null : (T)(object)new SoundActionChainConfig { ConfigPath = path };

    public void Dispose()
    {
        _heard.Dispose();
        _controller.Dispose();
        _battle.Dispose();
    }

    [Fact]
    public void A_unit_plays_its_own_sounds_or_the_common_ones()
    {
        var view = _battle.CreateUnit("units/pan");
        view.PlayDamageEffect();
        // The settings name no sound for this, so four calls leave three entries. The pan has only
        // a sound for its death, so the blow uses the common one.
        view.PlayLevelUp();
        view.PlayDeath();
        _battle.Ground.ShowPingEffect(new(0, 0));

        Assert.Equal(["common hit", "clang", "ping"], _played);
    }

    [Fact]
    public void The_sound_of_something_that_cards_show_comes_from_its_place()
    {
        var place = new Node("Ice", _battle.Stage.Root);
        Streams.Raise(BattleSoundEvent.Moment, new MomentSoundData("some/chain", place));

        Assert.Equal(["some/chain"], _played);
        Assert.Same(place, _scope);
    }

    [Theory]
    [InlineData("some/chain", "some/chain")]
    [InlineData("by key", "found")]
    [InlineData("", null)]
    public void A_talent_plays_a_sound_that_it_names_directly_or_by_key(string useSound, string? played)
    {
        var view = _battle.CreateUnit("units/pan");
        var talent = _battle.Card("units/pan").Talents[0]!;
        talent.UseSound = useSound;
        Streams.Raise(BattleSoundEvent.Talent, new TalentSoundData(view, talent));

        Assert.Equal(played == null ? [] : [played], _played);
    }
}
