import { z } from 'zod';

export const MAX_TRUSTED_SENDERS = 200;
export const MAX_FORWARDING_ADDRESSES = 10;
/** Of an e-mail address or a domain. */
export const MAX_ADDRESS_LENGTH = 254;
export const VERIFICATION_TOKEN_MAX_LENGTH = 128;

const AddressSchema = z.string().max(MAX_ADDRESS_LENGTH);

/**
 * One that the server names. It stands on the screen as the user's own, where the server could
 * otherwise write a sentence of its choice. Some characters look like blanks and are none.
 */
export const NamedAddressSchema = AddressSchema.regex(/^[!-~]*$/, 'must hold no blanks');

/** What the server knows of this device's account. */
export const MeResponseSchema = z.object({
  userId: z.string(),
  /** Where the user forwards receipts. */
  inboxAddress: NamedAddressSchema,
  /** The domains whose e-mails the server accepts. */
  trustedSenders: z.array(NamedAddressSchema),
  /** All addresses from which the user forwards, the pending ones among them. */
  forwardingAddresses: z.array(NamedAddressSchema),
  /** Those whose confirmation link nobody has opened yet. */
  pendingForwardingAddresses: z.array(NamedAddressSchema),
  aiConsent: z.boolean(),
  /** Whether the server answers a forwarded e-mail with a summary. */
  intakeSummaryEmails: z.boolean().default(true),
});
export type MeResponse = z.infer<typeof MeResponseSchema>;

export const TrustedSendersRequestSchema = z.object({
  domains: z.array(AddressSchema).max(MAX_TRUSTED_SENDERS),
});

export const TrustedSendersResponseSchema = MeResponseSchema.pick({ trustedSenders: true });

export const ForwardingAddressesRequestSchema = z.object({
  addresses: z.array(AddressSchema).max(MAX_FORWARDING_ADDRESSES),
});

export const ForwardingAddressesResponseSchema = MeResponseSchema.pick({
  forwardingAddresses: true,
  pendingForwardingAddresses: true,
});

export const ResendForwardingRequestSchema = z.object({
  address: AddressSchema.trim().toLowerCase(),
});

export const ResendForwardingResponseSchema = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['sent', 'already_confirmed']) }),
  z.object({ status: z.literal('throttled'), retryAt: z.string() }),
]);
export type ResendForwardingResponse = z.infer<typeof ResendForwardingResponseSchema>;

/** What the link in a confirmation e-mail brings to the server. */
export const ForwardingVerificationInputSchema = z.object({
  token: z.string().min(1).max(VERIFICATION_TOKEN_MAX_LENGTH),
});

export const AiConsentRequestSchema = z.object({ enabled: z.boolean() });
export const AiConsentResponseSchema = MeResponseSchema.pick({ aiConsent: true });

export const IntakeSummaryEmailsRequestSchema = z.object({ enabled: z.boolean() });
export const IntakeSummaryEmailsResponseSchema = z.object({ intakeSummaryEmails: z.boolean() });
