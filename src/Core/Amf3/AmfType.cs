namespace Kesh.Core.Amf3;

/// <summary>The types of a value. An encoded value begins with the number of its type.</summary>
public enum AmfType
{
    Undefined = 0,
    Null = 1,
    False = 2,
    True = 3,
    Integer = 4,
    Double = 5,
    String = 6,
    XmlDoc = 7,
    Date = 8,
    Array = 9,
    Object = 10,
    Xml = 11,
    ByteArray = 12,
}
