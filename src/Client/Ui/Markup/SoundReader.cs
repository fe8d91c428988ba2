using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

internal static class SoundReader
{
    /// <summary>Creates a link to a sound chain. In a preview, logs an error if the chain doesn't exist.</summary>
    public static AssetLink<SoundActionChainConfig> ReadChain(ViewBuilder builder, MarkupElement element, string name)
    {
        var chain = new AssetLink<SoundActionChainConfig>(name);
        if (builder.Library.IsPreview && name != "" && chain.Asset == null)
        {
            Log.Error($"#ui# {element.Fault($"there is no sound \"{name}\"").Message}");
        }

        return chain;
    }

    /// <summary>Reads the click sounds that a view's file gives to roles.</summary>
    public static void AddClicks<TRole>(ViewBuilder builder, ClickSounds<TRole> sounds, MarkupElement view, string name)
        where TRole : struct, Enum
    {
        foreach (var sound in view.Children)
        {
            if (sound.Name == name)
            {
                sounds.SoundOverrides.Add(new(
                    sound.ReadMember<TRole>(sound.Required("role")), ReadChain(builder, sound, sound.Required("chain"))));
            }
        }
    }

    /// <summary>
    /// Reads the "sound" attributes of buttons. Each sets the click sound of the button's role, unless the view has a
    /// "sound" element for that role.
    /// </summary>
    public static void AddClicks(ViewBuilder builder, ButtonSoundOverrides sounds, IEnumerable<MarkupElement> buttons)
    {
        foreach (var button in buttons)
        {
            // Skip buttons without a role, because click sounds are registered by role.
            if (button["role"] is { } role)
            {
                sounds.SoundOverrides.Add(new(button.ReadMember<ButtonRole>(role), ReadChain(builder, button, button["sound"]!)));
            }
        }
    }
}
