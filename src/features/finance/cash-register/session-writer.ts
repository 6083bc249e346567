/**
 * Records on this computer what cashiers do with their sessions, with or without a network; the upload takes it to the
 * server. What a session took in, what its drawer should hold and the difference are the server's to say.
 */
import { readGymTimeZone } from '@/common/clock/read-gym-days';
import { formatDayTime, parseDateTime } from '@/common/days/date-texts';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import type { Pesos } from '@/common/money/cents';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { errorMessageOr, failedResult, okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import type { CashSessionStatus } from '@main/powersync/tables/enums';
import type { CashRegisterSession } from '@main/powersync/tables/row-types';
import { recordOf, writeOptionsOf } from '@main/powersync/tables/rows';

const TABLE = cashRegisterSessions.name;
const WRITE_OPTIONS = writeOptionsOf(cashRegisterSessions);

export interface OpenCashSessionInput {
  registerId: string;
  userId: string;
  branchId: string;
  openingBalance: Pesos;
  openingNotes?: string | null;
}

export interface CloseCashSessionInput {
  /** What was counted in the drawer. */
  actualClosingBalance: Pesos;
  closingNotes?: string | null;
}

type Outcome = Promise<ResultEnvelope<CashRegisterSession | null, null>>;

/**
 * Looks at one branch, so an open session in another branch doesn't stand in the way, nor does a
 * paused or deleted one. Should there be several, the latest is named in the refusal.
 */
const OPEN_SESSION_OF_PERSON = `SELECT register_id, opened_at FROM ${TABLE}
  WHERE status = 'OPEN' AND deleted_at IS NULL AND user_id = ? AND branch_id = ?
  ORDER BY ${expresionDeInstante('opened_at', 'DESC')} LIMIT 1`;

/**
 * Builds the message from what is known: without a readable opening time the date is left out, and
 * the register is named just when it differs from the wanted one. The time is shown in the gym's
 * zone, not the computer's.
 */
async function refusalFor(known: SqlRow, wantedRegister: string): Promise<string> {
  const openedAt = parseDateTime(known.opened_at as string | null);
  const since = openedAt ? ` desde el ${formatDayTime(openedAt, await readGymTimeZone())}` : '';
  const register = known.register_id as string | null;
  const elsewhere = register && register !== wantedRegister ? ` (terminal «${register}»)` : '';
  return `Ya tienes un corte de caja abierto en esta sucursal${since}${elsewhere}. Ciérralo antes de abrir otro: un cajón, un responsable.`;
}

/** The upload delivers the step under its name, with `payload` as its body. */
async function takeStep(
  id: string,
  action: 'close' | 'pause' | 'resume' | 'reconcile',
  status: CashSessionStatus,
  changes: ChangesOf<typeof cashRegisterSessions> = {},
  payload: object | null = null,
): Outcome {
  const failure = `Failed to ${action} session locally`;
  try {
    // Status, columns and the pending step go into one update, so none of them can be stored
    // without the others. A step without a body keeps null as its payload, not the text "null".
    const update = buildUpdate(cashRegisterSessions, id, {
      status,
      ...changes,
      pendingWorkflowAction: action,
      pendingWorkflowPayload: payload && JSON.stringify(payload),
    });
    const written = await writeLocally([update], null, failure);
    if (!written.success) return written;
    const adapter = await getPowerSyncAdapter();
    const found = await adapter.query(`SELECT * FROM ${TABLE} WHERE id = ?`, [id]);
    // The step is taken, even where it can't be read back.
    if (!found.success) return okResult(null);
    const [row] = found.data;
    // An update that matches no row is no error in SQL, so an unknown id gets past the write and
    // is noticed here, when nothing can be read back.
    return row
      ? okResult(recordOf(cashRegisterSessions, row))
      : failedResult(`${failure}: row missing after workflow update`);
  } catch (error) {
    return failedResult(errorMessageOr(error, failure));
  }
}

/** One drawer, one person: refused while the user has another one open, and while that can't be told. */
async function openSession(input: OpenCashSessionInput): Outcome {
  const failure = 'Failed to open session locally';
  try {
    const adapter = await getPowerSyncAdapter();
    const known = await adapter.query(OPEN_SESSION_OF_PERSON, [input.userId, input.branchId]);
    if (!known.success)
      return refusedResult(
        'No se pudo comprobar si ya tienes un corte de caja abierto. Vuelve a intentarlo; si sigue fallando, reinicia Nubo Desk.',
      );
    // This refusal carries a code, which tells it apart from the one above, where the check itself
    // failed and trying again may help.
    if (known.data[0])
      return refusedResult(await refusalFor(known.data[0], input.registerId), 'BUSINESS_RULE_VIOLATION');
    // One reading of the clock, so that opening, creation and last change bear the same time.
    const now = new Date().toISOString();
    const session = {
      ...input,
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      status: 'OPEN' as const,
      openingNotes: input.openingNotes || null,
      openedAt: now,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // The empty record supplies the columns that a new session has no value for, and the session's
    // own values go over it. The caller thus gets a whole record without reading the row back.
    const opened = { ...recordOf(cashRegisterSessions, {}), ...session };
    return await writeLocally([buildInsert(TABLE, session, WRITE_OPTIONS)], opened, failure);
  } catch (error) {
    return failedResult(errorMessageOr(error, failure));
  }
}

/**
 * The opening under way, or null. The check for an open session and the insert have waits between
 * them, so two presses running side by side could both find none and open two drawers.
 */
let opening: Outcome | null = null;

export const cashRegisterSessionsLocalService = {
  /** A second press while the first is under way opens nothing more. */
  open: (input: OpenCashSessionInput): Outcome =>
    (opening ??= openSession(input).finally(() => {
      // Cleared after a refusal or failure too, or the next press would get the old answer again.
      // Until then a second caller receives the first one's result, whatever its own input was.
      opening = null;
    })),
  pause: (id: string) => takeStep(id, 'pause', 'PAUSED'),
  resume: (id: string) => takeStep(id, 'resume', 'OPEN'),

  // The count goes both into the row and into the body for the server. The closing time is set in
  // the row alone and isn't part of that body.
  close(id: string, { actualClosingBalance, closingNotes = null }: CloseCashSessionInput) {
    const count = { actualClosingBalance, closingNotes };
    return takeStep(id, 'close', 'CLOSED', { ...count, closedAt: new Date().toISOString() }, count);
  },

  // As with the close, the body holds the notes without the time, and missing notes are sent as
  // null.
  reconcile(id: string, reconciliationNotes: string | null = null) {
    const reconciledAt = new Date().toISOString();
    return takeStep(id, 'reconcile', 'RECONCILED', { reconciliationNotes, reconciledAt }, { reconciliationNotes });
  },
};
