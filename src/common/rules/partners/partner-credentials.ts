/** What a partner application may be allowed to do with the integration API, and where it may receive webhooks. */

export const PARTNER_SCOPE_LABELS = {
  'read:membership': 'Membresías (planes activos, estado)',
  'read:attendance': 'Asistencia (check-ins)',
  'read:trainers': 'Entrenadores',
  'read:classes': 'Clases grupales',
  'read:appointments': 'Citas del socio',
  'read:class_attendance': 'Asistencia a clases',
  'read:occupancy': 'Afluencia (conteos por hora, sin datos de socios)',
  'write:document_signing': 'Firma de documentos (pedir la firma desde la app del socio)',
} as const;

export type PartnerScope = keyof typeof PARTNER_SCOPE_LABELS;

/** In the order in which they are offered. */
export const PARTNER_SCOPES = Object.keys(PARTNER_SCOPE_LABELS) as [PartnerScope, ...PartnerScope[]];

export const LONGEST_PARTNER_NAME = 120;

/** For a trimmed address. */
export const isWebhookUrl = (text: string): boolean => /^https?:\/\/\S+$/i.test(text);
