/** A cash session: one cashier's turn at a drawer, from the cash it starts with to the cash counted at its end. */
import type { SqlRow } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { CashSessionStatus } from '@main/powersync/tables/enums';
import type { CashRegisterSession as StoredSession } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

/** The only drawer that the desk opens. */
export const MAIN_REGISTER_ID = 'MAIN-REGISTER';

/** To stand alone, as in a badge. */
export const SESSION_STATUS_LABELS: Record<CashSessionStatus, string> = {
  OPEN: 'Activa',
  PAUSED: 'Pausada',
  CLOSED: 'Cerrada',
  RECONCILED: 'Reconciliada',
};

/** To go inside a sentence. */
export const SESSION_STATUS_WORDS: Record<CashSessionStatus, string> = {
  OPEN: 'activa',
  PAUSED: 'pausada',
  CLOSED: 'cerrada',
  RECONCILED: 'reconciliada',
};

/** While it can't be told whether a drawer is open, which isn't the same as a closed one. */
export const UNREAD_SESSION =
  'No se pudo leer el corte de caja. Espera un momento o usa «Reintentar», arriba, y vuelve a intentarlo.';

export interface CashRegisterSession extends StoredSession {
  /** Null while the person isn't on this computer. */
  user: { id: string; name: string | null; email: string } | null;
  branch: { id: string; name: string } | null;
}

/** `s` is the session. */
export const CASH_SESSION_SELECT_SQL = `
  SELECT s.*, u.name AS opener_name, u.email AS opener_email, b.name AS branch_name
  FROM cash_register_sessions s
  LEFT JOIN "USERS" u ON u.id = s.user_id AND u.deleted_at IS NULL
  LEFT JOIN "BRANCHES" b ON b.id = s.branch_id AND b.deleted_at IS NULL`;

export function cashSessionOf(row: SqlRow): CashRegisterSession {
  const session = recordOf(cashRegisterSessions, row);
  const [name, email, branchName] = [row.opener_name, row.opener_email, row.branch_name] as (string | null)[];
  return {
    ...session,
    // Rows of the server don't carry the flag.
    isSynced: row.is_synced !== 0,
    user: name || email ? { id: session.userId, name: name ?? null, email: email ?? '' } : null,
    branch: branchName ? { id: session.branchId, name: branchName } : null,
  };
}

export const ownerNameOf = ({ user }: Pick<CashRegisterSession, 'user'>): string =>
  user?.name?.trim() || 'otra persona';

/** Whose drawer it is; null for the user's own. */
export const colleagueOf = (
  session: CashRegisterSession | null | undefined,
  userId: string | undefined,
): string | null => (session && session.userId !== userId ? ownerNameOf(session) : null);

/** Until then the server may still refuse the session. */
export const isNotYetSynced = ({ isSynced }: Pick<CashRegisterSession, 'isSynced'>): boolean => !isSynced;
