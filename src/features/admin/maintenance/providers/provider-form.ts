/** What the form of a technician holds, what it still lacks, and what is saved of it. */
import { z } from 'zod';
import { isLongEnough } from '@/common/rules/people/password-length';
import { phoneDigits } from '@/common/text/phone';
import type { MaintenanceProvider } from '@main/powersync/tables/row-types';

/**
 * Name and email are judged trimmed but kept as typed; trimmedProvider does the cutting on save. A
 * blank email passes, since it is optional here. The phone is measured in characters, while
 * providerFormHint counts digits: "55 1234 56" has 10 characters but 8 digits, and the hint
 * catches it.
 */
export const providerFormSchema = z.object({
  name: z.string().refine((name) => name.trim().length >= 2, { message: 'El nombre debe tener al menos 2 caracteres' }),
  company: z.string(),
  phone: z.string().min(10, 'Se necesita un teléfono para poder avisar por WhatsApp'),
  email: z.string().refine((email) => email.trim() === '' || z.email().safeParse(email.trim()).success, {
    message: 'Correo inválido',
  }),
  specialty: z.string(),
  notes: z.string(),
  isActive: z.boolean(),
});

export type ProviderValues = z.infer<typeof providerFormSchema>;

/**
 * Inputs need strings, so null and absent values become ''. For isActive, ?? keeps a stored false
 * and gives true to a new provider.
 */
export const valuesOfProvider = (provider?: MaintenanceProvider): ProviderValues => ({
  name: provider?.name ?? '',
  company: provider?.company ?? '',
  phone: provider?.phone ?? '',
  email: provider?.email ?? '',
  specialty: provider?.specialty ?? '',
  notes: provider?.notes ?? '',
  isActive: provider?.isActive ?? true,
});

const TEXTS = ['name', 'company', 'phone', 'email', 'specialty', 'notes'] as const;

/**
 * Returns a copy with the trimmed texts laid over the originals; isActive isn't in TEXTS and
 * passes unchanged.
 */
export const trimmedProvider = (values: ProviderValues): ProviderValues => ({
  ...values,
  ...Object.fromEntries(TEXTS.map((field) => [field, values[field].trim()])),
});

interface TypedAccess {
  access: boolean;
  email: string;
  password: string;
  /**
   * When true the password isn't checked, because the person keeps the one they have.
   */
  cuentaExistente: boolean;
}

/** Why it can't be saved yet; null when nothing is missing. */
export function providerFormHint(name: string, phone: string, typed: TypedAccess): string | null {
  // Each entry is either its text or false, and the filter leaves the texts. A one-letter name
  // with no phone gives "Faltan el nombre y el teléfono."; a lone gap uses "Falta".
  const missing = [
    name.trim().length < 2 && 'el nombre',
    phoneDigits(phone).length < 10 && 'el teléfono',
    typed.access && typed.email.trim() === '' && 'el correo (su usuario del portal)',
  ].filter((item) => item !== false);
  if (missing.length > 0) return `${missing.length === 1 ? 'Falta' : 'Faltan'} ${missing.join(' y ')}.`;
  // Reached when nothing is missing, so the length of the password is mentioned last.
  if (typed.access && !typed.cuentaExistente && !isLongEnough(typed.password))
    return 'La contraseña temporal debe tener al menos 8 caracteres.';
  return null;
}
