using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Brings the library's pictures onto texture pages at the window's scale, on workers, group by group in the order in
/// which they are asked for. Letters share the first page. Belongs to the main thread.
/// </summary>
public sealed class ArtLoader : IDisposable
{
    /// <summary>Room for some thousand letters, outlines counted.</summary>
    private const int LettersWidth = 2040;

    private const int LettersHeight = 1020;

    /// <summary>Pictures are made for steps of the scale, so that a few pixels more don't make all anew.</summary>
    private const float Step = 0.25f;

    /// <summary>Enough for windows 2600 pixels high; beyond, pictures are stretched a little.</summary>
    public const float LargestScale = 2f;

    /// <summary>What goes to the graphics card in one frame: about four milliseconds' work.</summary>
    private const int PixelsPerFrame = 1 << 21;

    private readonly ArtLibrary _library;
    private readonly MainThread _main;
    private readonly ArtWorkshop _workshop;
    private readonly Dictionary<string, TaskCompletionSource> _groups = [];
    private readonly List<PageSpace> _oldPages = [];

    /// <summary>Groups that are drawn for later, at the present scale.</summary>
    private readonly Dictionary<string, Task> _prepared = [];
    private PageSpace _pages;
    private PageSpace _backgrounds = MadeToMeasure();
    private float _scale;
    private int _loading;
    private int _orders;
    private int _left = PixelsPerFrame;
    private Task _showing = Task.CompletedTask;
    private bool _isRestWanted;
    private bool _isDisposed;

    /// <param name="cacheFolder">Where finished pages are kept.</param>
    /// <param name="scale">Window pixels in one drawing unit.</param>
    public ArtLoader(ArtLibrary library, MainThread main, string cacheFolder, float scale)
    {
        _library = library;
        _main = main;
        _workshop = new ArtWorkshop(library.Folder, new ArtCache(cacheFolder));
        _scale = Stepped(scale);
        _pages = NewPages();
        Letters = new GlyphAtlas(_pages.Take(LettersWidth, LettersHeight));
        Letters.Cleared += () => Changed?.Invoke();
        library.GroupWanted += Start;
        library.Loading = group => _groups[group].Task;
        library.Preparing = () => PrepareRest().Forget("#art# Drawing pictures for later");
        foreach (var group in library.WantedGroups)
        {
            Start(group);
        }
    }

    /// <summary>Raised when pictures arrived: what shows them has to be drawn again.</summary>
    public event Action? Changed;

    public GlyphAtlas Letters { get; }

    public bool IsLoading => _loading > 0;

    /// <summary>Makes all anew when the window's scale differs enough. Until then the old pictures are stretched.</summary>
    public void SetScale(float scale)
    {
        // One change after the other: the old pages go when the last group of the new ones is there.
        if (Stepped(scale) == _scale || IsLoading)
        {
            return;
        }

        _scale = Stepped(scale);
        _oldPages.AddRange([_pages, _backgrounds]);
        (_pages, _backgrounds) = (NewPages(), MadeToMeasure());
        Letters.MoveTo(_pages.Take(LettersWidth, LettersHeight));
        foreach (var group in _library.WantedGroups)
        {
            Start(group);
        }

        ReleaseOldPages();
        _prepared.Clear();
        if (_isRestWanted)
        {
            PrepareRest().Forget("#art# Drawing pictures for later");
        }
    }

    public void Dispose()
    {
        _isDisposed = true;
        _library.GroupWanted -= Start;
        _library.Loading = null;
        _library.Preparing = null;
    }

    /// <summary>
    /// With a background beside it, a battle stays within 64 MB up to a scale of 0.75. At 1, a little more than the first page is needed; beyond,
    /// so much that several small pages would share the fighters, and cost draw calls.
    /// </summary>
    private PageSpace NewPages() =>
        new(PageSpace.LargestPage, PageSpace.LargestPage * 7 / 8, _scale > 1f ? PageSpace.LargestPage / 2 : PageSpace.LargestPage / 4);

    private static PageSpace MadeToMeasure() => new(0, 0);

    private static float Stepped(float scale) =>
        Math.Clamp(MathF.Ceiling((scale / Step) - 0.1f) * Step, Step, LargestScale);

    private void Start(string group)
    {
        _loading++;
        _groups.TryAdd(group, new TaskCompletionSource());
        var (scale, order) = (_scale, _orders++);
        var prepared = _prepared.GetValueOrDefault(group, Task.CompletedTask);
        Task.Run(async () =>
        {
            List<ArtSheet> sheets = [];
            try
            {
                await prepared.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                sheets = await _workshop.Make(group, scale, order).ConfigureAwait(false);
            }
            catch (Exception error)
            {
                Log.Error($"#art# The pictures of {group} can't be loaded", error);
            }

            _main.Post(() =>
            {
                _showing = Show(group, sheets, _showing);
                _showing.Forget($"#art# Showing the pictures of {group}");
            });
        });
    }

    /// <summary>One group after the other, so that each is kept as soon as it can be.</summary>
    private async Task PrepareRest()
    {
        _isRestWanted = true;
        _workshop.GiveWay();
        var scale = _scale;
        foreach (var folder in Directory.GetDirectories(_library.Folder).Order(StringComparer.Ordinal))
        {
            var group = Path.GetFileName(folder);
            if (_isDisposed || scale != _scale)
            {
                return;
            }

            if (!_library.WantedGroups.Contains(group) && !_prepared.ContainsKey(group))
            {
                await (_prepared[group] = Task.Run(() => _workshop.Prepare(group, scale)));
            }
        }
    }

    /// <param name="before">The groups share what goes to the graphics card in a frame: one comes after the other.</param>
    private async Task Show(string group, List<ArtSheet> sheets, Task before)
    {
        await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        foreach (var sheet in sheets)
        {
            var block = (sheet.HasPageOfItsOwn ? _backgrounds : _pages).Take(sheet.Width, sheet.Height);
            for (var row = 0; row < sheet.Height;)
            {
                var height = Math.Clamp(_left / sheet.Width, 1, sheet.Height - row);
                block.Page.Write(block.X, block.Y + row, sheet.Width, height, sheet.Pixels, row * sheet.Width * 4);
                row += height;
                _left -= height * sheet.Width;
                if (_left >= sheet.Width)
                {
                    continue;
                }

                // On the main thread this goes on in the next frame.
                await Task.Yield();
                _left = PixelsPerFrame;
                if (_isDisposed)
                {
                    return;
                }
            }

            foreach (var entry in sheet.Entries)
            {
                _library.Place(entry.Name, new ArtPlace(
                    block.Page,
                    block.Uv(entry.X, entry.Y + entry.Height),
                    block.Uv(entry.X + entry.Width, entry.Y),
                    entry.PieceMin,
                    entry.PieceMax));
            }
        }

        _loading--;
        _library.Finish(group);
        ReleaseOldPages();
        Changed?.Invoke();
        _groups[group].TrySetResult();
    }

    private void ReleaseOldPages()
    {
        if (_loading == 0)
        {
            _oldPages.ForEach(static pages => pages.Release());
            _oldPages.Clear();
        }
    }
}
