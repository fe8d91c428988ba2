/*
 * Compares the sounds that exist with the names found in settings, templates, card shows and
 * screens. NamesIn and Texts collect the names from the authored files, and SoundAssets turns them
 * into chains, containers and clips. One direction finds names without a complete sound, the other
 * finds sounds that nothing names. Further tests check inherited settings, the sounds of units and
 * bullets, and the events by which animations play sounds.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Sounds;
using Kesh.Core.Events;
using Kesh.Engine.Audio;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Platform;

public sealed partial class SoundAssetsTests : SceneTest
{
    /// <summary>
    /// The authored JSON contains comments and trailing commas, which the parser rejects by
    /// default.
    /// </summary>
    private static readonly JsonDocumentOptions Authored = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    private readonly SoundAssets _sounds;

    public SoundAssetsTests()
    {
        _sounds = new SoundAssets(Stage.Audio);
        var assets = new GameAssets(Stage, "");
        _sounds.AddTo(assets);
        // This source is static, so each test's constructor sets it again for its own stage.
        ResourceManagerExt.Source = assets;
    }

    [Fact]
    public void Every_sound_that_is_named_anywhere_exists()
    {
        var settings = JsonNode.Parse(File.ReadAllText(AssetFolder.Path("facts", "SoundSettings.json")), documentOptions: Authored)!;
        var facts = JsonNode.Parse(File.ReadAllText(AssetFolder.Path("facts", "Sounds.json")), documentOptions: Authored)!;
        // In the settings a text counts as a sound name if it contains a slash. Keys with an
        // asterisk are left out because they don't name a single sound.
        var named = Texts(settings).Where(text => text.Contains('/'))
            .Concat(facts["containers"]!.AsObject().Concat(facts["chains"]!.AsObject()).Select(entry => entry.Key).Where(name => !name.Contains('*')))
            .Concat(NamesIn("templates", "*.jsonc", UseSound()))
            .Concat(NamesIn("screens", "*.xml", Chain()))
            .Distinct().ToList();

        // If the searches found nothing, for example after a folder was renamed, the next check
        // would pass on an empty list.
        Assert.True(named.Count > 80);
        Assert.DoesNotContain(named, name => !IsWhole(_sounds.GetChain(name)));
    }

    [Fact]
    public void Every_sound_is_used_by_code_or_by_a_card_or_by_a_window()
    {
        var settings = JsonNode.Parse(File.ReadAllText(AssetFolder.Path("facts", "SoundSettings.json")), documentOptions: Authored)!;
        // Names are followed through chain, actions and container down to the clip paths, because
        // the recipes are compared by clip. An attribute of a screen can hold several names
        // separated by spaces. Names without a chain drop out here, as the test above reports
        // missing sounds.
        var asked = Texts(settings).Where(text => text.Contains('/'))
            .Concat(NamesIn("templates", "*.jsonc", UseSound()))
            .Concat(NamesIn("facts", "CardShows.json", ShownSound()))
            .Concat(NamesIn("screens", "*.xml", Asked()).SelectMany(names => names.Split(' ')))
            .Append("ui/land-1")
            .Select(_sounds.GetChain).OfType<SoundActionChainConfig>()
            .SelectMany(chain => chain.Actions).SelectMany(action => action.Container.Asset!.Clips).Select(item => item.Clip!.Path).ToHashSet();

        var unused = SoundRecipe.NamesOfAll().Where(name => !asked.Contains(name)).ToList();
        Assert.True(unused.Count == 0, $"Nothing plays these sounds, so delete them: {string.Join(", ", unused)}");
    }

    [Fact]
    public void Every_unit_and_every_bullet_has_its_own_sounds()
    {
        var settings = SoundAssets.ReadSettings(Stage.Audio.Mixer);
        // Each folder of art/units counts as a unit, except those whose name begins with an
        // underscore.
        var fighters = Directory.GetDirectories(AssetFolder.Path("art", "units")).Select(folder => "units/" + Path.GetFileName(folder))
            .Where(name => !Path.GetFileName(name).StartsWith('_'));
        // An unknown unit yields UnitSounds.None instead of null, so a missing entry shows only by
        // its missing death sound.
        var mute = fighters.Where(name => settings.GetUnitSounds(name).Death == null);
        Assert.True(!mute.Any(), $"Among the units of SoundSettings.json is no {string.Join(", ", mute)}");
        Assert.DoesNotContain(NamesIn("templates", "cardBullets.jsonc", Prefab()), name => settings.GetBulletSound(name) == null);
        Assert.Same(UnitSounds.None, settings.GetUnitSounds("units/nobody"));
        Assert.Equal("battle/castle-hit", settings.GetBattleSound("castle-hit")?.Path);
        Assert.Null(settings.GetBattleSound("nothing"));
    }

    [Fact]
    public void The_settings_of_a_sound_come_from_its_folder_and_from_the_sound_itself()
    {
        // The request names only the sound, yet the limit, priority and group must be filled in,
        // whether they are written at the sound or at its folder.
        var steps = _sounds.GetContainer("battle/castle-fall")!;
        Assert.Equal((1, 10, "effects"), (steps.InstanceLimit, steps.Priority, steps.Group!.Path));
        Assert.Same(Stage.Audio.Mixer.Effects, steps.Group.Asset!.Group);
        Assert.True(_sounds.GetContainer("music/base") is { Loop: true, SingleInstance: true, IsMusic: true });
        Assert.Null(_sounds.GetChain("battle/nothing"));
    }

    [Fact]
    public void Sounds_that_windows_play_are_equally_loud_everywhere()
    {
        // A sound with 3D settings becomes quieter with distance. Positions in windows are in pixels, so it could be
        // too far away to be heard.
        var settings = SoundAssets.ReadSettings(Stage.Audio.Mixer);
        // The sounds for a won and a lost round are named in the settings and not in a screen
        // file, so they are added by hand.
        var played = NamesIn("screens", "*.xml", Asked()).SelectMany(names => names.Split(' ')).Select(_sounds.GetChain)
            .Append(settings.BattleRoundWinSound?.Asset).Append(settings.BattleRoundDefeatSound?.Asset)
            .OfType<SoundActionChainConfig>().SelectMany(chain => chain.Actions).Select(action => action.Container.Asset!).ToHashSet();

        Assert.Empty(played.Where(sound => sound.Settings3D != null).Select(sound => sound.ConfigPath));
    }

    [Fact]
    public void Animations_play_the_sounds_of_their_object()
    {
        // The subscription only records what is requested, together with the object that the sound
        // belongs to.
        var heard = new List<(string?, object?)>();
        using var playing = Streams.Subscribe<SoundActionChainConfig?, object?>(
            SoundEvent.ExecuteChain, (chain, scope) => heard.Add((chain?.ConfigPath, scope)));
        var duck = new Node("Duck", Stage.Root);
        duck.Add(new SoundPlayer { Actions = [new("ui/click"), new("ui/toggle")] });
        // The number is an index from zero into the player's actions, so "1" means "ui/toggle".
        // The "Finish" event below must request nothing.
        new ClipEvent(0, "PlayEvent", "1").Tell(duck);
        new ClipEvent(0, "Finish").Tell(duck);
        new ClipEvent(0, "PlayCustomEventByPath", "ui/coins").Tell(duck);
        // An unstoppable sound is requested without an owner, so stopping the sounds of the duck
        // can't reach it.
        new ClipEvent(0, "PlayUnstoppableCustomEventByPath", "ui/gems").Tell(duck);
        Assert.Equal([("ui/toggle", duck), ("ui/coins", duck), ("ui/gems", null)], heard);
    }

    /// <summary>
    /// A chain is whole if each action leads to a container with clips and a mixer group, and the
    /// engine has each clip. The length checks are needed because All is true for an empty array.
    /// </summary>
    private static bool IsWhole(SoundActionChainConfig? chain) => chain is { Actions.Length: > 0 }
        && chain.Actions.All(action => action.Container.Asset is { Clips.Length: > 0 } container
            && container.Group?.Asset != null && container.Clips.All(item => Kesh.Engine.Audio.AudioEngine.HasClip(item.Clip!.Path)));

    /// <summary>
    /// Walks the tree and returns the string values at any depth. Property names, numbers, booleans
    /// and nulls yield nothing.
    /// </summary>
    private static IEnumerable<string> Texts(JsonNode? node) => node switch
    {
        JsonObject json => json.SelectMany(entry => Texts(entry.Value)),
        JsonArray json => json.SelectMany(Texts),
        JsonValue value when value.TryGetValue<string>(out var text) => [text],
        _ => [],
    };

    /// <summary>
    /// Each pattern must have the name as its first group. The files are searched as plain text, so
    /// a name inside a comment is found as well.
    /// </summary>
    private static IEnumerable<string> NamesIn(string folder, string files, Regex pattern) =>
        Directory.EnumerateFiles(AssetFolder.Path(folder), files, SearchOption.AllDirectories)
            .SelectMany(file => pattern.Matches(File.ReadAllText(file)).Select(match => match.Groups[1].Value));

    /// <summary>
    /// The patterns for JSON expect exactly one space after the colon, so a file formatted
    /// differently would yield no names.
    /// </summary>
    [GeneratedRegex("\"useSound\": \"([^\"]+)\"")]
    private static partial Regex UseSound();

    [GeneratedRegex("\"(?:sound|aloneSound)\": \"([^\"]+)\"")]
    private static partial Regex ShownSound();

    [GeneratedRegex("\"prefab\": \"([^\"]+)\"")]
    private static partial Regex Prefab();

    /// <summary>
    /// Covers the attributes through which windows name sounds. The word boundary keeps out longer
    /// attribute names that merely end in one of these words.
    /// </summary>
    [GeneratedRegex("\\b(?:[cC]hain|sound|Actions|Music|TakeSound|TickSound|LastTickSound)=\"([^\"]+)\"")]
    private static partial Regex Asked();

    /// <summary>
    /// Narrower than Asked: only the lowercase attribute, whose value is taken as one name and
    /// isn't split.
    /// </summary>
    [GeneratedRegex("\\bchain=\"([^\"]+)\"")]
    private static partial Regex Chain();
}
