using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// All pictures by name. "folder/name" is a whole drawing, and "folder/name#part" is a part of a drawing that has a
/// skeleton. Sizes, pivots and borders are known before the pixels are loaded, so that layouts can use them. An
/// <see cref="ArtLoader"/> loads the pixels.
/// </summary>
public sealed class ArtLibrary(string folder)
{
    private readonly Dictionary<string, Sprite?> _sprites = [];

    /// <summary>Headers by the path of their drawing. All parts of a drawing share one header.</summary>
    private readonly Dictionary<string, ArtHeader> _headers = [];
    private readonly Dictionary<string, ArtPlace> _places = [];
    private readonly HashSet<string> _wanted = [];
    private readonly HashSet<string> _finished = [];

    /// <summary>
    /// Raised when a group is requested for the first time. A group is all pictures of one top-level folder.
    /// </summary>
    internal event Action<string>? GroupWanted;

    /// <summary>Returns the task that loads a requested group; null without an <see cref="ArtLoader"/>.</summary>
    internal Func<string, Task>? Loading { get; set; }

    /// <summary>
    /// Draws the groups that haven't been requested yet and saves them on disk; null without an
    /// <see cref="ArtLoader"/>.
    /// </summary>
    internal Func<Task>? Preparing { get; set; }

    /// <summary>
    /// Frees the large textures that a list doesn't show; null without an <see cref="ArtLoader"/>.
    /// </summary>
    internal Action<DrawList>? Releasing { get; set; }

    public string Folder { get; } = Path.GetFullPath(folder);

    internal IReadOnlyCollection<string> WantedGroups => _wanted;

    /// <summary>Returns a picture. If it is missing, logs an error and returns a placeholder.</summary>
    /// <param name="name">Name such as "folder/name" or "folder/name#part".</param>
    /// <param name="at">Text to add to the error, for example to say where the picture is used.</param>
    public Sprite Find(string name, string at = "")
    {
        if (TryFind(name) is { } sprite)
        {
            return sprite;
        }

        Log.Error($"#art# There is no picture {Path.Combine(Folder, name.Split('#')[0])}.svg{at}");
        return _sprites[name] = StandIn.Create(name);
    }

    /// <summary>
    /// Returns a picture, or null if there is no such drawing. If <see cref="Find"/> has already reported it as
    /// missing, returns its placeholder instead.
    /// </summary>
    public Sprite? TryFind(string name)
    {
        if (!_sprites.TryGetValue(name, out var sprite))
        {
            _sprites[name] = sprite = Open(name);
        }

        return sprite;
    }

    /// <summary>
    /// Loads the pictures of one top-level folder, so that they can be shown together with their scene. The task ends
    /// when they are loaded, or at once if there is no <see cref="ArtLoader"/>. Without this call, they are loaded when
    /// the first of them is needed, and appear a little late.
    /// </summary>
    public Task Load(string group)
    {
        Want(group);
        return Loading?.Invoke(group) ?? Task.CompletedTask;
    }

    /// <summary>
    /// Draws the pictures that haven't been requested yet and keeps them on disk, so that they load quickly later. Call
    /// it while the player is busy with something else. The task ends when all of them are on disk.
    /// </summary>
    public Task PrepareRest() => Preparing?.Invoke() ?? Task.CompletedTask;

    /// <summary>
    /// Frees the textures of backgrounds and large copies that aren't shown now. If they are shown again, they are
    /// filled again, which takes a few milliseconds for each, and a few more without a call of <see cref="Load"/>.
    /// </summary>
    public void ReleaseHidden(DrawList shown) => Releasing?.Invoke(shown);

    /// <summary>
    /// Returns the first folder of a picture's name. The pictures of this folder are drawn and loaded together.
    /// </summary>
    internal static string GroupOf(string name) => name.IndexOf('/') is > 0 and var end ? name[..end] : "";

    private void Want(string group)
    {
        if (_wanted.Add(group))
        {
            GroupWanted?.Invoke(group);
        }
    }

    internal void Place(string name, in ArtPlace place) => _places[name] = place;

    /// <summary>
    /// Called when the pictures of a group have their places on texture pages. Pictures that couldn't be drawn get a
    /// placeholder.
    /// </summary>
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
            // Log only a missing part here. If the whole drawing couldn't be drawn, that has already been logged.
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
