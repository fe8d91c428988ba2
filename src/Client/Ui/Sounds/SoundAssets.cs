using System.Text.Json.Nodes;
using Kesh.Client.Foundation.Assets;
using Kesh.Content.Facts;
using Kesh.Engine.Audio;
using Kesh.Engine.Clips;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Sounds;

/// <summary>
/// Finds sound chains and containers by name. Unless the settings say otherwise, a name stands for a single clip with
/// the same name.
/// </summary>
/// <remarks>
/// Settings that differ from the defaults are in <c>assets/facts/Sounds.json</c>. An entry applies to one name, or to
/// several if its key contains a star.
/// </remarks>
public sealed class SoundAssets
{
    /// <summary>Reads settings, in which links are written as the paths of their assets.</summary>
    private static readonly FactReader Reader = new(static type =>
        type.IsAssignableTo(typeof(AbstractAssetLink)) ? path => Activator.CreateInstance(type, path)!
        : type == typeof(Curve) ? static text => Curve.Parse(text)
        : null);

    private readonly AudioEngine _audio;
    private readonly JsonObject _containerFacts;
    private readonly JsonObject _chainFacts;
    private readonly Dictionary<string, SoundActionChainConfig?> _chains = [];
    private readonly Dictionary<string, SoundContainerConfig?> _containers = [];

    public SoundAssets(AudioEngine audio)
    {
        _audio = audio;
        var facts = Read<Facts>("Sounds.json");
        _containerFacts = facts.Containers;
        _chainFacts = facts.Chains;
    }

    /// <summary>Makes the game's assets load sounds, so that links to them work.</summary>
    public void AddTo(GameAssets assets)
    {
        assets.Set(GetClip);
        assets.Set(GetGroup);
        assets.Set(GetContainer);
        assets.Set(GetChain);
    }

    /// <summary>
    /// Starts to load or generate the sounds in a folder, so that they aren't late when they are first played.
    /// Recordings (.wav files) are left out.
    /// </summary>
    public void Prepare(string folder)
    {
        foreach (var name in SoundRecipe.NamesOfAll().Where(name => name.StartsWith(folder + "/", StringComparison.Ordinal)))
        {
            _audio.Clips.Get(name);
        }
    }

    /// <summary>Reads <c>assets/facts/SoundSettings.json</c>.</summary>
    public static SoundSettings ReadSettings(AudioMixer? mixer)
    {
        var settings = Read<SoundSettings>("SoundSettings.json");
        settings.Mixer = mixer;
        return settings;
    }

    public AudioClip? GetClip(string path) => AudioEngine.HasClip(path) ? _audio.Clips.Get(path) : null;

    public SoundGroup? GetGroup(string path) => path switch
    {
        "music" => new SoundGroup(_audio.Mixer.Music),
        "effects" => new SoundGroup(_audio.Mixer.Effects),
        _ => null,
    };

    public SoundActionChainConfig? GetChain(string path) =>
        _chains.TryGetValue(path, out var known) ? known : Keep(_chains, path, MakeChain(path));

    public SoundContainerConfig? GetContainer(string path) =>
        _containers.TryGetValue(path, out var known) ? known : Keep(_containers, path, MakeContainer(path));

    private static T? Keep<T>(Dictionary<string, T?> known, string path, T? config)
        where T : ConfigBase
    {
        config?.ConfigPath = path;
        return known[path] = config;
    }

    private SoundActionChainConfig? MakeChain(string path)
    {
        var facts = new JsonObject();
        Take(facts, _chainFacts[path] ?? FindPattern(_chainFacts, path));
        if (facts["actions"] == null)
        {
            if (GetContainer(path) == null)
            {
                return null;
            }

            facts["actions"] = new JsonArray(new JsonObject { ["container"] = path });
        }

        return (SoundActionChainConfig?)Reader.Read(facts.ToJsonString(), typeof(SoundActionChainConfig));
    }

    private SoundContainerConfig? MakeContainer(string path)
    {
        var facts = new JsonObject();
        for (var slash = path.IndexOf('/'); slash >= 0; slash = path.IndexOf('/', slash + 1))
        {
            Take(facts, _containerFacts[path[..(slash + 1)] + "*"]);
        }

        Take(facts, FindPattern(_containerFacts, path));
        Take(facts, _containerFacts[path]);
        if (facts["clips"] == null)
        {
            if (!AudioEngine.HasClip(path))
            {
                return null;
            }

            facts["clips"] = new JsonArray(new JsonObject { ["clip"] = path });
        }

        return (SoundContainerConfig?)Reader.Read(facts.ToJsonString(), typeof(SoundContainerConfig));
    }

    private static T Read<T>(string name) =>
        (T?)Reader.Read(File.ReadAllText(AssetFolder.Path("facts", name)), typeof(T))
        ?? throw new InvalidDataException($"{name} is empty");

    private static void Take(JsonObject facts, JsonNode? more)
    {
        foreach (var (key, value) in more as JsonObject ?? [])
        {
            facts[key] = value?.DeepClone();
        }
    }

    /// <summary>
    /// Finds an entry whose key has a star inside and fits the name. For example, "units/*/death" fits
    /// "units/pan/death". Each star in the entry's settings then becomes "pan".
    /// </summary>
    private static JsonNode? FindPattern(JsonObject entries, string path)
    {
        foreach (var (pattern, entry) in entries)
        {
            if (pattern.Split('*') is [var start, { Length: > 0 } end] && path.Length > start.Length + end.Length &&
                path.StartsWith(start, StringComparison.Ordinal) && path.EndsWith(end, StringComparison.Ordinal))
            {
                return JsonNode.Parse(entry!.ToJsonString().Replace("*", path[start.Length..^end.Length]));
            }
        }

        return null;
    }

    private sealed record Facts(JsonObject Containers, JsonObject Chains);
}
