namespace Kesh.Client.Ui.Markup;

/// <summary>Screens may set this property by its name, as an attribute of the element that makes the component.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
