/** Whether the counted drawer is right, why it should hold what it should, and what else there is to know before signing. */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay } from '@/common/days/date-texts';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { methodsOf, paymentMethodLabel } from '@/common/money/payment-methods';
import { describeWagePayout } from '@/common/rules/payroll/wage-rules';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Accordion } from '@/common/ui/controls/accordion';
import { Badge } from '@/common/ui/display/badge';
import { Facts, Fact } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { CASH_OUTFLOW_LABELS, EXPENSE_NOTICE_TEXTS } from '@/features/finance/expenses/public/expense-labels';
import type { CashDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { CollapsibleSection } from './collapsible-section';
import {
  type CashCountAssessment,
  CLOSING_NOTE_MAX_LENGTH,
  DIFFERENCE_REASON_LABELS,
  type DifferenceReason,
} from './count-assessment';
import type { CloseDayFlow } from './use-close-day-flow';

/**
 * The typographic minus, not the hyphen of the keyboard: a search or a test that looks for "-"
 * won't find it.
 */
const MINUS = '\u2212';

/**
 * Puts the sign before the currency symbol by formatting the absolute amount: −50.3 reads
 * "−$50.30" and 20.01 reads "+$20.01". Zero has no sign.
 */
const signed = (amount: Pesos) =>
  amount === 0 ? formatMoney(0) : `${amount > 0 ? '+' : MINUS}${formatMoney(Math.abs(amount))}`;

/**
 * Keyed by the tone of an assessment, like `BADGES`; a new tone needs an entry in both. The class
 * names are written whole because Tailwind finds classes by scanning the source text.
 */
const TONES = { success: 'text-success', warning: 'text-warning', danger: 'text-danger' };
/**
 * `as const` keeps the colors as literals, where a plain object would widen them to string.
 */
const BADGES = { success: 'green', warning: 'yellow', danger: 'red' } as const;

/**
 * The icon follows `requiresReason`, not the tone: a drawer that is 20 pesos short still shows the
 * check, because no explanation is asked for. The icons are hidden from screen readers, as the
 * headline says the same in words.
 */
export const AssessmentBadge = ({ assessment }: { assessment: CashCountAssessment }) => (
  <Badge color={BADGES[assessment.tone]} className="h-6 px-3 text-sm">
    {assessment.requiresReason ? <TriangleAlert aria-hidden /> : <CircleCheck aria-hidden />}
    {assessment.headline}
  </Badge>
);

/**
 * Asks for the reason and the words that `sign` insists on. It keeps no state: both values live in
 * the flow's `count`, so they outlast a return to the counting step and are saved with the draft.
 * The fields are locked while signing, so that what is on screen stays what was sent.
 */
function DifferenceExplanation({ flow }: { flow: CloseDayFlow }) {
  // `missing` is the text of what is still lacking, or null. Its element stays in place even when
  // empty, since screen readers announce changes in a status region more reliably when it already
  // exists.
  const { count, missing, isSubmitting } = flow;
  // The empty string stands for no reason yet, which keeps the select controlled and lets the
  // placeholder show. The cast of the chosen value holds because the options are the keys of
  // `DIFFERENCE_REASON_LABELS`.
  return (
    <div role="group" aria-label="Motivo de la diferencia" className="flex flex-col">
      <Field
        label={
          <span className="flex items-center gap-2">
            ¿Qué pasó? <Badge>requerido</Badge>
          </span>
        }
      >
        <SelectField
          value={count.reason ?? ''}
          onValueChange={(reason) => flow.change({ reason: reason as DifferenceReason })}
          placeholder="Selecciona un motivo"
          disabled={isSubmitting}
        >
          {Object.entries(DIFFERENCE_REASON_LABELS).map(([reason, label]) => (
            <SelectItem key={reason} value={reason}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Textarea
        aria-label="Descripción"
        rows={3}
        maxLength={CLOSING_NOTE_MAX_LENGTH}
        placeholder="Describe brevemente qué pasó…"
        value={count.note}
        onChange={(event) => flow.change({ note: event.target.value })}
        disabled={isSubmitting}
      />
      <p className="flex justify-between gap-4 pt-1 text-xs text-secondary">
        <span role="status">{missing}</span>
        <span className="tabular-nums">
          {count.note.length}/{CLOSING_NOTE_MAX_LENGTH}
        </span>
      </p>
    </div>
  );
}

/**
 * Tells the cashier about sales that aren't fully paid, so that their money isn't looked for in
 * the drawer. It takes the whole summary spread as props and reads two parts of it.
 */
function PendingSalesWarning({ salesStats: { pending, partial }, summary }: CashDaySummary) {
  if (pending.count + partial.count === 0) return null;
  // Looks at the income of the whole session, not at the payments of the partial sales. Once some
  // of it came by card or transfer, the text has to say that only what was paid in cash counts.
  const isAllCash = summary.cardIncome + summary.transferIncome === 0;
  // With 500 sold and 200 paid, 300 are owed. The floor at 0 keeps an overpaid total from showing
  // as a negative debt.
  const owed = Math.max(0, subtractMoney(partial.total, partial.paidAmount));
  return (
    <Alert kind="warning">
      {pending.count > 0 && (
        <p>
          {countOf(pending.count, 'venta pendiente', 'ventas pendientes')} por {formatMoney(pending.total)}: ese dinero
          no está en el cajón.
        </p>
      )}
      {partial.count > 0 && (
        <p>
          {countOf(partial.count, 'venta parcial', 'ventas parciales')} con {formatMoney(owed)}{' '}
          {isAllCash
            ? 'por cobrar. Lo ya abonado sí cuenta en el esperado.'
            : 'por cobrar. Lo ya abonado en efectivo sí cuenta en el esperado.'}
        </p>
      )}
    </Alert>
  );
}

/**
 * The sign is only text before the amount and changes no sum. Outflows therefore pass a positive
 * amount with `MINUS`; a negative one would bring a sign of its own.
 */
const Line = ({ label, amount, sign = '' }: { label: ReactNode; amount: Pesos; sign?: string }) => (
  <Fact name={label}>
    {sign}
    {formatMoney(amount)}
  </Fact>
);

/**
 * Shows how the expected cash comes about, for example 500 + 1,200 − 50 − 110 − 300 = 1,240. The
 * result is read from the figures, not added up here, so a new kind of movement needs a line of
 * its own or the list stops matching its last line. Lines that can be zero are left out, except
 * the opening fund and the cash sales.
 */
function ExpectedCash({ figures }: { figures: CashDaySummary }) {
  const zone = useGymTimeZone();
  const { summary, cashDrawer, drawerExpenses, drawerCashOuts, drawerPayroll } = figures;
  // Both kinds look the same to the reader and share one list. Their ids serve as React keys
  // there, so they must not repeat between the two.
  const expensesAndOthers = [...drawerExpenses, ...drawerCashOuts];
  const { totalReturns, totalCashIn, totalCashOut, totalPayrollOut } = cashDrawer;
  // The cash out already includes the wages, which have their own line: 410 − 300 leaves 110.
  // Without the subtraction they would appear twice.
  const expensesOut = subtractMoney(totalCashOut, totalPayrollOut);
  // Below the sum come the single outflows, under a heading that shows only if there are some. A
  // wage gets its badge when its difference from the suggested amount is known and isn't zero.
  return (
    <>
      <Facts>
        <Line label="Fondo de apertura" amount={cashDrawer.initialAmount} />
        <Line label="Ventas cobradas en efectivo" sign="+" amount={summary.cashIncome} />
        {totalReturns > 0 && <Line label="Devoluciones a clientes" sign={MINUS} amount={totalReturns} />}
        {totalCashIn > 0 && <Line label="Dinero metido al cajón" sign="+" amount={totalCashIn} />}
        {expensesOut > 0 && <Line label="Retiros y gastos de caja chica" sign={MINUS} amount={expensesOut} />}
        {totalPayrollOut > 0 && <Line label="Sueldos pagados" sign={MINUS} amount={totalPayrollOut} />}
        <Line label={<b className="text-main">Efectivo esperado</b>} amount={cashDrawer.expectedCash} />
      </Facts>
      {expensesAndOthers.length + drawerPayroll.length > 0 && (
        <>
          <h4 className="pt-3 text-xs font-medium text-secondary">{CASH_OUTFLOW_LABELS.cashOutflows}</h4>
          <Facts>
            {expensesAndOthers.map(({ id, concept, amount }) => (
              <Line key={id} label={concept} sign={MINUS} amount={amount} />
            ))}
            {drawerPayroll.map((wage) => (
              <Line
                key={wage.id}
                label={
                  <>
                    <span className="flex items-center gap-2 text-main">
                      {wage.concepto}
                      {wage.diferencia !== null && wage.diferencia !== 0 && (
                        <Badge color="yellow">{signed(wage.diferencia)} vs. sugerido</Badge>
                      )}
                    </span>
                    <span className="text-xs">{describeWagePayout(wage, zone)}</span>
                  </>
                }
                sign={MINUS}
                amount={wage.amount}
              />
            ))}
          </Facts>
        </>
      )}
    </>
  );
}

/**
 * Presents the judgement that the flow has made; it computes no difference itself. The figures
 * passed in have to be the flow's `frozen` ones, since the assessment was made against them. With
 * fresher figures, the amounts under "Contaste" and "Esperado" might no longer give the difference
 * shown above them.
 */
export function ReviewStep({ flow, figures }: { flow: CloseDayFlow; figures: CashDaySummary }) {
  // `hasDrifted` means that the live expected cash has moved away from the frozen one; the figures
  // here stay as they were.
  const { assessment, counted, hasDrifted } = flow;
  // `otherMovements` are those of a type this version doesn't know. The expected cash leaves them
  // out, so the warning comes before the cashier is asked to explain a difference that they may
  // have caused.
  const { cashDrawer, drawerExpenses, recordedExpensesToday, scheduledExpenses, paymentsByMethod, otherMovements } =
    figures;
  // Null until the figures are frozen, and again after going back to count. Past this line
  // `counted` is a number too, so its fallback to 0 is never shown.
  if (!assessment) return null;
  // An expense paid from this drawer can also be among the recorded ones, under the same id. A
  // single match switches the text of that section from "doesn't leave the drawer" to "already
  // subtracted".
  const paidFromHere = new Set(drawerExpenses.map(({ id }) => id));
  // The difference comes first and in a live region, so it is read out when it changes. What may
  // explain or qualify it follows, and the details wait in sections of which several can be open
  // at once. The recorded and scheduled expenses appear only when there are some; the expected
  // cash and the payment methods have their section regardless.
  return (
    <div className="flex flex-col gap-4">
      <UnreadAtFirst />
      <div aria-live="polite" className="flex flex-col items-center gap-1 py-1">
        <span className="text-sm text-secondary">Diferencia</span>
        <span className={mergeClassNames('text-3xl font-semibold tabular-nums', TONES[assessment.tone])}>
          {signed(assessment.amount)}
        </span>
        <AssessmentBadge assessment={assessment} />
      </div>
      {hasDrifted && (
        <Alert kind="warning">
          Entró un movimiento mientras revisabas. Todo lo que ves —y lo que se va a firmar— corresponde al momento en
          que terminaste de contar. Usa «Volver a contar» si quieres reevaluar con el dato más reciente.
        </Alert>
      )}
      <Facts className="rounded-control border border-line px-3">
        <Line label="Contaste" amount={counted ?? 0} />
        <Line label="Esperado" amount={cashDrawer.expectedCash} />
      </Facts>
      {otherMovements.length > 0 && (
        <Alert kind="warning">
          Esta versión de Nubo Desk no conoce algunos movimientos de este cajón, y el esperado no los cuenta:{' '}
          {otherMovements.map(({ type, total }) => `${type} ${formatMoney(total)}`).join(', ')}.
        </Alert>
      )}
      {assessment.requiresReason && <DifferenceExplanation flow={flow} />}
      <PendingSalesWarning {...figures} />
      <Accordion multiple>
        <CollapsibleSection
          id="expected"
          title="De dónde sale el efectivo esperado"
          summary={formatMoney(cashDrawer.expectedCash)}
        >
          <ExpectedCash figures={figures} />
        </CollapsibleSection>
        {recordedExpensesToday.length > 0 && (
          <CollapsibleSection
            id="recorded"
            title={CASH_OUTFLOW_LABELS.recordedExpenses}
            summary={formatMoney(figures.totalRecordedToday)}
          >
            <p className="text-sm text-secondary">
              {recordedExpensesToday.some(({ id }) => paidFromHere.has(id))
                ? 'Es lo comprometido en el periodo del corte. Lo pagado de este cajón ya se restó del esperado.'
                : 'No sale del cajón: es lo comprometido en el periodo del corte.'}
            </p>
            <Facts>
              {recordedExpensesToday.map(({ id, concept, amount }) => (
                <Line key={id} label={concept} amount={amount} />
              ))}
            </Facts>
          </CollapsibleSection>
        )}
        {scheduledExpenses.length > 0 && (
          <CollapsibleSection
            id="scheduled"
            title={EXPENSE_NOTICE_TEXTS.scheduledExpenses}
            summary={`${scheduledExpenses.length} por pagar`}
          >
            <Facts>
              {scheduledExpenses.map(({ id, concept, dueDate, amount }) => (
                <Line key={id} label={`${concept} · ${formatDay(dueDate)}`} amount={amount} />
              ))}
            </Facts>
          </CollapsibleSection>
        )}
        <CollapsibleSection
          id="methods"
          title="Cobrado por método de pago"
          summary={formatMoney(sumMoney(Object.values(paymentsByMethod).map(({ total }) => total)))}
        >
          <Facts>
            {methodsOf(paymentsByMethod).map((method) => (
              <Line key={method} label={paymentMethodLabel(method)} amount={paymentsByMethod[method].total} />
            ))}
          </Facts>
          <p className="pt-2 text-sm text-secondary">
            Sólo el efectivo entra al cajón. Tarjeta y transferencia no se cuentan en el arqueo.
          </p>
        </CollapsibleSection>
      </Accordion>
    </div>
  );
}
