using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Ui.Views;

/// <summary>Texts in the player's language.</summary>
public sealed partial class ReferenceView
{
    /// <summary>A phrase that comes with the program, for views that stand before the content is there.</summary>
    public static string GetBuiltInPhrase(string code) => BuiltinStorage.GetPhrase(code);

    public string GetPhrase(string code) => _storage?.GetPhrase(code) ?? GetBuiltInPhrase(code);

    /// <summary>Writes the phrases into the texts that have one.</summary>
    public void Localize()
    {
        foreach (var text in Texts)
        {
            if (text.Identificator != "" && !text.SkipLocalization)
            {
                text.SetText(GetPhrase(text.Identificator));
            }
        }
    }

    /// <summary>Also the views that it lists, and theirs.</summary>
    public void LocalizeWithInner()
    {
        Localize();
        foreach (var inner in InnerRefs)
        {
            inner.InnerRef.LocalizeWithInner();
        }
    }
}
