using System.Globalization;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>A scripted test, which consists of steps.</summary>
public sealed class TestifyCase
{
    public string Name { get; set; } = "";

    public List<TestifyStep> Steps { get; set; } = [];

    /// <summary>Index of the current step; -1 during the steps that come before the test.</summary>
    internal int CurrentStepIndex { get; private set; }

    /// <summary>
    /// Runs the steps and records failures. After a failed step, the next one follows. An exception ends the test.
    /// </summary>
    /// <param name="predCase">A test whose steps run first.</param>
    /// <param name="pairs">Texts and ids by alias.</param>
    /// <param name="caseWrap">Receives the result.</param>
    /// <param name="stop">Cancelled when the test has taken too long.</param>
    internal async Task Run(TestifyCase? predCase, TestifyDictionary? pairs, TestifyCaseWrap caseWrap, CancellationToken stop)
    {
        CurrentStepIndex = -1;
        try
        {
            for (var i = 0; i < predCase?.Steps.Count; i++)
            {
                await RunStep(predCase.Steps[i], i, pairs, caseWrap, stop);
            }

            for (var i = 0; i < Steps.Count; i++)
            {
                CurrentStepIndex = i;
                await RunStep(Steps[i], i, pairs, caseWrap, stop);
            }
        }
        catch (Exception error) when (!stop.IsCancellationRequested)
        {
            Log.Error($"#testify# {Name} broke off: {(error is CommandRefused ? error.Message : error)}");
            caseWrap.Error += $"{Name} Error at step {CurrentStepIndex}: \"{error.Message}\" \n";
            return;
        }

        caseWrap.Success = $"{Name} - All steps passed!\n";
    }

    internal static string GetTextOrValueByAlias(TestifyStep step, string text, TestifyDictionary? pairs) =>
        step.IsAlias && pairs?.Pairs.TryGetValue(text, out var value) == true ? value : text;

    internal static int GetIdByAlias(TestifyStep step, int id, string alias, TestifyDictionary? pairs)
    {
        if (!step.IsAlias)
        {
            return id;
        }

        if (int.TryParse(GetTextOrValueByAlias(step, alias, pairs), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var found))
        {
            return found;
        }

        Log.Error($"Can't find id by alias {alias} for step {step.Type}");
        return 0;
    }

    private async Task RunStep(TestifyStep step, int index, TestifyDictionary? pairs, TestifyCaseWrap caseWrap, CancellationToken stop)
    {
        stop.ThrowIfCancellationRequested();
        if (step is { Type: StepType.RunCase, Case: { } other })
        {
            for (var i = 0; i < step.Count; i++)
            {
                var nested = new TestifyCaseWrap { Case = other };
                await other.Run(null, pairs, nested, stop);
                caseWrap.Error += nested.Error;
            }
        }
        else if (await new StepActions(step, pairs, stop).Run() is { } failure)
        {
            var text = $"{Name} Error at step {index}: \"{failure}\" \n";
            caseWrap.Error += text;
            Log.Error($"#testify# {text.TrimEnd()}");
        }

        await Waits.WaitOneFrame(stop);
    }
}
