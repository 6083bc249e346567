/** Who already has a portal account, and who of the gym could use theirs. */
import { useRecord, useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { EMAIL_SHAPE } from '@/common/text/email';
import type { PortalKind } from './portal-texts';

/** Where the accounts of the other kind are. */
const OTHER_KIND: Record<PortalKind, string> = { mantenimiento: 'suppliers', productos: 'maintenance_providers' };

export const isPortalEmail = (email: string): boolean => EMAIL_SHAPE.test(email.trim());

export type PortalAccount = { estado: 'nueva' | 'buscando' } | { estado: 'existente'; nombre: string };

export function usePortalAccountByEmail(kind: PortalKind, email: string, { enabled = true } = {}): PortalAccount {
  const address = email.trim().toLowerCase();
  const isSought = enabled && isPortalEmail(address);
  const { data, isLoading } = useRecord<{ name: string }>(
    ['maintenance', 'cuentaDelPortal', kind, address],
    `SELECT name FROM ${OTHER_KIND[kind]} WHERE deleted_at IS NULL AND user_id IS NOT NULL AND directory_id IS NULL
       AND lower(trim(email)) = ? ORDER BY name LIMIT 1`,
    [address],
    { enabled: isSought },
  );
  if (isSought && isLoading) return { estado: 'buscando' };
  return isSought && data ? { estado: 'existente', nombre: data.name } : { estado: 'nueva' };
}

/**
 * What the holder of an account signs in with; null when this computer doesn't hold it. The provider's own e-mail is
 * only where to write to them.
 */
export function usePortalUserEmail(userId: string | null): string | null {
  const { data } = useRecord<{ email: string | null }>(
    ['maintenance', 'usuarioDelPortal', userId],
    'SELECT email FROM "USERS" WHERE id = ? AND deleted_at IS NULL',
    [userId],
    { enabled: userId !== null },
  );
  return data?.email || null;
}

export interface PortalStaff {
  id: string;
  name: string;
  lastName: string | null;
  email: string;
}

export const useStaffForPortal = (enabled: boolean) =>
  useRows<PortalStaff>(
    ['maintenance', 'staffForPortal'],
    `SELECT id, name, last_name, email FROM "USERS" WHERE deleted_at IS NULL AND is_active = 1 AND email > ''
       AND id IN (SELECT user_id FROM "EMPLOYEES" WHERE deleted_at IS NULL) ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    { enabled },
  );
