/** The switch that turns the summary e-mails off; each of them names it. */
export const INTAKE_REPLY_SETTING_LABEL = 'Email me a summary of forwarded receipts';
