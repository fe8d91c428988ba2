using Kesh.Core.Amf3;

namespace Kesh.Content.Store;

/// <summary>
/// Describes a template of <see cref="Storage"/>. The generator writes these entries from the declarations of the
/// record classes.
/// </summary>
public sealed record TypeInfo(
    string Identifier,
    Type Type,
    string FieldName,
    bool IsDictionary,
    Func<RecordSchema> Schema,
    Func<Storage, object?> Slot,
    Func<Storage, object?> Accessor,
    Action<Storage, Amf> Add,
    Func<Storage, int, ContentEntity?>? Find);
