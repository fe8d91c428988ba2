/*
 * Checks how SafeAreaEnhanced cuts the camera's notch off the screen on Android versions below SDK
 * 28, and that it leaves newer ones alone. OldPhone replaces the Java bridge and records whether
 * it was asked.
 */
using System.Numerics;
using Kesh.Client.Platform;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Tolv;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Platform;

public sealed class SafeAreaTests
{
    [Theory]
    [InlineData(27, "isHuawei", 1080, 2280, 1080, 2200)]
    [InlineData(27, "isHuawei", 2280, 1080, 2180, 1080)]
    [InlineData(27, "isSamsung", 1080, 2280, 1080, 2280)]
    [InlineData(28, "isHuawei", 1080, 2280, 1080, 2280)]
    public void Old_phones_are_asked_which_part_of_the_screen_their_camera_covers(int sdk, string maker, int width, int height, int safeWidth, int safeHeight)
    {
        // The fake notch is 100 by 80. A Huawei screen 2280 high loses 80 and keeps 2200, while
        // one 2280 wide loses 100 and keeps 2180.
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, width, height);
        var phone = new OldPhone(sdk, maker);
        JavaBridge.Use(phone, loop.Main);
        var area = new SafeAreaEnhanced(stage);
        area.Initialize();
        Assert.Equal(new Box(Vector2.Zero, new Vector2(safeWidth, safeHeight)), area.GetSafeArea());
        Assert.Equal(sdk < 28, phone.WasAsked);
        // The bridge is static, so the fake phone would otherwise stay in use after this test.
        JavaBridge.Use(new InProcessPhone(new PersistentSettings(), new PersistentSettings(), "", new PhoneShop(), TimeProvider.System), loop.Main);
    }

    private sealed class OldPhone(int sdk, string maker) : IJavaBridge
    {
        public bool WasAsked { get; private set; }

        public IJavaObject CurrentActivity { get; } = new JavaObject("");

        public IJavaObject? GetStatic(string className, string field) => null;

        public int? GetStaticInt(string className, string field) => sdk;

        public object? CallStatic(string className, string method, params object?[] arguments)
        {
            WasAsked = true;
            // Only the question that carries the maker's name is answered with true, so each case
            // is a phone of exactly one maker.
            return method == "getNotchSize" ? new[] { 100, 80 } : method == maker;
        }

        public IJavaObject New(string className, params object?[] arguments) => throw new NotSupportedException();
    }
}
