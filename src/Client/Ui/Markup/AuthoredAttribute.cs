namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Marks a property that files of windows can set. The attribute in the file has the property's name.
/// </summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
