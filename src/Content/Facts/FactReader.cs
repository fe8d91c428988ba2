using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Kesh.Content.Facts;

/// <summary>
/// Reads objects from JSON that people write by hand, with comments and trailing commas. The names are those of the
/// properties, with a small first letter, and the values of enumerations.
/// </summary>
/// <remarks>
/// The general serializer needs dozens of methods for each type of property, which the runtime compiles while the game
/// starts. That takes some hundred milliseconds. This reader uses the same methods for all types.
/// </remarks>
/// <param name="findParser">
/// Returns how to create a value from a text, for types that are written as texts; null for all other types. The result
/// may throw a <see cref="FormatException"/>. Enumerations and strings needn't be handled.
/// </param>
public sealed class FactReader(Func<Type, Func<string, object>?>? findParser = null)
{
    private static readonly JsonReaderOptions Options = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };
    private static readonly ConcurrentDictionary<Type, Shape> Shapes = [];

    /// <returns>The object, or null if the text is "null".</returns>
    /// <exception cref="JsonException">The text is invalid. The exception says where and why.</exception>
    public object? Read(string text, Type type)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        var json = new Utf8JsonReader(bytes, Options);
        try
        {
            json.Read();
            var value = ReadValue(ref json, type);
            json.Read();
            return value;
        }
        catch (JsonException error) when (error.LineNumber != null)
        {
            throw new JsonException(error.Message.Split(" LineNumber: ")[0], null, error.LineNumber, error.BytePositionInLine, error);
        }
        catch (Exception error) when (error is JsonException or FormatException or InvalidOperationException)
        {
            // Half of a surrogate pair in a text causes an InvalidOperationException.
            var before = bytes.AsSpan(0, (int)json.TokenStartIndex);
            throw new JsonException(error.Message, null, before.Count((byte)'\n'), before.Length - before.LastIndexOf((byte)'\n') - 1, error);
        }
    }

    private object? ReadValue(ref Utf8JsonReader json, Type type)
    {
        if (json.TokenType == JsonTokenType.Null && (!type.IsValueType || Nullable.GetUnderlyingType(type) != null))
        {
            return null;
        }

        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type.IsPrimitive)
        {
            return ReadPrimitive(ref json, type);
        }

        if (type.IsEnum)
        {
            return json.TokenType == JsonTokenType.String ? ParseEnum(json.GetString()!, type)
                : json.TokenType == JsonTokenType.Number && json.TryGetInt32(out var number) ? Enum.ToObject(type, number)
                : throw Unexpected(ref json, "the name of a value");
        }

        if (type == typeof(string))
        {
            return ReadText(ref json);
        }

        return findParser?.Invoke(type) is { } parse ? parse(ReadText(ref json))
            : type == typeof(JsonObject) ? JsonNode.Parse(ref json) as JsonObject ?? throw Unexpected(ref json, "an object")
            : type.IsAssignableTo(typeof(IDictionary)) ? ReadDictionary(ref json, type)
            : type.IsAssignableTo(typeof(IList)) ? ReadList(ref json, type)
            : ReadObject(ref json, type);
    }

    private static object ReadPrimitive(ref Utf8JsonReader json, Type type)
    {
        var isNumber = json.TokenType == JsonTokenType.Number;
        switch (Type.GetTypeCode(type))
        {
            case TypeCode.Boolean:
                return json.TokenType is JsonTokenType.True or JsonTokenType.False ? json.GetBoolean() : throw Unexpected(ref json, "true or false");
            case TypeCode.Int32:
                return isNumber && json.TryGetInt32(out var whole) ? whole : throw Unexpected(ref json, "a whole number of 32 bits");
            case TypeCode.Single:
                return isNumber && json.TryGetSingle(out var number) ? number : throw Unexpected(ref json, "a number");
            default:
                throw new NotSupportedException($"{nameof(FactReader)} can't read the type {type}");
        }
    }

    private static object ParseEnum(string name, Type type) =>
        Enum.TryParse(type, name, out var exact) ? exact
        : Enum.TryParse(type, name, ignoreCase: true, out var similar) ? similar
        : throw new JsonException($"\"{name}\" isn't one of {string.Join(", ", Enum.GetNames(type))}");

    private static object ParseId(string text) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var id) ? id : throw new JsonException($"\"{text}\" isn't an id");

    private static string ReadText(ref Utf8JsonReader json) =>
        json.TokenType == JsonTokenType.String ? json.GetString()! : throw Unexpected(ref json, "a text");

    private IDictionary ReadDictionary(ref Utf8JsonReader json, Type type)
    {
        RequireObject(ref json);
        var types = type.GetGenericArguments();
        var result = (IDictionary)Activator.CreateInstance(type)!;
        while (json.Read() && json.TokenType != JsonTokenType.EndObject)
        {
            var name = json.GetString()!;
            var key = types[0].IsEnum ? ParseEnum(name, types[0]) : types[0] == typeof(int) ? ParseId(name) : name;
            json.Read();
            result[key] = ReadValue(ref json, types[1]);
        }

        return result;
    }

    private IList ReadList(ref Utf8JsonReader json, Type type)
    {
        if (json.TokenType != JsonTokenType.StartArray)
        {
            throw Unexpected(ref json, "a list");
        }

        var itemType = type.GetElementType() ?? type.GetGenericArguments()[0];
        var items = type.IsArray ? new ArrayList() : (IList)Activator.CreateInstance(type)!;
        while (json.Read() && json.TokenType != JsonTokenType.EndArray)
        {
            items.Add(ReadValue(ref json, itemType));
        }

        return items is ArrayList array ? array.ToArray(itemType) : items;
    }

    private object ReadObject(ref Utf8JsonReader json, Type type)
    {
        RequireObject(ref json);
        var shape = Shapes.GetOrAdd(type, static type => new Shape(type));
        var result = shape.Create();
        while (json.Read() && json.TokenType != JsonTokenType.EndObject)
        {
            var name = json.GetString()!;
            var field = shape.Fields.GetValueOrDefault(name) ?? throw new JsonException($"{type.Name} has no \"{name}\"");
            json.Read();
            field.SetValue(result, ReadValue(ref json, field.FieldType));
        }

        return result;
    }

    private static void RequireObject(ref Utf8JsonReader json)
    {
        if (json.TokenType != JsonTokenType.StartObject)
        {
            throw Unexpected(ref json, "an object");
        }
    }

    private static JsonException Unexpected(ref Utf8JsonReader json, string wanted)
    {
        var found = json.TokenType switch
        {
            JsonTokenType.StartObject => "An object",
            JsonTokenType.StartArray => "A list",
            JsonTokenType.String => $"\"{json.GetString()}\"",
            _ => Encoding.UTF8.GetString(json.ValueSpan),
        };
        return new JsonException($"{found} isn't {wanted}");
    }

    /// <summary>How to create objects of a type, and which of their properties can be read.</summary>
    private sealed class Shape
    {
        private readonly Type _type;

        /// <summary>The constructor of a record with parameters; otherwise null.</summary>
        private readonly ConstructorInfo? _constructor;
        private readonly object?[] _defaults = [];

        public Shape(Type type)
        {
            _type = type;
            if (!type.IsValueType && type.GetConstructor(Type.EmptyTypes) == null)
            {
                _constructor = type.GetConstructors()[0];
                _defaults = Array.ConvertAll(_constructor.GetParameters(), static parameter => parameter.HasDefaultValue ? parameter.DefaultValue : null);
            }

            foreach (var property in type.GetProperties())
            {
                if (property.SetMethod is { IsPublic: true }
                    && !IsIgnored(property)
                    && property.DeclaringType!.GetField($"<{property.Name}>k__BackingField", BindingFlags.Instance | BindingFlags.NonPublic) is { } field)
                {
                    Fields.Add(JsonNamingPolicy.CamelCase.ConvertName(property.Name), field);
                }
            }
        }

        /// <summary>
        /// The fields behind the properties, by the names in the text. To set a property itself by reflection, the
        /// runtime would compile a method for it.
        /// </summary>
        public Dictionary<string, FieldInfo> Fields { get; } = [];

        private static bool IsIgnored(PropertyInfo property) =>
            property.IsDefined(typeof(JsonIgnoreAttribute), inherit: false)
            && property.GetCustomAttribute<JsonIgnoreAttribute>()!.Condition == JsonIgnoreCondition.Always;

        public object Create() => _constructor?.Invoke(_defaults) ?? Activator.CreateInstance(_type)!;
    }
}
