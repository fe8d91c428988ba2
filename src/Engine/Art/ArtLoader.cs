using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Loads the library's pictures onto texture pages, at the scale of the window. They are drawn in the background, group
/// by group in the order of the requests.
/// </summary>
/// <remarks>The first page also holds the glyphs of texts. Use the loader only on the main thread.</remarks>
public sealed class ArtLoader : IDisposable
{
    /// <summary>Width of the area for glyphs, in pixels. It holds a few thousand of them, including outlines.</summary>
    private const int LettersWidth = 2040;

    private const int LettersHeight = 1020;

    /// <summary>
    /// Pictures are drawn at multiples of this scale, so that small changes of the window's size rarely redraw them.
    /// </summary>
    private const float Step = 0.25f;

    /// <summary>Maximum scale of the pictures. In very large windows, pictures are stretched a little.</summary>
    public const float LargestScale = 2f;

    /// <summary>
    /// Maximum number of pixels that are written onto texture pages in one frame. Sending them to the graphics card
    /// takes about four milliseconds.
    /// </summary>
    private const int PixelsPerFrame = 1 << 21;

    private readonly Func<int>? _findLargestTexture;
    private readonly ArtLibrary _library;
    private readonly MainThread _main;
    private readonly ArtWorkshop _workshop;
    private readonly Dictionary<string, TaskCompletionSource> _groups = [];
    private readonly List<PageSpace> _oldPages = [];

    /// <summary>Finished sheets that have a page of their own, each with its group and its place on the page.</summary>
    private readonly List<(string Group, PageBlock Block, ArtSheet Sheet)> _large = [];

    /// <summary>Groups that were requested with <see cref="Load"/> and may not have been shown since.</summary>
    private readonly HashSet<string> _expected = [];

    /// <summary>
    /// Tasks that draw groups in advance at the current scale, by the group's name. Finished tasks stay here.
    /// </summary>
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

    /// <param name="cacheFolder">Folder that keeps finished pictures on disk.</param>
    /// <param name="scale">Number of window pixels per drawing unit.</param>
    /// <param name="findLargestTexture">
    /// Returns the maximum height of a texture, in pixels. Called only for pages higher than
    /// <see cref="PageSpace.LargestPage"/>. If null, all heights are possible.
    /// </param>
    public ArtLoader(ArtLibrary library, MainThread main, string cacheFolder, float scale, Func<int>? findLargestTexture = null)
    {
        _findLargestTexture = findLargestTexture;
        _library = library;
        _main = main;
        _workshop = new ArtWorkshop(library.Folder, new ArtCache(cacheFolder));
        _scale = Stepped(scale);
        _pages = NewPages();
        Letters = new GlyphAtlas(_pages.Take(LettersWidth, LettersHeight));
        library.GroupWanted += Start;
        library.Loading = Load;
        library.Preparing = PrepareRest;
        library.Releasing = ReleaseHidden;
        foreach (var group in library.WantedGroups)
        {
            Start(group);
        }
    }

    /// <summary>Raised when the stage has to be drawn again, because pictures have arrived.</summary>
    public event Action? Changed;

    public GlyphAtlas Letters { get; }

    public bool IsLoading => _loading > 0;

    /// <summary>
    /// Draws all pictures again if the scale, rounded to <see cref="Step"/>, has changed. Until the new ones are ready,
    /// the old ones are stretched. Does nothing while pictures are being loaded, so call it again later.
    /// </summary>
    public void SetScale(float scale)
    {
        // Don't change the scale while pictures are still being loaded, because the old pages stay in memory until all
        // groups are loaded again.
        if (Stepped(scale) == _scale || IsLoading)
        {
            return;
        }

        _scale = Stepped(scale);
        _oldPages.AddRange([_pages, _backgrounds]);
        (_pages, _backgrounds) = (NewPages(), MadeToMeasure());
        _expected.ExceptWith(_large.Where(static large => large.Block.Page.Device != null).Select(static large => large.Group));
        _large.Clear();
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
        _library.Releasing = null;
    }

    /// <summary>
    /// Creates the texture pages for all pictures except backgrounds and large copies. At scales up to 0.75, a battle
    /// needs only the first of these pages.
    /// </summary>
    /// <remarks>
    /// At scales up to 1, the pages after the first are small, because a battle hardly needs them. At larger scales,
    /// the first page grows with the pictures. Otherwise, a battle's units and letters would be on different pages, and
    /// it would need many draw calls.
    /// </remarks>
    private PageSpace NewPages()
    {
        const int Side = PageSpace.LargestPage;
        if (_scale <= 1f)
        {
            return new PageSpace(Side, Side * 7 / 8, Side / 2, Side / 4);
        }

        // Most graphics cards can draw textures with sides of 8192 pixels, but some only up to 4096.
        var height = (int)Math.Min(Side * 7 / 8 * _scale * _scale, Side * 2);
        if (height > Side && _findLargestTexture != null)
        {
            height = Math.Clamp(_findLargestTexture(), Side, height);
        }

        return new PageSpace(Side, height, Side, Side / 2);
    }

    private static PageSpace MadeToMeasure() => new(0, 0);

    private static float Stepped(float scale) =>
        Math.Clamp(MathF.Ceiling((scale / Step) - 0.1f) * Step, Step, LargestScale);

    /// <summary>
    /// Returns the task that loads a group. If its backgrounds were freed, starts to decompress them, because the
    /// caller is about to show them.
    /// </summary>
    private Task Load(string group)
    {
        _expected.Add(group);
        foreach (var (_, _, sheet) in _large.Where(large => large.Group == group && large.Block.Page.Device == null))
        {
            Task.Run(sheet.UnpackEarly).Forget($"#art# Decompressing the pictures of {group}");
        }

        return _groups[group].Task;
    }

    private void Start(string group)
    {
        _loading++;
        _groups.TryAdd(group, new TaskCompletionSource());
        var (scale, order) = (_scale, _orders++);
        var prepared = _prepared.GetValueOrDefault(group, Task.CompletedTask);
        var making = Task.Run(async () =>
        {
            try
            {
                await prepared.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                return await _workshop.Make(group, scale, order).ConfigureAwait(false);
            }
            catch (Exception error)
            {
                Log.Error($"#art# The pictures of {group} can't be loaded", error);
                return [];
            }
        });
        _main.Post(() =>
        {
            _showing = Show(group, making, _showing);
            _showing.Forget($"#art# Showing the pictures of {group}");
        });
    }

    /// <summary>
    /// Draws the groups that haven't been requested yet, one after the other, so that each group is saved as early as
    /// possible.
    /// </summary>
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

            if (!_library.WantedGroups.Contains(group))
            {
                if (!_prepared.TryGetValue(group, out var preparing))
                {
                    _prepared[group] = preparing = Task.Run(() => _workshop.Prepare(group, scale));
                }

                await preparing;
            }
        }
    }

    /// <param name="before">
    /// Task that shows the group that was requested before. This group waits for it, because both share the limit of
    /// pixels per frame, and because the order decides which groups are together on a page.
    /// </param>
    private async Task Show(string group, Task<List<ArtSheet>> making, Task before)
    {
        await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        foreach (var sheet in await making)
        {
            var block = (sheet.HasPageOfItsOwn ? _backgrounds : _pages).Take(sheet.Width, sheet.Height);
            for (var row = 0; row < sheet.Height;)
            {
                var height = Math.Clamp(_left / sheet.Width, 1, sheet.Height - row);
                block.Page.Write(block.X, block.Y + row, sheet.Width, height, sheet.Pixels, row * sheet.Width * 4L);
                row += height;
                _left -= height * sheet.Width;
                if (_left >= sheet.Width)
                {
                    continue;
                }

                // The main thread continues here in the next frame.
                await Task.Yield();
                _left = PixelsPerFrame;
                if (_isDisposed)
                {
                    return;
                }
            }

            if (sheet.HasPageOfItsOwn)
            {
                _large.Add((group, block, sheet));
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

    private void ReleaseHidden(DrawList list)
    {
        var shown = list.Items.ToArray().Select(static item => item.Page).ToHashSet();
        foreach (var (_, block, sheet) in _large)
        {
            if (block.Page.Device != null && !shown.Contains(block.Page))
            {
                block.Page.Release();
                block.Page.Write(block.X, block.Y, block.Width, block.Height, sheet.Pixels);
            }

            sheet.Pixels.Shrink();
        }

        _expected.Clear();
    }

    private void ReleaseOldPages()
    {
        if (_loading == 0 && _oldPages.Count > 0)
        {
            _oldPages.ForEach(static pages => pages.Release());
            _oldPages.Clear();
            CompressHidden().Forget("#art# Compressing backgrounds");
        }
    }

    /// <summary>
    /// Frees the decompressed pixels of all backgrounds that neither the next frame nor the next scene shows.
    /// </summary>
    private async Task CompressHidden()
    {
        await Task.Yield();
        foreach (var (group, _, sheet) in _large)
        {
            if (!_expected.Contains(group))
            {
                sheet.Pixels.Shrink();
            }
        }

        await Task.Run(SpareMemory.Release);
    }
}
