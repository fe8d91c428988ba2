namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Marks a property that files of windows and items can set. There, the attribute has the property's name.
/// </summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
