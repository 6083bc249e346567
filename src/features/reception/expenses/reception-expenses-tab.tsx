/** Money that leaves the front desk during a shift: repairs, scheduled expenses, and what the user has recorded. */
import { Receipt } from 'lucide-react';
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { mapRead, type Read } from '@/common/async/read';
import { formatMoney } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import {
  expenseCategoryLabel,
  expensePaymentMethodLabel,
  expenseStatusLabel,
  expenseStatusTone,
} from '@/features/finance/expenses/public/expense-labels';
import { useMyExpensesSince, useScheduledExpensesWindow } from '@/features/finance/expenses/public/use-expenses';
import type { Expense } from '@main/powersync/tables/row-types';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { useReceptionExpenseWindow, useShiftStartDay } from './expense-window';
import { MaintenanceToPayCard } from './maintenance-to-pay-card';
import { ScheduledExpensesCard } from './scheduled-expenses-card';

/**
 * Makes both expense reads here, above the cards, because the second list depends on the first:
 * what is in the scheduled window is taken out of the user's own list. The cards below only draw
 * what they receive, except the maintenance card, which reads for itself.
 */
export function ReceptionExpensesTab() {
  const { branchId } = useGymContext();
  const userId = useAuthStore((state) => state.user?.id);
  const window = useReceptionExpenseWindow();
  // This one read serves twice, as the rows of the scheduled card and as the set of ids to leave
  // out of the user's own list.
  const scheduled = useScheduledExpensesWindow(branchId, window.desde, window.hasta);
  // Starts at the day the shift opened and not at today, so that what was recorded before midnight
  // in a night shift still counts.
  const mine = useMyExpensesSince(userId, useShiftStartDay(branchId));
  const showsScheduled = useFigure('reception.expenses.scheduled') === 'show';
  // Recomputed only when one of the two reads changes. `mapRead` keeps the result in the form of a
  // read, so `MyExpensesCard` can still tell an error from a pending answer.
  const recorded = useMemo(() => {
    // With mine = A, B, C and scheduled = B, D, the list keeps A and C. Before the scheduled
    // answer arrives, `new Set(undefined)` is an empty set, so nothing is left out yet.
    const inWindow = new Set(scheduled.data?.map(({ id }) => id));
    return mapRead(mine, (all) => all.filter(({ id }) => !inWindow.has(id)));
  }, [mine, scheduled.data]);
  return (
    <div className="flex flex-col gap-3">
      <MaintenanceToPayCard />
      {showsScheduled && <ScheduledExpensesCard read={scheduled} window={window} />}
      <MyExpensesCard read={recorded} />
    </div>
  );
}

/**
 * The count in the title appears only from one expense up. `Boolean` matters there: a bare 0
 * before `&&` would be printed by React as text.
 */
const MyExpensesCard = ({ read }: { read: Read<Expense[]> }) => (
  <Card>
    <CardHeader>
      <CardTitle>Mis gastos{Boolean(read.data?.length) && ` (${read.data!.length})`}</CardTitle>
      <CardDescription>Lo que llevas registrado desde que abrió el turno.</CardDescription>
    </CardHeader>
    <CardContent className="py-2">
      <MyExpenses read={read} />
    </CardContent>
  </Card>
);

/**
 * The order of the checks matters: error, then no answer yet, then an empty answer. Only a read
 * that has succeeded may say that nothing was recorded, since the user closes the shift on the
 * strength of it.
 */
function MyExpenses({ read }: { read: Read<Expense[]> }) {
  if (read.error)
    return (
      <ReadFailure what="lo que llevas registrado" read={read}>
        Vuelve a entrar al tab, y si sigue igual confírmalo en Gestión de Gastos antes de dar por cerrado el turno.
      </ReadFailure>
    );
  if (!read.data) return <LoadingSpinner text="Consultando lo que llevas registrado…" className="py-8" />;
  if (read.data.length === 0)
    return (
      <EmptyNotice
        icon={<Receipt aria-hidden />}
        title="Todavía no has registrado gastos en este turno"
        description="Usa «Registrar Gasto» en las acciones rápidas para anotar una salida de dinero en cuanto ocurra."
      />
    );
  // `filter(Boolean)` drops an empty category or payment label before joining, so the details
  // never begin or end with a loose dot.
  return (
    <ReceptionList label="Mis gastos">
      {read.data.map((expense) => (
        <ReceptionRow
          key={expense.id}
          lead={<Receipt aria-hidden />}
          title={expense.concept}
          details={[expenseCategoryLabel(expense), expensePaymentMethodLabel(expense.paymentMethod)]
            .filter(Boolean)
            .join(' · ')}
          end={
            <>
              <span className="font-medium tabular-nums">{formatMoney(expense.amount)}</span>
              <Status tone={expenseStatusTone(expense.status)}>{expenseStatusLabel(expense.status)}</Status>
            </>
          }
        />
      ))}
    </ReceptionList>
  );
}
