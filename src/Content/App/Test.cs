/*
 * Tries out a list whose items each hold one of two kinds of record, where the second kind nests a
 * list of the first.
 */
namespace Kesh.Content.App;

/// <summary>A template for experiments. Nothing in the game uses its records.</summary>
[DictionaryTemplate(27, "test", "Tests", "тестовый шаблон"), Titled]
public sealed partial class Test : ContentEntity
{
    public List<BundleChoiceItem> Bundle;

    public sealed partial class BundleChoiceItem : ChoiceItem
    {
        /// <summary>
        /// The name in a Variant selects the class: "one" gives a record with a single Value,
        /// "valueA" one with a list of such records in Counts.
        /// </summary>
        [Union("TestReward"), Inline]
        [Variant<SomeStrangeStruct>("one"), Variant<Struct1>("valueA")]
        public ContentEntity? Bundle;

        public sealed partial class SomeStrangeStruct : ContentEntity
        {
            public int Value;
        }

        public sealed partial class Struct1 : ContentEntity
        {
            public List<SomeStrangeStruct> Counts;
        }
    }
}
