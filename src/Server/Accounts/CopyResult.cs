namespace Kesh.Server.Accounts;

internal enum CopyResult
{
    Made,

    /// <summary>The new copy couldn't be written, for example on a full disk.</summary>
    NotWritten,

    /// <summary>The players' data are damaged, so the old copy is needed to repair them.</summary>
    DataDamaged,
}
