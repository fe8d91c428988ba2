namespace Kesh.Content.Store;

/// <summary>Marks the accessors of <see cref="Storage"/> that return a template.</summary>
public abstract class ContentAttribute : Attribute;

/// <summary>Marks the accessor of a template with many records by id.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ContentObjectsAttribute(string name, Objects type) : ContentAttribute
{
    public string Name => name;

    public Objects Type => type;
}

/// <summary>Marks the accessor of a template that is a single record.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ContentSettingsAttribute : ContentAttribute;

/// <summary>Marks a fact's field that holds the id of a record from the given template.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class StorageSelectAttribute(Objects collection) : Attribute
{
    public Objects Collection => collection;
}
