using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>The letter to show in <see cref="MailMessageWindow"/>.</summary>
public sealed record MailMessageContext(MailInfo Letter);
