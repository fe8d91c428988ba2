using System.Globalization;
using System.Numerics;
using Kesh.Client.Platform.Tolv;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Platform;

/// <summary>
/// Knows the part of the screen that isn't covered by the phone's camera, in pixels. Old phones don't report this, so
/// their manufacturers' own classes are asked instead.
/// </summary>
public sealed class SafeAreaEnhanced(Stage stage) : IInitializable
{
    /// <summary>First Android API level at which the phone itself reports the area.</summary>
    private const int FirstSdkWithSafeArea = 28;

    private const string Package = "games.qo.safeareaenhanced";

    /// <summary>The manufacturers, in the order in which they are checked.</summary>
    public enum Model
    {
        Unknown, Huawei, Vivo, Xiaomi, Oppo, Leeco, Qiku, Zte, Oneplus, Nubia, Coolpad, Lg, Google, Samsung, Meizu, Lenovo, Smartisan,
        Htc, Sony, Gionee, Motorola,
    }

    public Box GetSafeArea() => stage.SafeArea;

    public string Describe()
    {
        var (min, size) = (GetSafeArea().Min, GetSafeArea().Size);
        return string.Create(CultureInfo.InvariantCulture, $"Model: {GetAndroidModel()}\nSafe area: {min.X}, {min.Y}, {size.X}x{size.Y}");
    }

    public void Initialize()
    {
        if ((JavaBridge.Current.GetStaticInt("android.os.Build$VERSION", "SDK_INT") ?? 0) < FirstSdkWithSafeArea)
        {
            CoverNotch();
        }
    }

    private static Model GetAndroidModel()
    {
        foreach (var model in Enum.GetValues<Model>())
        {
            var name = model == Model.Qiku ? "360" : $"{model}";
            if (model != Model.Unknown && JavaBridge.Current.CallStatic($"{Package}.ModelManager", $"is{name}") is true)
            {
                return model;
            }
        }

        return Model.Unknown;
    }

    private void CoverNotch()
    {
        try
        {
            var model = GetAndroidModel();
            if (model is Model.Huawei or Model.Vivo or Model.Xiaomi or Model.Oppo or Model.Meizu &&
                JavaBridge.Current.CallStatic(
                    $"{Package}.{model}NotchUtils", "getNotchSize", JavaBridge.Current.CurrentActivity) is int[] and [var width, var height])
            {
                // If the phone is held sideways, the camera is on the right.
                stage.SafeInsets = stage.Size.X < stage.Size.Y ? new Vector4(0f, 0f, 0f, height) : new Vector4(0f, 0f, width, 0f);
            }
        }
        catch (Exception error)
        {
            Log.Error($"SafeAreaEnhanced. Handled Error {error.Message}");
        }
    }
}
