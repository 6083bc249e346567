/** What the open session took in, paid out and should hold. Covered until the cashier asks, because customers look on. */
import { Banknote, CreditCard, Landmark, Smartphone, Wallet } from 'lucide-react';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { otherMethodsOf, PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { Card } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { useCashSessionDaySummary } from '@/features/sales/drawer/public/use-cash-day-summary';
import { TOPUP_COST_LABEL } from '../public/topup-cost-note';

/**
 * Governs the panel as a whole, while `EXPECTED_CASH` governs one tile inside it, so an account
 * may see the takings and still not what the drawer should hold.
 */
const CUT_FIGURES = 'sales.day_sales.cut_figures';
const EXPECTED_CASH = 'sales.day_sales.expected_cash';

interface CutFiguresPanelProps {
  /**
   * The read is made by the parent and handed in, so the panel only displays it and can ask for it
   * again.
   */
  read: Pick<ReturnType<typeof useCashSessionDaySummary>, 'data' | 'error' | 'refetch'>;
  /**
   * Whether the cashier has uncovered the figures. This is separate from the access rules, which
   * still apply once it is true.
   */
  isVisible: boolean;
}

export function CutFiguresPanel({ read, isVisible }: CutFiguresPanelProps) {
  const mode = useFigure(CUT_FIGURES);
  // Read before the early return below, because hooks must run in the same order on every render.
  const hidesExpected = useFigure(EXPECTED_CASH) === 'hide';
  // Comes before the error, so an account without these figures isn't told that they failed to
  // load either.
  if (mode === 'hide') return null;
  const { data, error, refetch } = read;
  // Takes the place of the figures even if `data` still holds an earlier result, so old amounts
  // aren't mistaken for current ones. It shows while covered too, as does the retry.
  if (error)
    return (
      <Alert
        kind="danger"
        title="No se pudieron leer las cifras del corte"
        action={<RetryButton onClick={() => void refetch()} />}
      >
        {error.message}
      </Alert>
    );
  // Covered comes first and gives the same dots whether or not the value has loaded. Uncovered,
  // undefined shows '…' and 0 is formatted as money, so a session without takings doesn't look as
  // if it were loading. `figure` picks the access rule that `SensitiveValue` applies; the expected
  // cash passes its own.
  const amount = (value: Pesos | undefined, figure: typeof CUT_FIGURES | typeof EXPECTED_CASH = CUT_FIGURES) =>
    isVisible ? (
      <SensitiveValue figure={figure}>{value === undefined ? '…' : formatMoney(value)}</SensitiveValue>
    ) : (
      // The font of the figures has square dots.
      <span className="font-sans">••••••</span>
    );
  const summary = data?.summary;
  // The three fixed methods keep their rows while loading; other methods join once `data` is
  // there. The cost of top-ups gets a row only above zero and is subtracted from 0, so a cost of
  // 12 appears as -12 among the income. Labels serve as keys, so no two rows may share one.
  return (
    <section aria-label="Indicadores del corte" className="flex flex-col gap-3 xl:flex-row">
      <div className="grid flex-1 auto-cols-fr grid-flow-col gap-3 xl:min-w-120">
        <FigureTile label="Ingresos" value={amount(summary?.totalIncome)} />
        <FigureTile label={CASH_OUTFLOW_LABELS.cashOutflows} value={amount(summary?.totalExpense)} />
        {!hidesExpected && (
          <FigureTile label="Efectivo esperado" value={amount(data?.cashDrawer.expectedCash, EXPECTED_CASH)} />
        )}
      </div>
      <Card className="flex-row flex-wrap items-center gap-x-4 px-4 py-2 text-secondary xl:w-[55%] [&_svg]:size-4">
        <h2 className="xl:w-full">Ingresos por método</h2>
        {(
          [
            [Banknote, PAYMENT_METHOD_LABELS.CASH, summary?.cashIncome],
            [CreditCard, PAYMENT_METHOD_LABELS.CARD, summary?.cardIncome],
            [Landmark, PAYMENT_METHOD_LABELS.TRANSFER, summary?.transferIncome],
            ...(data ? otherMethodsOf(data.paymentsByMethod) : []).map(
              ([name, { total }]) => [Wallet, name, total] as const,
            ),
            ...(summary && summary.topupCost > 0
              ? [[Smartphone, TOPUP_COST_LABEL, subtractMoney(0, summary.topupCost)] as const]
              : []),
          ] as const
        ).map(([Icon, label, value]) => (
          <p key={label} className="flex items-center gap-1.5">
            <Icon aria-hidden />
            {label}
            <span className="font-medium text-main tabular-nums">{isVisible ? amount(value) : '••••'}</span>
          </p>
        ))}
      </Card>
    </section>
  );
}
