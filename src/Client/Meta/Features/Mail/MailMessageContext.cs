using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>The letter that the window shows.</summary>
public sealed record MailMessageContext(MailInfo Letter);
