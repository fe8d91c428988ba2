namespace Kesh.Content.Store;

/// <summary>Marks the store's accessors that stand for a template.</summary>
public abstract class ContentAttribute : Attribute;

/// <summary>A template of many records by id.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ContentObjectsAttribute(string name, Objects type) : ContentAttribute
{
    public string Name => name;

    public Objects Type => type;
}

/// <summary>A template that is one record.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ContentSettingsAttribute : ContentAttribute;

/// <summary>Says that a fact's field holds the id of a record of that template.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class StorageSelectAttribute(Objects collection) : Attribute
{
    public Objects Collection => collection;
}
