/**
 * What follows a recorded sale: entries for visitors, the turnstile, the ticket, the summary. The sale stands whatever
 * fails here, so every step fails alone, and one notice names them all.
 */
import { useState } from 'react';
import { withTimeout } from '@/common/async/with-timeout';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString, todayInZone } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import type { Pesos } from '@/common/money/cents';
import { cartPlanIds } from '@/common/rules/sales/discount-rules';
import { useGymContext } from '@/common/session/use-gym-context';
import { joinedWithAnd } from '@/common/text/words';
import { toast } from '@/common/ui/feedback/toast';
import { type CartItem, discountLineOf } from '@/features/sales/cart/public/cart-item';
import { ticketLoyaltyLine } from '@/features/sales/discounts/public/ticket-loyalty-line';
import { watchReservations } from '@/features/sales/records/public/lost-on-sale';
import { watchRenewal } from '@/features/sales/records/public/renewed-twice';
import type { RecordedSale } from '@/features/sales/records/public/sales-local-writer';
import { type CartTicketInput, usePrintSaleTicket } from '@/features/sales/records/public/use-print-sale-ticket';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { syncMemberAfterSale } from './access-after-sale';
import { useFingerprintRequest } from './use-fingerprint-request';
import { whereVisitorsEnter } from './visitor-doors';
import { waitForFolio } from './wait-for-folio';

/**
 * Bounds the lookups of the loyalty line and of the visitors' door, each with its own 8 seconds;
 * after that a substitute value is used.
 */
const POST_SALE_STEP_LIMIT_MS = 8000;
export const WARNING_MS = 12_000;

/** Each phrase completes "no se pudo …". */
function postSaleFailureMessage(phrases: readonly string[]): string {
  // The set names a phrase once even if two steps failed with it.
  return `La venta se registró, pero no se pudo ${joinedWithAnd(new Set(phrases))}. No la cobres otra vez: ya está en Ventas del Corte.`;
}

/**
 * Makes the runners for one sale, which share the list `failed`. A step that throws is logged and
 * its phrase added there, and the caller goes on; `afterSale` reads the list at the end.
 */
function createSteps() {
  const failed: string[] = [];
  const fail = (phrase: string) => (error: unknown) => {
    console.error(`Tras registrar la venta, no se pudo ${phrase}:`, error);
    failed.push(phrase);
  };
  return {
    failed,
    // For steps that finish at once: a promise that the step starts is not awaited, so its
    // rejection wouldn't be recorded here.
    run(phrase: string, step: () => void): void {
      try {
        step();
      } catch (error) {
        fail(phrase)(error);
      }
    },
    // Gives undefined after a failure, which the callers replace with their own fallback, such as
    // the sale without its folio.
    async wait<T>(phrase: string, step: () => Promise<T>): Promise<T | undefined> {
      try {
        return await step();
      } catch (error) {
        fail(phrase)(error);
        return undefined;
      }
    },
  };
}

type Steps = ReturnType<typeof createSteps>;

/**
 * Two fields differ from the ticket's input: the sale is the recorded one, and the loyalty line is
 * still a promise, which `prepareSaleTicket` awaits.
 */
export interface ChargedSale extends Omit<CartTicketInput, 'sale' | 'loyaltyLine'> {
  sale: RecordedSale;
  loyaltyLine: Promise<string | null>;
  memberId: string | undefined;
  /** The gym's day of the charge, when a terminal admits the member. */
  opensOn: DayString | undefined;
}

export interface SaleSummaryState {
  open: boolean;
  /** Null until a sale was charged. */
  sale: CartTicketInput['sale'] | null;
  total: Pesos;
  /** To be given back, in cash. */
  change: Pesos;
  /** Null when it couldn't be prepared. */
  ticket: CartTicketInput | null;
  /**
   * Goes from `running` to `printed` or `failed` when the print ends; stays `off` when nothing
   * prints by itself.
   */
  autoPrint: 'off' | 'running' | 'printed' | 'failed';
}

const NO_SUMMARY: SaleSummaryState = { open: false, sale: null, total: 0, change: 0, ticket: null, autoPrint: 'off' };

/**
 * 1 gives "1 entrada disponible", 3 gives "3 entradas disponibles".
 */
const entriesText = (count: number) => `${count} entrada${count === 1 ? '' : 's'} disponible${count === 1 ? '' : 's'}`;

/** A membership of 30 days sold twice is two periods. */
export const soldDurations = (items: readonly CartItem[]): number[] =>
  items.flatMap(({ itemType, quantity, membershipData }) =>
    itemType === 'MEMBERSHIP'
      ? Array.from({ length: Math.max(1, Math.trunc(quantity)) }, () => membershipData?.durationDays ?? 0)
      : [],
  );

/**
 * Ask before the sale is written: the line tells the months with which this purchase was made, and the server counts
 * one more as soon as it has the sale. Never rejects: the ticket can do without it.
 */
export async function loyaltyLineOf(
  memberId: string | undefined,
  items: readonly CartItem[],
  timeZone: TimeZone,
): Promise<string | null> {
  if (!memberId) return null;
  const planIds = cartPlanIds(items.map(discountLineOf));
  // The rejection is caught before the timeout is laid over it, so a failed lookup and a slow one
  // both end in null.
  const line = ticketLoyaltyLine(memberId, { planIds, hoy: todayInZone(timeZone) }).catch(() => null);
  return withTimeout(line, POST_SALE_STEP_LIMIT_MS, () => null);
}

export function useAfterSale() {
  const { branchId } = useGymContext();
  // Counts 1 entry per visit until the branch's setting is loaded, or if it has none.
  const entriesPerVisit = useBranchFeeConfigQuery(branchId).data?.visitCreditsPerPurchase ?? 1;
  const timeZone = useGymTimeZone();
  const { checkAutoPrintEnabled, autoPrintIfEnabled, printFromCart, isPrinting } = usePrintSaleTicket();
  const [summary, setSummary] = useState(NO_SUMMARY);
  const fingerprint = useFingerprintRequest();

  async function grantVisitCredits({ items, sale }: ChargedSale): Promise<void> {
    const visits = items.filter(({ itemType }) => itemType === 'VISIT');
    // Visits of quantity 1 and 3 at 2 entries per purchase make (1 + 3) × 2 = 8 entries.
    const entries = visits.reduce((sum, { quantity }) => sum + quantity, 0) * entriesPerVisit;
    if (entries <= 0) return;
    // A lookup that takes longer than the limit counts as `here`, so the visitor who has paid
    // still gets the entries. One that rejects goes to the step's failure instead.
    const turnstile = await withTimeout(whereVisitorsEnter(branchId), POST_SALE_STEP_LIMIT_MS, () => 'here');
    if (turnstile === 'elsewhere')
      toast.info('Desde este equipo no se abre el torniquete de la sucursal', { duration: 5000 });
    if (turnstile !== 'here') return;
    useVisitCredits.getState().addCredits(entries, branchId, sale.id);
    toast.info(`${entriesText(entries)} para acceso`, {
      description: 'Haz clic en el indicador flotante para activar el torniquete',
      duration: 5000,
    });
  }

  function activateMembership({ items, sale, memberId, customerName, opensOn }: ChargedSale): void {
    // A line of this type without its plan data doesn't count as a membership sold.
    const isSold = items.some(({ itemType, membershipData }) => itemType === 'MEMBERSHIP' && membershipData);
    // A membership without a member, or not yet paid, opens nothing.
    if (!isSold || !memberId || sale.paymentStatus !== 'paid') return;
    toast.success('Membresía activada exitosamente', { duration: 4000 });
    const durations = soldDurations(items);
    const askForFingerprint = () =>
      fingerprint.ask({ memberId, memberName: customerName || 'Sin nombre', saleId: sale.id });
    // Not awaited, so the ticket and the summary don't wait for the terminal. By the time it fails
    // the common notice may already have been shown, so it raises its own.
    syncMemberAfterSale({ memberId, saleId: sale.id, durations, opensOn, timeZone, askForFingerprint }).catch(
      (error) => {
        console.error('[SalesCart] Error tras activar la membresía:', error);
        toast.warning(postSaleFailureMessage(['avisar de la membresía al control de acceso']), {
          duration: WARNING_MS,
        });
      },
    );
  }

  async function withFolio(sale: RecordedSale): Promise<RecordedSale> {
    const notice = toast.loading('Generando folio...');
    const folio = await waitForFolio(sale.id);
    toast.dismiss(notice);
    return { ...sale, folio };
  }

  /** The ticket, and whether it prints by itself. */
  async function prepareSaleTicket(charged: ChargedSale, steps: Steps) {
    // Without a folio the ticket is still made, from the sale as it was recorded.
    const sale = (await steps.wait('esperar el folio', () => withFolio(charged.sale))) ?? charged.sale;
    const ticket: CartTicketInput = { ...charged, sale, loyaltyLine: await charged.loyaltyLine };
    const prints = await steps.wait('revisar la impresión automática', checkAutoPrintEnabled);
    // The print's promise travels inside an object, so awaiting this function doesn't wait for the
    // printer; `afterSale` follows it after the summary is open.
    return { ticket, printing: prints ? autoPrintIfEnabled(ticket) : null };
  }

  /** `emptyCart` comes first: whatever happens from here on, the sale must not be charged again. */
  async function afterSale(charged: ChargedSale, emptyCart: () => void): Promise<void> {
    const steps = createSteps();
    const { items, sale, totals } = charged;
    const has = (type: CartItem['itemType']) => items.some(({ itemType }) => itemType === type);

    steps.run('vaciar el carrito', emptyCart);
    // Started here and awaited further down, so that the door lookup and the ticket run side by
    // side. `wait` turns a failure into undefined, so no rejection is left over in between.
    const entriesGranted = steps.wait('dar las entradas de la visita', () => grantVisitCredits(charged));
    steps.run('terminar de registrar la membresía en pantalla y en el control de acceso', () =>
      activateMembership(charged),
    );
    // A paid membership gets its own success message in `activateMembership`, so the general one
    // is for sales without a membership.
    if (has('MEMBERSHIP'))
      watchRenewal(sale).catch((error) => console.error('No se pudo vigilar si otra caja cobró lo mismo:', error));
    else steps.run('avisar que la venta se completó', () => void toast.success('Venta completada exitosamente'));
    if (has('LOCKER_RENTAL'))
      steps.run(
        'actualizar los casilleros en pantalla',
        () => void toast.success('Renta de casillero procesada exitosamente'),
      );
    if (has('CLASS_ENROLLMENT'))
      steps.run(
        'actualizar las clases en pantalla',
        () => void toast.success('Inscripción a clase confirmada exitosamente'),
      );
    if (has('LOCKER_RENTAL') || has('CLASS_ENROLLMENT') || has('APPOINTMENT')) watchReservations(sale.id);
    const prepared = await steps.wait('preparar el ticket', () => prepareSaleTicket(charged, steps));
    // Has to settle before `failed` is read below, or a failure to give the entries could be left
    // out of the notice.
    await entriesGranted;

    const { ticket = null, printing = null } = prepared ?? {};
    const autoPrint = printing ? 'running' : 'off';
    // Even when the ticket couldn't be prepared the summary opens, with the sale's total and
    // change and a null ticket.
    setSummary({
      open: true,
      sale: ticket?.sale ?? sale,
      total: totals.total,
      change: sale.change ?? 0,
      ticket,
      autoPrint,
    });
    void printing?.then((printed) =>
      // By now the next sale may stand in its place.
      setSummary((shown) =>
        shown.sale?.id === sale.id ? { ...shown, autoPrint: printed ? 'printed' : 'failed' } : shown,
      ),
    );
    if (steps.failed.length > 0) toast.warning(postSaleFailureMessage(steps.failed), { duration: WARNING_MS });
  }

  async function printTicket(): Promise<void> {
    if (!summary.ticket) {
      toast.warning(
        'El ticket de esta venta no se pudo preparar. La venta sí quedó registrada: está en Ventas del Corte.',
      );
      return;
    }
    await printFromCart(summary.ticket);
    toast.success('Ticket impreso correctamente');
  }

  return {
    afterSale,
    fingerprint,
    dialog: {
      ...summary,
      isPrinting,
      onClose() {
        // Hides the dialog but keeps the sale and its ticket in the state, so a print that ends
        // later still finds its sale id.
        setSummary((shown) => ({ ...shown, open: false }));
        fingerprint.summaryClosed();
      },
      onPrint: printTicket,
    },
  };
}
