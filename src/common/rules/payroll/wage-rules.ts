/** The checks and the texts of the screens that pay wages from the drawer. */
import { type DayString, esDiaValido } from '@/common/days/calendar-days';
import { timeOfDayInZone, twoDigits } from '@/common/days/clock-times';
import { formatDayTime, parseDateTime, SHORT_MONTHS } from '@/common/days/date-texts';
import { type Cents, maxCents, minCents, type Pesos, ZERO_CENTS } from '@/common/money/cents';
import { countOf } from '@/common/text/counts';
import { type DayAdjustmentCandidate, type PayoutAdjustmentEntry, sumAdjustmentCents } from './day-adjustments';
import type { CashPayPeriodStatus } from './wage-suggestion';

/** What the server accepts of a payout. */
export const WAGE_PAYOUT_MAX_AMOUNT_CENTS = 999_999_999_999;
export const WAGE_PAYOUT_MAX_HOURLY_RATE = 999_999_999_999;
export const WAGE_PAYOUT_MAX_TEXT_LENGTH = 5000;
export const WAGE_PAYOUT_MAX_JSON_LENGTH = 100_000;
export const WAGE_PAYOUT_MAX_BODY_BYTES = 100_000;

/** Whoever has one of these rights pays wages or runs the payroll, so reception's list doesn't offer them: nobody pays themselves. */
export const PAYS_WAGES = ['cash_payroll:read', 'payroll:create', 'payroll:update', 'payroll:delete'] as const;

/**
 * Takes zero and negative amounts too, as the limit is on the magnitude. `Number.isInteger` is
 * false for text, NaN and fractions such as 12.5, so the cast after it only meets numbers.
 */
export const isWholeCentsAmount = (cents: unknown): cents is Cents =>
  Number.isInteger(cents) && Math.abs(cents as number) <= WAGE_PAYOUT_MAX_AMOUNT_CENTS;

export const fitsTextLength = (value: unknown, length: number): boolean =>
  value == null || (typeof value === 'string' && value.length <= length);

export type WageRowAction =
  | { tipo: 'estado'; etiqueta: string; tono: 'ok' | 'aviso'; ayuda: string | null }
  | { tipo: 'pagar' }
  | { tipo: 'apagado'; motivo: string };

/**
 * The period's state decides first; salary, rights and shift matter only when it is none of the
 * three named, as with 'pagable'. Of several obstacles the first is shown: without a salary, that
 * is the reason given even while no shift is open.
 */
export function wagePayRowAction(row: {
  estado: CashPayPeriodStatus;
  monthlySalary: Pesos | null;
  hayTurno: boolean;
  veImportes: boolean;
}): WageRowAction {
  const disabled = (motivo: string): WageRowAction => ({ tipo: 'apagado', motivo });
  switch (row.estado) {
    case 'al_dia':
      return { tipo: 'estado', etiqueta: 'Al día', tono: 'ok', ayuda: null };
    case 'pendiente_en_nomina':
      return {
        tipo: 'estado',
        etiqueta: 'Pendiente en Nómina',
        tono: 'aviso',
        ayuda: 'Su último periodo está por pagar en Nómina: lo paga el dueño desde ahí.',
      };
    case 'revisar_en_nomina':
      return {
        tipo: 'estado',
        etiqueta: 'Revisar en Nómina',
        tono: 'aviso',
        ayuda: 'Lleva demasiado tiempo sin pago para pagarlo desde caja: pídele al dueño que lo revise en Nómina.',
      };
    default:
      if (!row.monthlySalary || row.monthlySalary < 0)
        return disabled('Sin sueldo capturado: pídele al dueño que lo registre en Recursos Humanos.');
      if (!row.veImportes) return disabled('No tienes acceso a los importes de los sueldos.');
      return row.hayTurno ? { tipo: 'pagar' } : disabled('Abre tu turno de caja para pagar sueldos.');
  }
}

/**
 * Drops voided payouts, then the ends that are null or no valid day, and takes the last of the
 * sorted rest. Sorting as text gives calendar order because the days are written year first. With
 * payroll up to 2025-03-15 and a voided payout up to 2025-03-20 the answer is 2025-03-15; with no
 * end left it is null.
 */
export function lastPaidPeriodEnd(employee: {
  lastPeriodEnd: string | null;
  payouts: readonly { periodEnd: string; voidedAt: string | null }[];
}): DayString | null {
  const drawerEnds = employee.payouts.filter(({ voidedAt }) => !voidedAt).map(({ periodEnd }) => periodEnd);
  return [employee.lastPeriodEnd, ...drawerEnds].filter(esDiaValido).sort().at(-1) ?? null;
}

const wholeCents = (cents: Cents): Cents => maxCents(ZERO_CENTS, Math.round(cents));

/** What the drawer pays of an amount, and what is left to the owner. */
function splitWageCash(totalCents: Cents, drawerCents: Cents): { cashCents: Cents; restoCents: Cents } {
  // Both amounts are made whole before they are compared, so the two parts add up to the total. Of
  // 150000 with 100000 in the drawer, 100000 is cash and 50000 is left; a negative drawer counts
  // as empty.
  const total = wholeCents(totalCents);
  const cashCents = minCents(total, wholeCents(drawerCents));
  return { cashCents, restoCents: total - cashCents };
}

/**
 * The suggestion plus the corrections is what is expected, and one cent off in either direction
 * needs a reason. With 280000 suggested and corrections of 5000, a payment of 285000 needs none,
 * while 280000 does.
 */
const wagePayoutNeedsReason = (payment: {
  totalCents: Cents;
  suggestedCents: Cents;
  entradas: readonly PayoutAdjustmentEntry[];
}): boolean => payment.totalCents !== payment.suggestedCents + sumAdjustmentCents(payment.entradas);

export const MAX_DIFFERENCE_REASON_LENGTH = WAGE_PAYOUT_MAX_TEXT_LENGTH;

export interface WagePaymentForm {
  /** Every read has finished. */
  listo: boolean;
  error: unknown;
  estado: CashPayPeriodStatus | null;
  sugeridoCents: Cents | null;
  /** The corrections that the payment includes, discarded ones among them. */
  entradas: readonly PayoutAdjustmentEntry[];
  montoTexto: string;
  motivo: string;
  diasPorRevisar: number;
  revisados: boolean;
  sessionId: string | null;
  /** Null until read. */
  enCajaCents: Cents | null;
  errorDelCajon: unknown;
  /** The viewer may see what the drawer holds. */
  veElCajon: boolean;
  enviando: boolean;
}

/**
 * `errores` has a key only for a field that failed. Both parts are 0 when no split could be made,
 * so 0 alone doesn't mean an empty drawer, and `totalCents` keeps a readable amount even when it
 * is refused, such as 0.
 */
export interface WagePaymentCheck {
  totalCents: Cents | null;
  cashCents: Cents;
  restoCents: Cents;
  pideMotivo: boolean;
  errores: { monto?: string; motivo?: string; revision?: string };
  bloqueo: string | null;
  puedePagar: boolean;
}

/**
 * Null stands for text that `parseAmountToCents` can't read, which is told apart from an empty
 * field. A typed "0" is readable and gets the last message; "-5" isn't, since the pattern has no
 * sign.
 */
function amountError(text: string, totalCents: Cents | null): string | undefined {
  if (totalCents === null)
    return text.trim()
      ? 'Escribe un importe válido: punto para los centavos (máximo dos) y, si quieres, coma para los miles.'
      : 'Escribe el monto a pagar.';
  return totalCents > 0 ? undefined : 'El monto debe ser mayor que cero.';
}

/**
 * Blank text fails only where a reason is needed, but the length limit holds for an unneeded
 * reason too, counted with its outer spaces.
 */
function reasonError(reason: string, isNeeded: boolean): string | undefined {
  if (isNeeded && !reason.trim()) return 'El monto no es el sugerido: explica por qué. El dueño lo verá marcado.';
  return reason.length > MAX_DIFFERENCE_REASON_LENGTH
    ? `El motivo no puede pasar de ${MAX_DIFFERENCE_REASON_LENGTH} caracteres.`
    : undefined;
}

/** The first reason why nothing can be paid now. The split must never tell a cashier what the drawer holds. */
function blockingMessage(form: WagePaymentForm, split: { cashCents: Cents; restoCents: Cents } | null): string | null {
  // Tested before `listo`, so a failed read shows its error instead of a calculation that seems to
  // go on. The drawer's two tests below keep the same order.
  if (form.error) return 'No se pudo calcular el sugerido con los datos de este equipo. Cierra y vuelve a intentarlo.';
  if (!form.listo) return 'Calculando el sugerido…';
  if (form.estado !== 'pagable' || form.sugeridoCents === null) return 'Este empleado no tiene un periodo por pagar.';
  if (!form.sessionId) return 'No hay un turno de caja abierto del que salga el efectivo.';
  if (form.errorDelCajon) return 'No se pudo leer el efectivo del cajón en este equipo. Intenta de nuevo.';
  if (form.enCajaCents === null) return 'Consultando el efectivo del cajón…';
  if (split && split.cashCents <= 0) return 'No hay efectivo en el cajón para pagar.';
  // A viewer who may see the drawer can go on and pay a part in cash; for others a shortfall ends
  // here, in words that give no figure.
  if (split && split.restoCents > 0 && !form.veElCajon)
    return 'El efectivo del cajón no alcanza para este pago. Pídele a tu encargado que lo pague.';
  return null;
}

/**
 * The text becomes cents, the cents decide on the reason and the split, and the split goes into
 * the block. Field errors and the block can stand side by side; paying takes the absence of both
 * and no sending under way.
 */
export function validateWagePayment(form: WagePaymentForm): WagePaymentCheck {
  const { sugeridoCents, entradas, enCajaCents } = form;
  const totalCents = parseAmountToCents(form.montoTexto);
  const monto = amountError(form.montoTexto, totalCents);
  // Zero is readable but not payable. As null it skips the comparison with the suggestion, so an
  // amount that is already wrong doesn't also ask for a reason.
  const payable = monto ? null : totalCents;
  const pideMotivo =
    payable !== null &&
    sugeridoCents !== null &&
    wagePayoutNeedsReason({ totalCents: payable, suggestedCents: sugeridoCents, entradas });
  const motivo = reasonError(form.motivo, pideMotivo);
  const revision = form.diasPorRevisar > 0 && !form.revisados ? 'Revisa los días marcados antes de pagar.' : undefined;
  // Null, not 0, marks an unread drawer: an empty one must yield a split, whose cash of 0 then
  // blocks the payment.
  const split = payable === null || enCajaCents === null ? null : splitWageCash(payable, enCajaCents);
  const bloqueo = blockingMessage(form, split);
  return {
    totalCents,
    cashCents: split?.cashCents ?? 0,
    restoCents: split?.restoCents ?? 0,
    pideMotivo,
    errores: { ...(monto && { monto }), ...(motivo && { motivo }), ...(revision && { revision }) },
    bloqueo,
    puedePagar: !bloqueo && !monto && !motivo && !revision && !form.enviando,
  };
}

/**
 * Either digits alone or groups of exactly three after each comma, the first group not starting
 * with 0. So "12,34" and "0,500" fail, as does "5." because a point needs one or two digits after
 * it.
 */
const AMOUNT_PATTERN = /^(\d+|[1-9]\d{0,2}(?:,\d{3})+)(?:\.(\d{1,2}))?$/;
/**
 * Twelve digits of pesos stay under 10^14 in cents, within the integers that a number holds
 * exactly. Leading zeros count as digits.
 */
const MAX_INTEGER_DIGITS = 12;

/** "1,000.5" or "$ 25"; null for what could be read in two ways, such as "12,34". */
export function parseAmountToCents(text: string): Cents | null {
  const [, whole, decimals = ''] = AMOUNT_PATTERN.exec(text.trim().replace(/^\$\s*/, '')) ?? [];
  const digits = whole?.replaceAll(',', '');
  if (!digits || digits.length > MAX_INTEGER_DIGITS) return null;
  // "1,000.5" gives 1000 * 100 + 50 = 100050; without the padding, ".5" would count as 5 cents.
  return Number(digits) * 100 + Number(decimals.padEnd(2, '0'));
}

/** "1000.50", as an amount field takes it. */
export function centsToAmountText(cents: Cents): string {
  const whole = wholeCents(cents);
  return `${Math.floor(whole / 100)}.${twoDigits(whole % 100)}`;
}

/** "5 mar", "5 mar 2025" */
export function formatShortDate(day: string, withYear = false): string {
  if (!esDiaValido(day)) return day;
  const date = `${Number(day.slice(8))} ${SHORT_MONTHS[Number(day.slice(5, 7)) - 1] ?? '?'}`;
  return withYear ? `${date} ${day.slice(0, 4)}` : date;
}

/** "1 – 15 mar", "28 feb – 3 mar", "28 dic 2024 – 3 ene 2025"; with the year, "1 – 15 mar 2025" */
export function formatPayPeriodRange(start: string, end: string, withYear = false): string {
  if (!esDiaValido(start) || !esDiaValido(end)) return `${start} – ${end}`;
  if (start === end) return formatShortDate(start, withYear);
  // When the years differ, both ends carry theirs. Otherwise a year stands at most once, after the
  // end.
  const spansYears = start.slice(0, 4) !== end.slice(0, 4);
  // Compares year and month together, so March of two different years isn't taken for one month.
  const isOneMonth = start.slice(0, 7) === end.slice(0, 7);
  const first = isOneMonth ? String(Number(start.slice(8))) : formatShortDate(start, spansYears);
  return `${first} – ${formatShortDate(end, withYear || spansYears)}`;
}

/** Of corrections that can hardly wait any longer; null when there are none. */
export function lastCallText(candidates: readonly DayAdjustmentCandidate[], nextPeriodStart: DayString): string | null {
  const urgent = candidates.filter(({ ultimoPlazo }) => ultimoPlazo);
  // The earliest deadline stands for all: corrections due on the 12th and the 10th are named
  // together with the 10th. With nothing urgent it is undefined.
  const due = urgent.map(({ vence }) => vence).sort()[0];
  if (!due) return null;
  const days = urgent.map(({ entrada }) => formatShortDate(entrada.d)).join(', ');
  const call = `Último plazo para pagar la corrección del ${days}: ${formatShortDate(due)}.`;
  // A day can be paid once it is over.
  return nextPeriodStart < due ? call : `${call} Su siguiente pago desde caja llega después: que la pague el dueño.`;
}

/** Of days that an employee worked before the first one that the drawer offers. */
export const neverOfferedText = (days: readonly DayString[]): string | null =>
  days.length === 0
    ? null
    : `No incluye ${countOf(days.length, 'día con checada', 'días con checada')} sin pagar (${formatPayPeriodRange(days[0]!, days.at(-1)!)}): los paga el dueño en Nómina.`;

/** "7 h 45 min" */
export function formatMinutesAsHours(minutes: number): string {
  // Rounding before the split keeps the rest below 60: 59.7 becomes 60 and reads "1 h", not "0 h
  // 60 min". Negative minutes count as 0.
  const whole = Math.max(0, Math.round(minutes));
  const rest = whole % 60;
  return `${Math.floor(whole / 60)} h${rest ? ` ${rest} min` : ''}`;
}

/** "Recepcionista · 1 – 15 mar · 18:40 · «Bono»" */
export function describeWagePayout(
  payout: {
    positionName: string | null;
    periodStart: string | null;
    periodEnd: string | null;
    dateTime: string;
    differenceReason: string | null;
  },
  zone: string,
): string {
  const { positionName, periodStart, periodEnd, differenceReason } = payout;
  const paidAt = parseDateTime(payout.dateTime);
  // A part that is null or empty is dropped along with its separator, and the range needs both of
  // its ends.
  return [
    positionName,
    periodStart && periodEnd && formatPayPeriodRange(periodStart, periodEnd),
    paidAt && timeOfDayInZone(paidAt, zone),
    differenceReason && `«${differenceReason}»`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** "05/03/2025 18:40" in the zone; a text that is no instant stays as it is. */
export function formatPayoutDateTime(instant: string, zone: string): string {
  const date = parseDateTime(instant);
  return date ? formatDayTime(date, zone) : instant;
}

/** The folio of the printed receipt. */
export const shortPayoutCode = (id: string): string => id.replaceAll('-', '').slice(0, 8).toUpperCase();

/** The reason on the drawer's movement, in the form in which it is read back. */
export const wagePayoutConcept = (name: string, start: DayString, end: DayString): string =>
  `Sueldo · ${name} · ${start} – ${end}`;

/** The same for the same marks of a wage in any order. */
export const reviewFlagsKey = (flags: readonly string[]): string => [...new Set(flags)].toSorted().join('|');
