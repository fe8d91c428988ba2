using System;
using System.Collections.Generic;
using System.Collections.Immutable;
using Kesh.Client.Ui.Roles;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators;

/// <summary>
/// Checks the numbers in the enumerations of roles and windows. The number of a new member must be calculated from its
/// name, so that it stays the same when other members are added. The error message shows the right number.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class StableNumberAnalyzer : DiagnosticAnalyzer
{
    private const string Roles = "Kesh.Client.Ui.Roles";
    private const string Screens = "ScreenType";

    /// <summary>
    /// Highest consecutive number in each enumeration, where some members are simply numbered 0, 1, 2 and so on. It is
    /// 0 for enumerations that aren't listed.
    /// </summary>
    private static readonly ImmutableDictionary<string, int> LastCounted = new (string Kind, int Number)[]
    {
        ("ScreenType", 37), ("ButtonRole", 53), ("TextRole", 59), ("ImageRole", 21), ("StateRole", 88), ("ContainerRole", 17), ("InnerRefRole", 7),
        ("ObjectRole", 30), ("ScrollerItemRole", 2), ("ToggleRole", 1), ("SliderRole", 5), ("AnimatorRole", 3),
    }.ToImmutableDictionary(static entry => entry.Kind, static entry => entry.Number);

    /// <summary>Gaps in the consecutive numbers. No member may use them.</summary>
    private static readonly ImmutableHashSet<(string Kind, int Number)> Holes =
        ImmutableHashSet.Create(("ButtonRole", 12), ("ImageRole", 16), ("ImageRole", 17));

    /// <summary>
    /// Older members whose numbers are neither consecutive nor hashes of their names. They keep their numbers.
    /// </summary>
    private static readonly ImmutableHashSet<string> OwnNumbers = """
        ScreenType.PopupLike ScreenType.Waiting ScreenType.Leaders ScreenType.CardPopupWithTopPanel ScreenType.Testify
        ScreenType.FightRewardsDuel ScreenType.MainLoadingSplashScreen ScreenType.FightRewardsCoop
        ScreenType.LeadersRewardsList ButtonRole.ChoiceCancel ButtonRole.TeamReady ButtonRole.Purchase ButtonRole.MoreInfo
        ButtonRole.TeamGo ButtonRole.Profile ButtonRole.OpenMessage ButtonRole.Item ButtonRole.Challenge ButtonRole.Mail
        ButtonRole.Skip ButtonRole.Settings TextRole.LootboxRarity TextRole.SecondOpponentLevel TextRole.Counter1
        TextRole.Gems ImageRole.XImage StateRole.Shake StateRole.ChallengeCompleted StateRole.MessageGiftClosed StateRole.Jump
        StateRole.Init StateRole.ShowSocialButton StateRole.ArrowLeft StateRole.Purchased StateRole.Waiting StateRole.EventPoints
        StateRole.ArrowRight StateRole.StartBonusSelection StateRole.Challenge StateRole.SignWithApple
        StateRole.ChallengePrevNotCompleted ContainerRole.LeftItems ContainerRole.BannersContainer
        ContainerRole.LootboxRewards ContainerRole.ChallengeItems ContainerRole.RightItems InnerRefRole.Challenge
        InnerRefRole.SignWithApple ObjectRole.StatAbility ColorRole.LightViolet DropdownRole.Language ScrollerRole.Modules
        """.Split([' ', '\n', '\r'], StringSplitOptions.RemoveEmptyEntries).ToImmutableHashSet();

    private static readonly DiagnosticDescriptor WrongNumber = new(
        "KESH003",
        "Not the number that the name gives",
        "{0}.{1} has the number {2}. If it is new, write {1} = {3}; if it isn't, a new member before it lacks its number.",
        "Structure",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics { get; } = ImmutableArray.Create(WrongNumber);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSymbolAction(static symbol => Check(symbol, (INamedTypeSymbol)symbol.Symbol), SymbolKind.NamedType);
    }

    private static void Check(SymbolAnalysisContext context, INamedTypeSymbol kind)
    {
        if (kind.TypeKind != TypeKind.Enum || (kind.ContainingNamespace.ToDisplayString() != Roles && kind.ToDisplayString() != Screens))
        {
            return;
        }

        var lastCounted = LastCounted.GetValueOrDefault(kind.Name);
        var taken = new HashSet<int>();
        foreach (var member in kind.GetMembers())
        {
            if (member is IFieldSymbol { ConstantValue: int number }
                && (!taken.Add(number) || number < 0 || number > lastCounted || Holes.Contains((kind.Name, number)))
                && number != StableName.Hash(member.Name) && !OwnNumbers.Contains($"{kind.Name}.{member.Name}"))
            {
                context.ReportDiagnostic(Diagnostic.Create(
                    WrongNumber, member.Locations[0], kind.Name, member.Name, number, StableName.Hash(member.Name)));
            }
        }
    }
}
