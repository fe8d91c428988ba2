using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Ui.Views;

/// <content>Texts in the player's language.</content>
public sealed partial class ReferenceView
{
    /// <summary>
    /// Returns a phrase that is part of the program, so that views can show it before the content is loaded.
    /// </summary>
    public static string GetBuiltInPhrase(string code) => BuiltinStorage.GetPhrase(code);

    public string GetPhrase(string code) => _storage?.GetPhrase(code) ?? GetBuiltInPhrase(code);

    /// <summary>
    /// Writes the phrases into all texts that have one, unless <see cref="TextReference.SkipLocalization"/> is set.
    /// </summary>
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

    /// <summary>Writes the phrases into the texts of this view and its inner views.</summary>
    public void LocalizeWithInner()
    {
        Localize();
        foreach (var inner in InnerRefs)
        {
            inner.InnerRef.LocalizeWithInner();
        }
    }
}
