/** Wages paid from a drawer that the owner has to look at: why they were marked, how the amount came about, what is left. */
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { type Cents, fromCents, type Pesos, sumCents, toCents } from '@/common/money/cents';
import { numberOrZero, numberOrNull, textOrNull } from '@/common/powersync/row-values';
import { parseJsonList } from '@/common/powersync/rows';
import { parseAdjustmentEntry } from '@/common/rules/payroll/day-adjustments';
import { reviewFlagsKey } from '@/common/rules/payroll/wage-rules';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { compareTexts } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { employeePaymentsService, type PayoutReviewBody } from './employee-payments-service';
import { personFullNameSql } from './payment-reads';

/** The marks of the server. One without a label shows as it is. */
export const PAYOUT_REVIEW_FLAG_LABELS: Readonly<Record<string, string>> = {
  turno_firmado: 'Llegó con el turno ya firmado',
  sin_turno: 'Sin turno: el efectivo no se asentó en ningún corte',
  turno_otra_sede: 'El turno es de otra sede',
  turno_ajeno: 'El turno es de otro cajero',
  empleado_inactivo: 'El empleado está inactivo o dado de baja',
  empleado_desconocido: 'Empleado desconocido',
  puesto_no_pagable: 'Su puesto no se paga desde caja',
  posible_doble_pago: 'Posible doble pago',
  sin_motivo: 'Difiere del sugerido sin motivo',
  con_motivo: 'Difiere del sugerido con motivo',
  excede_efectivo: 'Salió más de lo que esperaba el cajón',
  importe_invalido: 'Importe inválido',
  periodo_invalido: 'Periodo inválido',
  sin_permiso: 'Lo pagó alguien sin el permiso «Pagar sueldos desde caja»',
  incluye_ajuste: 'Incluye un ajuste de días ya pagados',
  ajuste_invalido: 'Ajuste inválido',
  posible_doble_ajuste: 'Posible doble ajuste',
  ajuste_dia_solapado: 'Ajusta un día que ya cubre otro pago',
  ajuste_tras_sobrepago: 'Ajusta un pago que ya se había pagado de más',
  ajuste_descartado: 'Se acordó no pagar un día ya pagado',
  movimiento_duplicado: 'La salida de caja ya existía',
};

/** A correction of a day that an earlier wage paid. */
interface Correction {
  d: DayString;
  /** Paid minutes before and after. */
  m_from: number;
  m_to: number;
  /**
   * What the correction changed, c_to minus c_from, so it can be negative: a day lowered from
   * 20,000 to 15,000 cents gives -5,000.
   */
  cents: Cents;
  /** The server didn't recognise it. */
  invalido: boolean;
}

/**
 * All amounts here are in cents. When semana is known, total equals semana plus the corrections
 * plus diferencia, for example 150,000 = 120,000 + 20,000 + 10,000. The discarded entries stay
 * outside that sum.
 */
export interface PayoutBreakdown {
  /** What the attendance gave; null when it wasn't saved. */
  semana: Cents | null;
  correcciones: Correction[];
  /** Agreed never to be paid. */
  descartados: (Correction & { motivo: string | null })[];
  /** What neither attendance nor corrections explain. */
  diferencia: Cents | null;
  motivo: string | null;
  total: Cents;
}

/**
 * The amounts of the item itself are in pesos, but those inside desglose are in cents. Convert
 * before comparing one with the other.
 */
export interface PayoutReviewItem {
  id: string;
  employeeName: string | null;
  periodStart: string;
  periodEnd: string;
  /** What was agreed. */
  totalAmount: Pesos;
  /** What left the drawer. */
  cashAmount: Pesos;
  paidAt: string | null;
  /** Its payroll payment was cancelled. */
  voidedAt: string | null;
  cashierName: string | null;
  flags: string[];
  desglose: PayoutBreakdown;
}

/** A wage of which a part is still owed. */
export interface PartiallyPaidItem {
  id: string;
  employeeName: string | null;
  periodStart: string;
  periodEnd: string;
  netAmount: Pesos;
  paidAmount: Pesos;
  /**
   * Never negative: a wage paid beyond its net leaves 0.
   */
  pendiente: Pesos;
  cashierName: string | null;
}

/**
 * Expects the payout under the alias p, and brings in s, su and pu. These are left joins, so a
 * payout without a register session keeps its row. Both queries below insert this text, and
 * CASHIER_SQL works only beside it.
 */
const CASHIER_JOINS = `
  LEFT JOIN cash_register_sessions s ON s.id = p.session_id
  LEFT JOIN "USERS" su ON su.id = s.user_id
  LEFT JOIN "USERS" pu ON pu.id = p.user_id`;
/**
 * The user of the register session comes first; the user stored on the payout itself is taken only
 * when the session yields no name.
 */
const CASHIER_SQL = `COALESCE(${personFullNameSql('su')}, ${personFullNameSql('pu')})`;

/** One parameter: the gym. */
export const PAYOUT_REVIEW_QUERY_SQL = `
  SELECT p.id, p.employee_id, p.period_start, p.period_end, p.total_amount, p.cash_amount, p.paid_at, p.voided_at,
    r.flags, p.suggested_amount, p.adjustments, p.difference_reason, ${CASHIER_SQL} AS cashier_name,
    ${personFullNameSql('eu')} AS employee_name
  FROM cash_payroll_payout_reviews r JOIN cash_payroll_payouts p ON p.id = r.id AND +p.deleted_at IS NULL ${CASHIER_JOINS}
  LEFT JOIN "EMPLOYEES" e ON e.id = p.employee_id
  LEFT JOIN "USERS" eu ON eu.id = e.user_id
  WHERE r.reviewed_at IS NULL AND r.gym_id = ? AND TRIM(r.flags) NOT IN ('', '[]')
  ORDER BY ${expresionDeInstante('p.paid_at', 'DESC')}, p.id`;

/** One parameter: the gym. The cashier is named only while nobody else has paid a part. */
export const PARTIALLY_PAID_QUERY_SQL = `
  SELECT ep.id, ep.employee_id, ep.period_start, ep.period_end, ep.net_amount, ep.paid_amount,
    ${personFullNameSql('eu')} AS employee_name,
    (SELECT ${CASHIER_SQL} FROM cash_payroll_payouts p ${CASHIER_JOINS}
     WHERE p.employee_payment_id = ep.id AND +p.deleted_at IS NULL AND round(ep.paid_amount - p.cash_amount, 2) <= 0
     ORDER BY (p.voided_at IS NULL) DESC, ${expresionDeInstante('p.paid_at', 'DESC')} LIMIT 1) AS cashier_name
  FROM employee_payments ep
  LEFT JOIN "EMPLOYEES" e ON e.id = ep.employee_id
  LEFT JOIN "USERS" eu ON eu.id = e.user_id
  WHERE ep.status = 'PARTIALLY_PAID' AND +ep.gym_id = ? AND +ep.deleted_at IS NULL
  ORDER BY ep.period_end DESC, ep.id`;

/**
 * Text that isn't a JSON list, or null, gives an empty list, and items that aren't strings are
 * left out. A bare turno_ajeno without brackets therefore counts as no mark at all.
 */
export const parseReviewFlags = (text: unknown): string[] =>
  parseJsonList<unknown>(text).filter((flag) => typeof flag === 'string');

/**
 * Splits a wage into what can be explained and the rest. With a total of 1500.00, a suggestion of
 * 1200.00 and one valid correction of 20,000 cents, the unexplained part is 150,000 - 120,000 -
 * 20,000 = 10,000 cents.
 */
export function buildPayoutBreakdown(row: SqlRow): PayoutBreakdown {
  const entries = parseJsonList<{ invalido?: unknown } | null>(row.adjustments)
    .flatMap((raw) => {
      const entry = parseAdjustmentEntry(raw);
      // An entry that can't be parsed is dropped, so its money ends up in diferencia. One that the
      // server marked as invalid is kept with its flag and still counts in the sum. Only a literal
      // true sets that flag.
      return entry ? [{ ...entry, cents: entry.c_to - entry.c_from, invalido: raw?.invalido === true }] : [];
    })
    .toSorted((a, b) => compareTexts(a.d, b.d));
  // Picks the five fields by name, so that the stored entry's other fields, such as c_from and
  // descartado, don't reach the result.
  const correctionOf = ({ d, m_from, m_to, cents, invalido }: Correction): Correction => ({
    d,
    m_from,
    m_to,
    cents,
    invalido,
  });
  // The entries were sorted by day before this split, so both lists come out in the order of the
  // calendar.
  const correcciones = entries.filter(({ descartado }) => !descartado).map(correctionOf);
  const total = toCents(numberOrZero(row.total_amount));
  const suggested = numberOrNull(row.suggested_amount);
  // A missing suggestion has to stay null. Read as zero, it would turn the whole wage into an
  // unexplained difference.
  const semana = suggested === null ? null : toCents(suggested);
  return {
    semana,
    correcciones,
    descartados: entries
      .filter(({ descartado }) => descartado)
      .map((entry) => ({ ...correctionOf(entry), motivo: entry.motivo ?? null })),
    diferencia: semana === null ? null : total - semana - sumCents(correcciones.map(({ cents }) => cents)),
    motivo: textOrNull(row.difference_reason)?.trim() ?? null,
    total,
  };
}

/**
 * A missing date becomes an empty string, since the items declare both dates as plain strings.
 */
const periodOf = (row: SqlRow) => ({
  periodStart: textOrNull(row.period_start) ?? '',
  periodEnd: textOrNull(row.period_end) ?? '',
});

/**
 * Reads the columns of PAYOUT_REVIEW_QUERY_SQL by name. The breakdown takes suggested_amount,
 * adjustments and difference_reason from the same row, so these must stay in the SELECT although
 * no field of the item carries their names.
 */
export const mapPayoutReviewRow = (row: SqlRow): PayoutReviewItem => ({
  id: String(row.id),
  employeeName: textOrNull(row.employee_name),
  ...periodOf(row),
  totalAmount: numberOrZero(row.total_amount),
  cashAmount: numberOrZero(row.cash_amount),
  paidAt: textOrNull(row.paid_at),
  voidedAt: textOrNull(row.voided_at),
  cashierName: textOrNull(row.cashier_name),
  flags: parseReviewFlags(row.flags),
  desglose: buildPayoutBreakdown(row),
});

/**
 * Subtracts in whole cents to avoid the rounding errors of decimals: 500 net with 200.1 paid gives
 * 50,000 - 20,010 = 29,990 cents, which is 299.9 pesos.
 */
export function mapPartiallyPaidRow(row: SqlRow): PartiallyPaidItem {
  const [netAmount, paidAmount] = [numberOrZero(row.net_amount), numberOrZero(row.paid_amount)];
  return {
    id: String(row.id),
    employeeName: textOrNull(row.employee_name),
    ...periodOf(row),
    netAmount,
    paidAmount,
    pendiente: fromCents(Math.max(0, toCents(netAmount) - toCents(paidAmount))),
    cashierName: textOrNull(row.cashier_name),
  };
}

/**
 * A note of blanks only is left out of the body altogether, because spreading an empty string adds
 * no property.
 */
export function buildPayoutReviewBody(flags: readonly string[], note: string): PayoutReviewBody {
  const text = note.trim();
  return { flags: [...flags], ...(text && { note: text }) };
}

/** After a "cambio", marking waits until the replica brings other marks than those that were sent. */
export const reviewFlagsChanged = (sentKey: string | undefined, current: readonly string[]) => ({
  aviso: sentKey !== undefined,
  puedeMarcar: sentKey !== reviewFlagsKey(current),
});

interface ReviewInput {
  payoutId: string;
  body: PayoutReviewBody;
}

export function useMarkPayoutReviewed() {
  const action = useServerAction<ReviewInput, unknown>({
    send: ({ payoutId, body }, key) => employeePaymentsService.marcarPayoutRevisado(payoutId, body, key),
    key: 'kept',
    // The target covers the payout, the marks and the note, so a changed note counts as another
    // request than the one before it.
    targetOf: (input) => JSON.stringify(input),
    failure: 'No se pudo marcar como revisado',
    mayHaveHappened: 'sí se haya marcado como revisado',
  });
  /** "cambio": other marks came, or somebody reviewed it, since the reviewer opened it. */
  async function mutateAsync(input: ReviewInput): Promise<'revisado' | 'cambio'> {
    try {
      await action.mutateAsync(input);
      return 'revisado';
    } catch (error) {
      // Only a 409 from the server means that the review is out of date, and the caller gets that
      // as a normal result. Any other failure is thrown again and must be handled as an error.
      if (!(error instanceof ErrorDelServidor) || error.status !== 409) throw error;
      return 'cambio';
    }
  }
  // The order matters: the wrapper has to come after the spread in order to replace the action's
  // own mutateAsync.
  return { ...action, mutateAsync };
}
