/*
 * The tests draw SVG files from a temporary folder through ArtLibrary and ArtLoader and check the
 * sprites, texture pages, cache files and log lines that result. Usually a test saves drawings,
 * finds a sprite by its name, lets a loader run until it has nothing left to load, and reads
 * colours back from the uploads waiting in the sprite's page. Loaders share one frame loop, which
 * only moves when a test steps it, and one cache folder, so a second library in the same test sees
 * what the first one left on disk. Others use the cache, the workers, the compressed pixels and
 * the packer directly.
 */
using System.Numerics;
using Kesh.Engine.Art;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Art;

/// <summary>
/// xUnit creates a new instance for each test case, so each case has its own empty folders, loop
/// and error list. Anything that must carry over from one library to the next within a case does so
/// through the files on disk.
/// </summary>
public sealed class ArtTests : IDisposable
{
    /// <summary>
    /// The red part covers x 0 to 10 over the full height, and the blue part covers x 30 to 40 in
    /// the lower half. The middle stays transparent. This lets one colour test tell left from right
    /// and top from bottom.
    /// </summary>
    private const string Red = """
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 20" data-border="4 5 6 7" data-pivot="0.5 0">
          <g id="left"><rect width="10" height="20" fill="#f00"/></g>
          <g id="right"><rect x="30" y="10" width="10" height="10" fill="#00f"/></g>
        </svg>
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-art").FullName;
    /// <summary>
    /// The loaders keep finished drawings here, apart from the sources, so a test can count or
    /// damage cache files without touching an SVG.
    /// </summary>
    private readonly string _kept = Directory.CreateTempSubdirectory("kesh-kept").FullName;
    private readonly FrameLoop _loop = new();
    private readonly List<string> _errors = [];
    private readonly IDisposable _log;

    public ArtTests()
    {
        // The log is shared by the whole process, so only errors that name this test's own folder
        // are counted. The lock is there because drawings are made on other threads, which may log
        // at the same time.
        _log = Log.AddSink((level, line) =>
        {
            lock (_errors)
            {
                if (level == LogLevel.Error && line.Contains(_folder))
                {
                    _errors.Add(line);
                }
            }
        });
        Save("a/red.svg", Red);
        // This file shares its name with red.svg. Tests that expect no error, or exactly one, also
        // show that it isn't reported as a broken picture.
        Save("a/red.skel.json", "{}");
    }

    public void Dispose()
    {
        // The sink belongs to the static log and would outlive the test if it weren't removed
        // here.
        _log.Dispose();
        _loop.Dispose();
        Directory.Delete(_folder, recursive: true);
        Directory.Delete(_kept, recursive: true);
    }

    [Fact]
    public void A_pictures_size_pivot_and_border_are_known_before_it_is_drawn()
    {
        // No loader exists here, so all three values come from the SVG's attributes alone, and the
        // page remains the shared empty one.
        var sprite = new ArtLibrary(_folder).Find("a/red");
        Assert.Equal(new Vector2(40, 20), sprite.Size);
        Assert.Equal(new Vector2(0.5f, 0f), sprite.Pivot);
        Assert.Equal(new Vector4(4, 5, 6, 7), sprite.Border);
        Assert.Same(TexturePage.Empty, sprite.Page);
    }

    [Fact]
    public void Drawings_and_their_parts_are_on_one_page()
    {
        var library = new ArtLibrary(_folder);
        var (whole, part) = (library.Find("a/red"), library.Find("a/red#right"));
        var pixels = Load(library);
        // Colours are read with red in the lowest byte, so 0xFF0000FF is opaque red and 0xFFFF0000
        // opaque blue. The point (0.1, 0.5) is x = 4 in the drawing, inside the red part. At (0.9,
        // 0.1) x is 36, and blue is found there because y counts from the bottom.
        Assert.Equal(0xFF0000FF, pixels.At(whole, 0.1f, 0.5f));
        Assert.Equal(0u, pixels.At(whole, 0.5f, 0.5f));
        Assert.Equal(0xFFFF0000, pixels.At(whole, 0.9f, 0.1f));
        Assert.Equal(0xFFFF0000, pixels.At(part, 0.5f, 0.5f));
        Assert.Same(whole.Page, part.Page);
        // A part reports the size of the whole drawing, but its texture area covers only its own
        // piece. That is why the centre of the part above is blue while the centre of the whole is
        // empty. The piece may be up to 2 units larger than the blue rectangle, which starts at x
        // = 30 and reaches up to y = 10.
        Assert.Equal(whole.Size, part.Size);
        Assert.InRange(part.PieceMin.X, 28f, 30f);
        Assert.InRange(part.PieceMax.Y, 10f, 12f);

        // The second library reads the pictures from the cache on disk. They must look the same.
        var again = new ArtLibrary(_folder);
        part = again.Find("a/red#right");
        Assert.Equal(0xFFFF0000, Load(again).At(part, 0.5f, 0.5f));
        Assert.Empty(_errors);
    }

    /// <param name="width">Width at which the picture is shown, in pixels of the window.</param>
    [Theory]
    [InlineData(10, 10, 1)]
    [InlineData(40, 40, 1)]
    [InlineData(80, 40, 2)]
    public void A_picture_uses_its_large_copy_only_if_it_is_shown_large(float width, float pixels, float stretch)
    {
        // The large copy has 40 pixels a side and the small one 10. Shown at a width of 10, the
        // small copy fits exactly. At 80 the large copy is still all there is, so its 40 pixels
        // are spread over 80 and the stretch is 2.
        Save("a/both.svg", "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 8 8' width='40' height='40' data-small='10'/>");
        using var stage = new Stage(_loop, 750, 1334);
        var canvas = UiRect.Create("canvas", stage.Root).Node.Add(new Canvas()).Node;
        var image = UiRect.Create("image", canvas).Place(At.Center, new Vector2(width)).Node.Add(new Image());
        var library = new ArtLibrary(_folder);
        image.Sprite = library.Find("a/both");
        Load(library);
        stage.MarkChanged();
        _loop.Step(0.01);
        var corners = stage.DrawList.Vertices;
        // Corners 0 and 2 lie on opposite sides of the picture. The distance between their texture
        // coordinates, multiplied by the page's width, gives the number of texture pixels used: 40
        // for the large copy.
        Assert.Equal(pixels, Math.Abs(corners[2].Uv.X - corners[0].Uv.X) * stage.DrawList.Items[^1].Page!.Width, 0.01f);
        Assert.Equal(stretch, image.PixelStretch, 0.01f);
    }

    [Fact]
    public void A_drawing_can_include_another_one()
    {
        Save("b/portrait.svg", """
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 20"><image href="../a/red.svg" width="40" height="20"/></svg>
            """);
        Assert.Equal(0xFF0000FF, Colour());

        // The portrait includes the red drawing. When the red drawing changes, the cached portrait must not be used any
        // more.
        Save("a/red.svg", Red.Replace("#f00", "#0f0"));
        Assert.Equal(0xFF00FF00, Colour());

        // Each call makes a new library and loader, so only the cache folder can bring an old
        // colour into the second call.
        uint Colour()
        {
            var library = new ArtLibrary(_folder);
            var portrait = library.Find("b/portrait");
            return Load(library).At(portrait, 0.1f, 0.5f);
        }
    }

    [Theory]
    [InlineData("", "can't be read")]
    [InlineData("<svg", "can't be read")]
    [InlineData("<html/>", "is no SVG")]
    [InlineData("<svg xmlns='http://www.w3.org/2000/svg'/>", "no usable size")]
    [InlineData("<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 9 9' data-border='x'/>", "data-border")]
    [InlineData("<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 9 9'><g></svg>", "can't be drawn")]
    [InlineData(null, "There is no picture")]
    public void A_placeholder_replaces_a_missing_or_broken_drawing_and_the_log_names_the_file(string? content, string why)
    {
        // Null stands for a file that doesn't exist, while an empty string is saved as an empty
        // file. The two lead to different messages.
        if (content != null)
        {
            Save("a/bad.svg", content);
        }

        var library = new ArtLibrary(_folder);
        var (good, bad) = (library.Find("a/red"), library.Find("a/bad"));
        // Asking twice must give the same placeholder. Together with the single error expected
        // below, this shows that repeated requests don't fill the log.
        Assert.Same(bad, library.Find("a/bad"));
        var pixels = Load(library);
        Assert.Equal(0xFF0000FF, pixels.At(good, 0.1f, 0.5f));
        Assert.NotSame(TexturePage.Empty, bad.Page);
        var line = Assert.Single(_errors);
        Assert.Contains(Path.Combine("a", "bad.svg"), line);
        Assert.Contains(why, line);
    }

    [Fact]
    public void A_drawing_changes_when_one_that_it_includes_has_changed()
    {
        const string Dot = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 8 8'><rect width='8' height='8' fill='#0f0'/></svg>";
        // The dot is two levels deep: the frame includes the pane, and the pane includes the dot.
        // Only the dot's file changes, so the cached frame must also depend on files that it
        // doesn't name itself. Each path is relative to the drawing that contains it, so
        // "pane.svg" is looked up in b.
        Save("b/frame.svg", Framed("pane.svg"));
        Save("b/pane.svg", Framed("../a/dot.svg"));
        Save("a/dot.svg", Dot);
        Assert.Equal(0xFF00FF00, Shown());
        Save("a/dot.svg", Dot.Replace("#0f0", "#00f"));
        Assert.Equal(0xFFFF0000, Shown());

        uint Shown()
        {
            var library = new ArtLibrary(_folder);
            var sprite = library.Find("b/frame");
            return Load(library).At(sprite, 0.5f, 0.5f);
        }
    }

    [Fact]
    public void A_drawing_can_contain_pixels()
    {
        const string RedPixel =
            "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGP4z8AAAAMBAQDJ/pLvAAAAAElFTkSuQmCC";
        // The image is embedded in the drawing as a data URI, so no second file is involved. It is
        // stretched over the whole frame, and the centre therefore shows its colour.
        Save("b/frame.svg", Framed(RedPixel));
        var library = new ArtLibrary(_folder);
        var sprite = library.Find("b/frame");
        Assert.Equal(0xFF0000FF, Load(library).At(sprite, 0.5f, 0.5f));
    }

    [Theory]
    [InlineData("a/red.svg", "a/red.svg")]
    [InlineData("b/frame.svg", "b/frame.svg")]
    [InlineData("b/frame.svg", "a/red.svg")]
    public void A_picture_is_drawn_again_later_if_another_program_held_its_file_or_a_drawing_inside_it(string shown, string held)
    {
        Save("b/frame.svg", Framed("../a/red.svg"));
        var group = Path.GetDirectoryName(shown)!;
        // FileShare.None keeps the library from opening the file while the stream is open. The
        // block must end before the second attempt below.
        using (new FileStream(Path.Combine(_folder, held), FileMode.Open, FileAccess.Read, FileShare.None))
        {
            var early = new ArtLibrary(_folder);
            // The whole group is requested instead of one sprite. The error has to name the
            // picture that was to be shown, even when the file that was held is one inside it.
            early.Load(group);
            Load(early);
            Assert.Contains(Path.GetFileName(shown), Assert.Single(_errors));
        }

        // A failure that may pass must not be cached, or the next library would go on showing the
        // placeholder after the file has become free.
        Assert.Empty(Directory.GetFiles(_kept));
        var library = new ArtLibrary(_folder);
        var sprite = library.Find(Path.ChangeExtension(shown, null));
        // In the frame, the drawing's 40 units are fitted into 8, so red covers x 0 to 2. The
        // point 0.1 is x = 0.8 and is red there as well as in the drawing itself.
        Assert.Equal(0xFF0000FF, Load(library).At(sprite, 0.1f, 0.5f));
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData("<svg><image href='bad.svg'/></svg>")] // contains itself
    [InlineData(null)]
    public void A_broken_drawing_inside_a_picture_is_reported(string? content)
    {
        Save("b/frame.svg", Framed("../a/bad.svg"));
        if (content != null)
        {
            Save("a/bad.svg", content);
        }

        var library = new ArtLibrary(_folder);
        library.Find("b/frame");
        Load(library);
        // The message names the outer picture, because that is the one which couldn't be drawn.
        // Nothing may be cached for it, or the mended inner drawing would have no effect.
        Assert.Contains(Path.Combine("b", "frame.svg"), Assert.Single(_errors));
        Assert.Empty(Directory.GetFiles(_kept));
    }

    [Fact]
    public void Drawings_are_made_in_order_of_priority_and_a_broken_one_stops_no_other()
    {
        var workers = new ArtWorkers();
        using var started = new ManualResetEventSlim();
        using var hold = new ManualResetEventSlim();
        var drawn = new List<string>();
        // This first job occupies the worker until the others are queued. Without it, "later"
        // could be drawn before the more urgent jobs had even been handed over, and the order
        // would depend on timing.
        var splash = workers.Do(0, ["splash"], _ =>
        {
            started.Set();
            hold.Wait();
        });
        started.Wait(TestContext.Current.CancellationToken);
        var rest = workers.Do(int.MaxValue, ["later"], drawn.Add);
        var home = workers.Do(2, ["home", "broken", "more"], name =>
        {
            drawn.Add(name);
            // The assertion is used to throw for "broken", after its name has been added. "more"
            // comes from the same request and must still be drawn.
            Assert.NotEqual("broken", name);
        });
        var ui = workers.Do(1, ["ui"], drawn.Add);
        hold.Set();
        var all = Task.WhenAll(splash, rest, home, ui);
        // Only the end of the jobs is waited for, and their results aren't looked at, so the
        // exception thrown for "broken" can't fail the test here.
        WaitUntil(() => all.IsCompleted);
        // Lower numbers come first: ui has 1, home has 2 and later has int.MaxValue, although they
        // were queued in another order. Within one request the order of the names is kept.
        Assert.Equal(["ui", "home", "broken", "more", "later"], drawn);
    }

    [Fact]
    public void Drawings_that_are_not_needed_yet_are_prepared_in_the_background()
    {
        Save("b/green.svg", Red.Replace("#f00", "#0f0"));
        var library = new ArtLibrary(_folder);
        using var loader = Loader(library);
        library.PrepareRest();
        // The names of cache files begin with the group, so a file b.*.art shows that the green
        // drawing is finished although no sprite has asked for it. This work doesn't count as
        // loading, as the next line checks.
        WaitUntil(() => Directory.GetFiles(_kept, "b.*.art").Length > 0);
        Assert.False(loader.IsLoading);

        // The green picture was drawn in the background before anything needed it. It must be possible to use it now.
        var green = library.Find("b/green");
        Wait(loader);
        Assert.Equal(0xFF00FF00, new PagePixels().At(green, 0.1f, 0.5f));
        Assert.Empty(_errors);
    }

    [Fact]
    public void A_cached_drawing_that_was_only_partly_written_is_drawn_again()
    {
        ShowRed();
        var kept = Assert.Single(Directory.GetFiles(_kept));
        // Without its last 100 bytes the cached file is incomplete and has to be replaced under
        // the same name. The second file looks like one that a game which is no longer running
        // left unfinished, and it must be gone afterwards.
        File.WriteAllBytes(kept, File.ReadAllBytes(kept)[..^100]);
        File.WriteAllBytes($"{kept}.{int.MaxValue}-0", [1, 2, 3]);
        Assert.Equal(0xFF0000FF, ShowRed());
        Assert.Equal(kept, Assert.Single(Directory.GetFiles(_kept)));
    }

    [Fact]
    public void Pixels_can_still_be_read_after_their_file_was_cut_off()
    {
        var library = new ArtLibrary(_folder);
        var red = library.Find("a/red");
        var pixels = Load(library);
        // Nothing has been read through pixels yet: the page's uploads are first taken in the next
        // line, when the file is already empty.
        File.WriteAllBytes(Assert.Single(Directory.GetFiles(_kept)), []);
        Assert.Equal(0xFF0000FF, pixels.At(red, 0.1f, 0.5f));
    }

    [Fact]
    public void Groups_are_placed_in_the_order_of_their_requests_even_if_an_earlier_one_takes_longer_to_draw()
    {
        // The first group has to be drawn, while the second is already on disk.
        Save("b/quick.svg", Red);
        var early = new ArtLibrary(_folder);
        early.Find("b/quick");
        Load(early);
        // Twenty drawings of 400 by 200 pixels make group a slow, while group b comes straight
        // from the cache. If groups were placed as soon as they were ready, quick would get the
        // first place on the page.
        for (var i = 0; i < 20; i++)
        {
            Save($"a/more{i}.svg", Red.Replace("viewBox", "width='400' height='200' viewBox"));
        }

        var library = new ArtLibrary(_folder);
        var (first, second) = (library.Find("a/red"), library.Find("b/quick"));
        Load(library);
        Assert.Same(first.Page, second.Page);
        // The earlier picture must lie to the left of the later one, or in a row before it.
        Assert.True(first.UvMin.X < second.UvMin.X || first.UvMax.Y < second.UvMin.Y);
    }

    [Fact]
    public void Only_a_hidden_backgrounds_texture_is_freed_and_it_is_filled_again_when_it_is_shown_again()
    {
        // At 1300 by 650 pixels the scene is large enough to count as a background with a page of
        // its own. The small red drawing lies on another page, which must keep its texture.
        Save("b/scene.svg", Red.Replace("viewBox=\"0 0 40 20\"", "viewBox=\"0 0 40 20\" width=\"1300\" height=\"650\""));
        var library = new ArtLibrary(_folder);
        var (scene, small) = (library.Find("b/scene"), library.Find("a/red"));
        using var loader = Loader(library);
        Wait(loader);
        Assert.Equal(0xFF0000FF, new PagePixels().At(scene, 0.1f, 0.5f));
        // A memory stream serves as the texture because it shows whether it was disposed: CanRead
        // is then false.
        using var texture = new MemoryStream();
        (scene.Page.Device, small.Page.Device) = (texture, texture);
        var shown = new DrawList();
        // The scene is in this draw list, so the first release must leave its texture alone. The
        // empty list in the second call makes it hidden.
        shown.Add(scene, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
        library.ReleaseHidden(shown);
        Assert.Same(texture, scene.Page.Device);
        library.ReleaseHidden(new DrawList());
        Assert.Null(scene.Page.Device);
        Assert.NotNull(small.Page.Device);
        Assert.False(texture.CanRead);
        // The first read took all uploads off the page. Finding the colour again with a new reader
        // proves that releasing the texture has queued the pixels once more.
        Assert.Equal(0xFF0000FF, new PagePixels().At(scene, 0.1f, 0.5f));
    }

    [Fact]
    public void Hidden_backgrounds_take_little_memory_until_their_group_is_loaded_again()
    {
        Save("b/scene.svg", Red.Replace("viewBox=\"0 0 40 20\"", "viewBox=\"0 0 40 20\" width=\"1300\" height=\"650\""));
        var library = new ArtLibrary(_folder);
        var scene = library.Find("b/scene");
        using var loader = Loader(library);
        Wait(loader);
        // The test holds on to this one object, because hiding and loading the group change its
        // state in place.
        var pixels = (PackedPixels)TakePictures(scene.Page).Pixels;
        Assert.True(pixels.IsUnpacked);
        library.ReleaseHidden(new DrawList());
        Assert.False(pixels.IsUnpacked);
        library.Load("b");
        WaitUntil(() => pixels.IsUnpacked);
    }

    [Fact]
    public void Pictures_that_were_never_shown_take_no_memory_after_the_scale_has_changed()
    {
        var library = new ArtLibrary(_folder);
        var red = library.Find("a/red");
        using var loader = Loader(library);
        Wait(loader);
        var old = red.Page;
        var upload = TakePictures(old);
        // Taking the upload removed it from the page, so it is put back. The page is then in the
        // state of one whose pictures the renderer has never fetched.
        old.Write(upload.X, upload.Y, upload.Width, upload.Height, upload.Pixels);
        var pixels = (PackedPixels)upload.Pixels;
        Assert.True(pixels.IsUnpacked);
        loader.SetScale(2f);
        Wait(loader);
        // The sprite has moved to a new page by now, so the pixels still queued on the old one
        // must not stay unpacked.
        Assert.False(pixels.IsUnpacked);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_the_scale_has_changed_hidden_backgrounds_take_little_memory_unless_they_are_shown_next(bool isNext)
    {
        Save("b/scene.svg", Red.Replace("viewBox=\"0 0 40 20\"", "viewBox=\"0 0 40 20\" width=\"1300\" height=\"650\""));
        var library = new ArtLibrary(_folder);
        var scene = library.Find("b/scene");
        using var loader = Loader(library);
        Wait(loader);
        library.ReleaseHidden(new DrawList());
        if (isNext)
        {
            // Loading the group marks the scene as needed soon, although no draw list contains it.
            // That is the only difference between the two cases.
            library.Load("b");
        }

        loader.SetScale(2f);
        Wait(loader);
        // Wait returns in the frame in which loading ends, so two more frames run before the
        // memory state is checked.
        _loop.Step(0.01);
        _loop.Step(0.01);
        Assert.Equal(isNext, ((PackedPixels)TakePictures(scene.Page).Pixels).IsUnpacked);
    }

    [Fact]
    public void A_cached_drawing_is_not_used_if_any_of_its_bytes_is_damaged_or_missing()
    {
        ShowRed();
        var path = Assert.Single(Directory.GetFiles(_kept));
        // A cache file is called group.key.art, and the cache is asked for the same two parts
        // directly.
        var (group, key) = (Path.GetFileName(path).Split('.')[0], Path.GetFileName(path).Split('.')[1]);
        var whole = File.ReadAllBytes(path);
        var cache = new ArtCache(_kept);
        // For each position i the file is first cut down to its first i bytes and then written in
        // full with one bit of byte i flipped. The first round therefore covers the empty file.
        for (var i = 0; i < whole.Length; i++)
        {
            File.WriteAllBytes(path, whole[..i]);
            Assert.Null(cache.Read(group, key));
            var damaged = whole.ToArray();
            damaged[i] ^= 1;
            File.WriteAllBytes(path, damaged);
            Assert.Null(cache.Read(group, key));
        }

        // The undamaged file must be accepted at the end; otherwise a cache that refuses
        // everything would pass the loop.
        File.WriteAllBytes(path, whole);
        Assert.NotNull(cache.Read(group, key));
    }

    [Fact]
    public void Compressed_pixels_are_the_same_however_often_and_in_whatever_parts_they_are_read()
    {
        var drawn = new ArtPixels(700, 500);
        // The seed is fixed so that a failure can be repeated. Random bytes hardly compress and
        // differ everywhere, so a block put in the wrong place is noticed.
        new Random(5).NextBytes(drawn.Bytes);
        var expected = drawn.Bytes.ToArray();
        var packed = new PackedPixels(700, 500, drawn);
        for (var i = 0; i < packed.Blocks.Length; i++)
        {
            packed.Pack(i);
        }

        // Shrink follows after all blocks have been packed, so the reads below have to work from
        // the compressed data.
        packed.Shrink();
        foreach (var rows in (ReadOnlySpan<int>)[500, 1, 187])
        {
            var read = new byte[expected.Length];
            for (var row = 0; row < 500; row += rows)
            {
                // A row has 700 * 4 = 2800 bytes. With 187 rows at a time the parts have 187, 187
                // and 126 rows, so the last one must be shortened. The different sizes make reads
                // start and end at different places.
                packed.Read(row * 700 * 4, read.AsSpan(row * 700 * 4, Math.Min(rows, 500 - row) * 700 * 4));
            }

            Assert.Equal(expected, read);
        }
    }

    [Fact]
    public void The_main_thread_can_decompress_pixels_while_the_thread_pool_is_busy()
    {
        var packed = new PackedPixels(700, 500, new ArtPixels(700, 500));
        for (var i = 0; i < packed.Blocks.Length; i++)
        {
            packed.Pack(i);
        }

        packed.Shrink();
        using var hold = new ManualResetEventSlim();
        var started = 0;
        // There are 40 more tasks than the pool has threads at this moment, and each blocks its
        // thread until hold is set. Unpack runs on a thread of its own and must finish without a
        // free pool thread.
        var busy = Enumerable.Range(0, ThreadPool.ThreadCount + 40).Select(_ => Task.Run(() =>
        {
            Interlocked.Increment(ref started);
            hold.Wait();
        })).ToArray();
        var main = new Thread(packed.Unpack);
        main.Start();
        main.Join();

        var before = Volatile.Read(ref started);
        hold.Set();
        // All tasks have to end before the method does, because hold is disposed then and they
        // still use it.
        WaitUntil(() => busy.All(static task => task.IsCompleted));

        // The pool starts its work in order, so it can't have helped if some of these tasks still had to wait.
        Assert.True(before < busy.Length);
    }

    [Fact]
    public void Files_of_earlier_versions_are_deleted()
    {
        // The names stand for an old version of a drawing, a group that no longer exists, a file
        // that was never finished and one with another ending.
        string[] old = ["a.0123.art", "gone.0123.art", "a.0123.art.1-1", "a.0123.packed.art"];
        var another = Path.Combine(_kept, $"a.0123.art.{ProcessMark.Own}");
        foreach (var file in (IEnumerable<string>)[.. old.Select(name => Path.Combine(_kept, name)), another])
        {
            File.WriteAllBytes(file, [1]);
        }

        ShowRed();
        var left = Directory.GetFiles(_kept);
        // What remains is the file of the other writer and the new one for the red drawing.
        Assert.Equal(2, left.Length);
        Assert.Contains(another, left); // Another game is writing this file.
    }

    [Fact]
    public void Only_the_newest_files_of_each_group_are_kept()
    {
        var cache = new ArtCache(_kept);
        for (var i = 0; i < 9; i++)
        {
            cache.Write("a", $"{i}", []);
            cache.Write("b", $"{i}", []);
        }

        // 18 files were written, and at most 10 may remain. At least the newest of each group must
        // be there. Their content is empty, which still counts as a valid entry.
        Assert.InRange(Directory.GetFiles(_kept).Length, 2, 10);
        Assert.NotNull(cache.Read("a", "8"));
        Assert.NotNull(cache.Read("b", "8"));
    }

    [Fact]
    public void New_files_are_kept_after_the_clock_was_set_back()
    {
        var cache = new ArtCache(_kept);
        for (var i = 0; i < 5; i++)
        {
            cache.Write("a", $"{i}", []);
        }

        foreach (var file in Directory.GetFiles(_kept))
        {
            // The old files now seem a year newer than anything written next. Cleaning up by date
            // alone would delete the new file first.
            File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddYears(1));
        }

        cache.Write("a", "new", []);
        cache.Write("b", "new", []);
        Assert.NotNull(cache.Read("a", "new"));
    }

    [Fact]
    public void No_unfinished_file_is_left_if_a_drawing_cannot_be_kept()
    {
        ShowRed();
        var kept = Assert.Single(Directory.GetFiles(_kept));
        File.Delete(kept);
        // A folder with the cache file's name makes it impossible to put the file there. The
        // drawing must still be shown, and GetFiles, which doesn't list folders, must find no
        // leftover.
        Directory.CreateDirectory(kept);
        Assert.Equal(0xFF0000FF, ShowRed());
        Assert.Empty(Directory.GetFiles(_kept));
    }

    [Fact]
    public void A_drawings_name_cannot_lead_out_of_the_folder()
    {
        // The library's root is the subfolder a, so out.svg does exist but lies one level above
        // it. The second attempt passes a full path, which Path.Combine would take over without
        // the root.
        var library = new ArtLibrary(Path.Combine(_folder, "a"));
        Save("out.svg", Red);
        Assert.Null(library.TryFind("../out"));
        Assert.Null(library.TryFind(Path.Combine(_folder, "out")));
    }

    [Fact]
    public void A_wide_background_gets_a_texture_page_of_its_own_width()
    {
        Save("b/scene.svg", Red.Replace("viewBox=\"0 0 40 20\"", "viewBox=\"0 0 40 20\" width=\"1300\" height=\"650\""));
        var library = new ArtLibrary(_folder);
        var scene = library.Find("b/scene");
        Load(library);
        // The few pixels above 1300 leave room for a margin, while a page of a fixed larger size
        // would fail.
        Assert.InRange(scene.Page.Width, 1300, 1310);
    }

    [Fact]
    public void A_clearly_different_scale_draws_the_pictures_again()
    {
        var library = new ArtLibrary(_folder);
        var sprite = library.Find("a/red");
        using var loader = Loader(library);
        Wait(loader);
        var small = sprite.Page;
        // A change of two percent isn't worth drawing everything again. At twice the scale the
        // sprite moves to a new page, where its 40 units take up 80 pixels.
        loader.SetScale(1.02f);
        Assert.False(loader.IsLoading);
        loader.SetScale(2f);
        Wait(loader);
        Assert.NotSame(small, sprite.Page);
        Assert.Equal(80f, (sprite.UvMax.X - sprite.UvMin.X) * sprite.Page.Width, 0.01f);
    }

    [Theory]
    [InlineData(16384, 8192)]
    [InlineData(4096, 4096)]
    [InlineData(0, 4096)] // unknown
    public void Large_pictures_get_a_page_that_the_graphics_card_can_draw(int largestTexture, int expected)
    {
        // The last argument reports the largest texture that the card supports. The page grows
        // with it up to 8192, and an unknown size of 0 is treated like 4096.
        using var loader = new ArtLoader(new ArtLibrary(_folder), _loop.Main, _kept, 2f, () => largestTexture);
        Assert.Equal(expected, loader.Letters.Page.Height);
    }

    [Fact]
    public void Packed_rectangles_never_overlap()
    {
        var random = new Random(5);
        var packer = new RectanglePacker(300, 300);
        var taken = new bool[300, 300];
        // The sides are 1 to 39 long and 20 on average, so 500 rectangles want about 200,000 cells
        // while there are only 90,000. The packer must therefore refuse some, and it has to fill
        // more than 67,500 cells.
        for (var i = 0; i < 500; i++)
        {
            var (w, h) = (random.Next(1, 40), random.Next(1, 40));
            if (packer.TryPlace(w, h, out var x, out var y))
            {
                for (var cell = 0; cell < w * h; cell++)
                {
                    // The counter walks through the rectangle row by row. A place outside the area
                    // would fail too, because the array throws for such an index.
                    ref var used = ref taken[x + (cell % w), y + (cell / w)];
                    Assert.False(used);
                    used = true;
                }
            }
        }

        Assert.True(taken.Cast<bool>().Count(static t => t) > 300 * 300 * 0.75);
    }

    /// <summary>Takes everything up to the first pictures that a page should show, without the page's corner.</summary>
    private static PageUpload TakePictures(TexturePage page)
    {
        PageUpload upload;
        // Uploads that are passed over are lost to later readers of the page.
        while (page.TryTakeUpload(out upload) && upload.Pixels is not PackedPixels)
        {
        }

        return upload;
    }

    /// <summary>Returns a drawing that shows another one.</summary>
    private static string Framed(string path) =>
        $"<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 8 8'><image href='{path}' width='8' height='8'/></svg>";

    private void Save(string name, string text)
    {
        var path = Path.Combine(_folder, name);
        // The folder in the name is also the picture's group. An existing file is overwritten,
        // which is how the tests change a drawing.
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    /// <summary>Loads the red drawing and returns the colour of its left part.</summary>
    private uint ShowRed()
    {
        var library = new ArtLibrary(_folder);
        var red = library.Find("a/red");
        return Load(library).At(red, 0.1f, 0.5f);
    }

    private ArtLoader Loader(ArtLibrary library) => new(library, _loop.Main, _kept, 1f);

    /// <summary>
    /// The loader is already disposed when the caller reads colours. This works because the uploads
    /// stay in the pages until someone takes them.
    /// </summary>
    private PagePixels Load(ArtLibrary library)
    {
        using var loader = Loader(library);
        Wait(loader);
        return new PagePixels();
    }

    private void Wait(ArtLoader loader) => WaitUntil(() => !loader.IsLoading);

    /// <summary>
    /// The loop is stepped before each check, since work that was handed to the main thread only
    /// runs during a step. After two minutes the test fails instead of hanging.
    /// </summary>
    private void WaitUntil(Func<bool> condition) =>
        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                _loop.Step(0.01);
                return condition();
            },
            TimeSpan.FromMinutes(2)));

    /// <summary>Reads colours from the pictures that the renderer would upload to the graphics card.</summary>
    private sealed class PagePixels
    {
        private readonly Dictionary<TexturePage, List<PageUpload>> _pages = [];

        /// <summary>
        /// Both coordinates run from 0 up to, but not including, 1; at 1 the pixel just past the
        /// sprite would be read. A page gives out each upload only once, so the list is kept for
        /// later reads, and one reader has to be used for all sprites of a page.
        /// </summary>
        public uint At(Sprite sprite, float x, float y)
        {
            if (!_pages.TryGetValue(sprite.Page, out var uploads))
            {
                _pages[sprite.Page] = uploads = [];
                while (sprite.Page.TryTakeUpload(out var upload))
                {
                    uploads.Add(upload);
                }
            }

            var uv = new Vector2(float.Lerp(sprite.UvMin.X, sprite.UvMax.X, x), float.Lerp(sprite.UvMin.Y, sprite.UvMax.Y, y));
            var (px, py) = ((int)(uv.X * sprite.Page.Width), (int)(uv.Y * sprite.Page.Height));
            // Later uploads cover earlier ones, as they would on the graphics card, so the last
            // one that contains the pixel counts.
            var part = uploads.Last(u => px >= u.X && px < u.X + u.Width && py >= u.Y && py < u.Y + u.Height);
            var pixel = new byte[4];
            // Each pixel has 4 bytes and rows follow each other without gaps. In a part 40 pixels
            // wide, column 3 of row 2 begins (2 * 40 + 3) * 4 = 332 bytes after First.
            part.Pixels.Read(part.First + ((((py - part.Y) * part.Width) + px - part.X) * 4), pixel);
            return BitConverter.ToUInt32(pixel);
        }
    }
}
