/** The roles that a template addresses, as they are stored and named. */
import { parseJsonList } from '@/common/powersync/rows';
import { canonicalText } from '@/common/rules/notices/placeholders';
import { capitalized } from '@/common/text/words';

/**
 * `branch_manager` passes; `a-b`, capitals and an empty text do not.
 */
export const ROLE_KEY_PATTERN = /^[a-z0-9_]{1,50}$/;
const MAX_TARGET_ROLES = 20;

const KNOWN_ROLE_LABELS: ReadonlyMap<string, string> = new Map([
  ['member', 'Socio'],
  ['trainer', 'Entrenador'],
  ['receptionist', 'Recepcionista'],
  ['branch_manager', 'Gerente de sucursal'],
  ['gym_admin', 'Administrador del gimnasio'],
  ['accountant', 'Contador'],
  ['sales_representative', 'Representante de ventas'],
  ['super_admin', 'Super Administrador'],
]);

/**
 * Falls back from the known names to the key's own words and then to the raw key: `area_humeda`
 * reads "Area humeda", while `__` leaves no words and is shown as it stands.
 */
export function roleLabel(key: string): string {
  const words = key.replaceAll('_', ' ').trim();
  return KNOWN_ROLE_LABELS.get(key) ?? (capitalized(words) || key);
}

/** Takes the stored JSON text or a list. Anything else addresses everyone. */
export function parseRoleKeys(stored: unknown): string[] {
  const list = parseJsonList<unknown>(stored);
  // Lower case comes before the `Set`, so " Trainer " and "trainer" end as one key. Items that are
  // not text are dropped.
  const keys = list.filter((item) => typeof item === 'string').map((key) => key.trim().toLowerCase());
  return [...new Set(keys.filter(Boolean))];
}

export function serializeRoleKeys(keys: readonly string[]): string | null {
  // Validated before the cut to twenty, so a rejected key takes no place.
  const valid = parseRoleKeys(keys).filter((key) => ROLE_KEY_PATTERN.test(key));
  return valid.length > 0 ? JSON.stringify(valid.slice(0, MAX_TARGET_ROLES)) : null;
}

/**
 * Trimmed first, so outer blanks leave no underscores.
 */
export const roleKeySlug = (label: string): string => canonicalText(label).trim().replace(/\s+/g, '_');
