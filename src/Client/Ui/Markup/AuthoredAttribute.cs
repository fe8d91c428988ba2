namespace Kesh.Client.Ui.Markup;

/// <summary>Marks a property that the file of a window or item can set, with an attribute of the same name.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
