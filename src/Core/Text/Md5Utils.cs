using System.Security.Cryptography;

namespace Kesh.Core.Text;

/// <summary>Calculates hashes of the content's files, in the same form as in their manifest.</summary>
public static class Md5Utils
{
    public static string HashToString(byte[] hash) => Convert.ToHexStringLower(hash);

    public static string GetMd5(byte[] data) => HashToString(MD5.HashData(data));

    public static string GetMd5(string filePath) => HashToString(GetMd5Bytes(filePath));

    public static byte[] GetMd5Bytes(string filePath)
    {
        using var file = File.OpenRead(filePath);
        return MD5.HashData(file);
    }
}
