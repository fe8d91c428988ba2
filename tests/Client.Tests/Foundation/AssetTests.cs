/*
 * Tests asset links and the loading helpers of ResourceManagerExt against a fake source, which is
 * the test class itself. Load records each requested path in _loaded, so the tests can tell not
 * only what was returned but also whether, how often and under which paths the source was asked.
 */
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Engine.Drawing;
using Kesh.Testing;

namespace Kesh.Client.Tests.Foundation;

public sealed class AssetTests : IAssetSource
{
    private readonly List<string> _loaded = [];
    private readonly Sprite _coin = Picture("coin");

    /// <summary>
    /// Source is static, so each new test instance replaces the one before it. Otherwise requests
    /// would be recorded in another instance's list.
    /// </summary>
    public AssetTests() => ResourceManagerExt.Source = this;

    [Fact]
    public void Links_with_paths_are_compared_without_loading()
    {
        Assert.True(new AssetLink<Sprite>("a") == new AssetLink<Sprite>("a"));
        Assert.True(new AssetLink<Sprite>("a") != new AssetLink<Sprite>("b"));
        Assert.Empty(_loaded);

        // A path and a ready asset can't be compared as text, so here the path is loaded and the
        // assets are compared. In the same way, a link whose asset can't be found equals null.
        Assert.True(new AssetLink<Sprite>("ui/coin") == new AssetLink<Sprite>(_coin));
        Assert.True(new AssetLink<Sprite>("nowhere") == null);
        Assert.False(new AssetLink<Sprite>("ui/coin") == null);
    }

    [Fact]
    public void A_link_loads_its_asset_once_unless_that_fails()
    {
        var link = new AssetLink<Sprite>("ui/coin");
        // DirtyAsset only shows what is already loaded: it is null here and adds no request to
        // _loaded.
        Assert.Null(link.DirtyAsset);
        Assert.Same(_coin, link.Asset);
        Assert.Same(_coin, link.Asset);
        var broken = new AssetLink<Sprite>("nowhere");
        Assert.Null(broken.Asset);
        Assert.Null(broken.Asset);
        // A loaded asset is kept, while a failed load is tried again at each access, hence
        // "nowhere" twice.
        Assert.Equal(["ui/coin", "nowhere", "nowhere"], _loaded);
    }

    [Fact]
    public void A_picture_can_be_a_part_of_a_drawing()
    {
        using var log = new CapturedLog();
        Assert.True(ResourceManagerExt.TryLoadSprite("ui/icons/star", out var star));
        Assert.Equal("star", star!.Name);
        // The full path is tried first. Then the last part is taken as the name of a part within
        // the drawing: ui/icons/star becomes ui/icons#star.
        Assert.Equal(["ui/icons/star", "ui/icons#star"], _loaded);
        Assert.Empty(log.Lines);

        Assert.False(ResourceManagerExt.TryLoadSprite("flat", out _));
        Assert.Null(ResourceManagerExt.LoadResource<Sprite>("nowhere", nullable: false));
        Assert.Null(ResourceManagerExt.LoadPrefab("Assets/Resources/units/imp.prefab"));
        // The source throws for this path. The helper must turn that into null and a log line.
        Assert.Null(ResourceManagerExt.LoadBinaryFromResources("broken"));

        Assert.StartsWith("FAILURE! Can't load resource: 'flat' ", log.Lines[0]);
        // The prefab is named without its leading folders and its extension, in the form in which
        // resources are requested.
        Assert.Equal(["Can't load resource: nowhere", "Can't load prefab: units/imp"], log.Lines[1..3]);
        Assert.StartsWith("FAILURE! Can't load resource: broken", log.Lines[3]);
    }

    T? IAssetSource.Load<T>(string path)
        where T : class
    {
        _loaded.Add(path);
        return path switch
        {
            "ui/coin" => _coin as T,
            "ui/icons#star" => Picture("star") as T,
            "broken" => throw new IOException("broken"),
            _ => null,
        };
    }

    private static Sprite Picture(string name) => new() { Name = name, Page = new TexturePage(1, 1), Size = Vector2.One };
}
