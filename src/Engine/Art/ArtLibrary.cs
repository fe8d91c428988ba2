using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Every picture by its name: "folder/name" for a drawing, "folder/name#part" for one of its top-level groups. Sizes,
/// pivots and borders are known at once, so that layouts work without a window; an <see cref="ArtLoader"/> brings the
/// pixels when there is one.
/// </summary>
public sealed class ArtLibrary(string folder)
{
    private readonly Dictionary<string, Sprite?> _sprites = [];

    /// <summary>By path: all parts of a figure share that of their drawing.</summary>
    private readonly Dictionary<string, ArtHeader> _headers = [];
    private readonly Dictionary<string, ArtPlace> _places = [];
    private readonly HashSet<string> _wanted = [];
    private readonly HashSet<string> _finished = [];

    /// <summary>Raised once for a group of pictures, when the first of them is asked for.</summary>
    internal event Action<string>? GroupWanted;

    /// <summary>The wait for a group that was asked for; none without a window.</summary>
    internal Func<string, Task>? Loading { get; set; }

    /// <summary>Draws what nobody asked for yet; none without a window.</summary>
    internal Action? Preparing { get; set; }

    public string Folder { get; } = Path.GetFullPath(folder);

    internal IReadOnlyCollection<string> WantedGroups => _wanted;

    /// <summary>The picture; for a missing one a stand-in, and one line in the log.</summary>
    /// <param name="name">Its path below the folder, without an ending.</param>
    /// <param name="at">Where it is asked for, if the log is to tell.</param>
    public Sprite Find(string name, string at = "")
    {
        if (TryFind(name) is { } sprite)
        {
            return sprite;
        }

        Log.Error($"#art# There is no picture {Path.Combine(Folder, name.Split('#')[0])}.svg{at}");
        return _sprites[name] = StandIn.Create(name);
    }

    /// <summary>The picture, or none if there is no such drawing.</summary>
    public Sprite? TryFind(string name)
    {
        if (!_sprites.TryGetValue(name, out var sprite))
        {
            _sprites[name] = sprite = Open(name);
        }

        return sprite;
    }

    /// <summary>
    /// Ends when the pictures of one folder below <see cref="Folder"/> can be seen; at once where there is no window.
    /// Pictures come by themselves too, as soon as one is found, but a little later than their scene.
    /// </summary>
    public Task Load(string group)
    {
        Want(group);
        return Loading?.Invoke(group) ?? Task.CompletedTask;
    }

    /// <summary>
    /// Draws all other pictures too, onto the disk: whoever wants them later has them at once. For a moment when the player
    /// has something to look at.
    /// </summary>
    public void PrepareRest() => Preparing?.Invoke();

    /// <summary>The first folder of a name: pictures that are made and loaded together.</summary>
    internal static string GroupOf(string name) => name.IndexOf('/') is > 0 and var end ? name[..end] : "";

    private void Want(string group)
    {
        if (_wanted.Add(group))
        {
            GroupWanted?.Invoke(group);
        }
    }

    internal void Place(string name, in ArtPlace place) => _places[name] = place;

    /// <summary>All pictures of the group that could be made are placed: the others get a stand-in.</summary>
    internal void Finish(string group)
    {
        _finished.Add(group);
        foreach (var (name, sprite) in _sprites)
        {
            if (sprite != null && GroupOf(name) == group)
            {
                GivePlace(sprite, group);
            }
        }
    }

    private void GivePlace(Sprite sprite, string group)
    {
        if (_places.TryGetValue(sprite.Name, out var place))
        {
            place.Give(sprite);
            if (sprite.Large is { } large && _places.TryGetValue(large.Name, out place))
            {
                place.Give(large);
            }
        }
        else if (_finished.Contains(group))
        {
            // What couldn't be drawn at all was logged by whoever tried.
            if (sprite.Name.IndexOf('#') is >= 0 and var at && _places.ContainsKey(sprite.Name[..at]))
            {
                Log.Error($"#art# {Path.Combine(Folder, sprite.Name[..at])}.svg has no part \"{sprite.Name[(at + 1)..]}\"");
            }

            StandIn.PlaceFor(sprite.Size).Give(sprite);
        }
    }

    private Sprite? Open(string name)
    {
        var drawing = name.IndexOf('#') is >= 0 and var part ? name[..part] : name;
        if (FolderPath.Find(Folder, drawing + ".svg") is not { } path || !File.Exists(path))
        {
            return null;
        }

        try
        {
            if (!_headers.TryGetValue(path, out var header))
            {
                _headers.Add(path, header = ArtHeader.Read(path));
            }

            var sprite = new Sprite
            {
                Name = name, Size = header.Size, Pivot = header.Pivot, Border = header.Border, IsSoft = header.IsSoft,
                Large = header.SmallWidth > 0f && name == drawing ? new Sprite { Name = LargeCopy.Of(name), Size = header.Size } : null,
            };
            GivePlace(sprite, GroupOf(name));
            Want(GroupOf(name));
            return sprite;
        }
        catch (Exception error) when (error is FormatException or IOException)
        {
            Log.Error($"#art# {path} {error.Message}");
            return StandIn.Create(name);
        }
    }
}
