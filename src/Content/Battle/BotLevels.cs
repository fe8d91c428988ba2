/*
 * Holds titled difficulty records for bots, each with a number that has no declared limits.
 */
namespace Kesh.Content.Battle;

[DictionaryTemplate(9, "botLevels", "BotLevels", "Боты: Уровни сложности"), Titled]
public sealed partial class BotLevels : ContentEntity
{
    public int Difficulty;
}
