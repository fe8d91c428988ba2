namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Marks a property that can be set in the file of a window. There, the attribute has the property's name.
/// </summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
