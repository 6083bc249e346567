/** What the branch has to pay these days: reception settles it when the supplier turns up. */
import { CalendarClock } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Read } from '@/common/async/read';
import { calendarDay, daysBetween } from '@/common/days/calendar-days';
import { formatMoney } from '@/common/money/money-display';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { SettleExpenseDialog } from '@/features/finance/expenses/public/settle-expense-dialog';
import { useOverdueExpensesCount, useUpcomingExpensesCount } from '@/features/finance/expenses/public/use-expenses';
import type { Expense } from '@main/powersync/tables/row-types';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { type ExpenseWindow, notesBeyondWindow, scheduledDueLabel } from './expense-window';

/**
 * `days` is the signed distance from today to the due day. It picks the group, while `label` is
 * the text made from the same number, so a row cannot contradict its heading.
 */
interface DueExpense {
  expense: Expense;
  days: number;
  label: string;
}

/**
 * The three tests split the whole numbers without gaps or overlap, so each expense lands in
 * exactly one group: -2 in the first, 0 in the second, 3 in the third. The order of the array is
 * the order on screen. A new group has to keep that split, or rows would appear twice or not at
 * all.
 */
const SCHEDULED_EXPENSE_GROUPS: { label: string; color: BadgeColor; holds: (days: number) => boolean }[] = [
  { label: 'Antes de hoy', color: 'orange', holds: (days) => days < 0 },
  { label: 'Hoy', color: 'blue', holds: (days) => days === 0 },
  { label: 'Próximos', color: 'default', holds: (days) => days > 0 },
];

/** Reckoned from the day as it is written, so that no time zone moves it. */
function withDays(expenses: readonly Expense[], today: string): DueExpense[] {
  // `flatMap` lets one pass both convert and drop: each expense gives a list of one entry or of
  // none.
  return expenses.flatMap((expense) => {
    const due = calendarDay(expense.dueDate);
    // Without a due day there is no distance to reckon, so such an expense enters none of the
    // groups.
    if (!due) return [];
    const days = daysBetween(today, due);
    // Two days after the due day, `days` is -2 and the label reads 'esperado hace 2 días'; on the
    // day itself it is 0 and reads 'hoy'.
    return [{ expense, days, label: scheduledDueLabel(days, due) }];
  });
}

/**
 * `read` and `window` must belong together: the window's edges decide what counts as beyond it, so
 * other edges than those of the read would count expenses twice or miss some. Inside the
 * component, `window` also hides the browser's global of that name.
 */
interface ScheduledExpensesCardProps {
  read: Read<Expense[]>;
  window: ExpenseWindow;
}

/**
 * Frames the list with its count, the notes on what falls outside the window, and the settle
 * dialog. With no branch it shows a warning in place of the list, because an empty notice would
 * claim that nothing is due when nobody has looked.
 */
export function ScheduledExpensesCard({ read, window }: ScheduledExpensesCardProps) {
  const { branchId } = useGymContext();
  // A single dialog serves all the rows: each row passes its expense up through `onSettle`. The
  // dialog receives the expense only while it is open, and null otherwise.
  const settling = useDialogFor<Expense>();
  // An unanswered count is taken as 0, and `notesBeyondWindow` writes no line for 0. The card can
  // therefore appear first and gain its notes later.
  const overdue = useOverdueExpensesCount(branchId, window.desde).data ?? 0;
  const upcoming = useUpcomingExpensesCount(branchId, window.hasta).data ?? 0;
  const notes = notesBeyondWindow(window, overdue, upcoming);
  // Also decides where the notes go. With rows they stand in the footer; with none the footer is
  // left out and the empty notice carries them, so they are not said twice.
  const count = read.data?.length ?? 0;
  return (
    <Card>
      <CardHeader>
        <CardTitle>Programados por pagar{count > 0 && ` (${count})`}</CardTitle>
        <CardDescription>
          Lo que la sucursal tiene previsto pagar estos días. Cuando el proveedor se presente, ciérralo desde aquí sin
          salir del mostrador.
        </CardDescription>
      </CardHeader>
      <CardContent className="py-2">
        {branchId ? (
          <ScheduledExpenses read={read} today={window.hoy} notes={notes} onSettle={settling.show} />
        ) : (
          <Alert kind="warning" title="Sin sucursal asignada" className="my-2">
            Tu cuenta trabaja a nivel de gimnasio, así que esta bandeja no sabe qué mostrador mirar. No es que no haya
            gastos programados: es que no se han consultado. Los tienes todos en Gestión de Gastos.
          </Alert>
        )}
      </CardContent>
      {count > 0 && notes.length > 0 && (
        <CardFooter className="flex-col items-start gap-0.5">
          {notes.map((note) => (
            <p key={note}>{note} · consúltalos en Gestión de Gastos</p>
          ))}
        </CardFooter>
      )}
      <SettleExpenseDialog
        expense={settling.dialog.open ? settling.subject : null}
        onOpenChange={settling.dialog.onOpenChange}
        importeVisible
      />
    </Card>
  );
}

interface ScheduledExpensesProps {
  read: Read<Expense[]>;
  today: string;
  notes: readonly string[];
  onSettle: (expense: Expense) => void;
}

/**
 * Goes through error, waiting and empty before it groups anything. An empty window with notes gets
 * a different text from one without, so that nobody takes an empty list for no debts at all.
 */
function ScheduledExpenses({ read, today, notes, onSettle }: ScheduledExpensesProps) {
  if (read.error)
    return (
      <ReadFailure what="lo programado" read={read}>
        Vuelve a entrar al tab, y si sigue igual confírmalo en Gestión de Gastos antes de dar por cerrado el turno.
      </ReadFailure>
    );
  if (!read.data) return <LoadingSpinner text="Consultando lo programado…" className="py-8" />;
  if (read.data.length === 0)
    return notes.length > 0 ? (
      <EmptyNotice
        icon={<CalendarClock aria-hidden />}
        title="Nada dentro de la ventana"
        description={`No hay nada previsto para estos días, pero sí ${notes.join(' y ')}. El detalle está en Gestión de Gastos.`}
      />
    ) : (
      <EmptyNotice
        icon={<CalendarClock aria-hidden />}
        title="Nada programado por pagar"
        description="Cuando alguien programe un gasto para estos días aparecerá aquí, listo para cerrarlo en cuanto llegue el proveedor."
      />
    );
  // `today` is the same day from which the window was reckoned, so the groups and the range that
  // was read share one reference.
  const due = withDays(read.data, today);
  // A group without expenses yields `false`, which React does not draw, so its heading goes too.
  // Days of -1, 0 and 0 give a first group of 1, a second of 2 and no third.
  return SCHEDULED_EXPENSE_GROUPS.map(({ label, color, holds }) => {
    const expenses = due.filter(({ days }) => holds(days));
    return (
      expenses.length > 0 && (
        <section key={label} className="py-1.5">
          <h3 className="flex items-center gap-2 text-sm text-secondary">
            <Badge color={color}>{label}</Badge>
            <span className="tabular-nums">{expenses.length}</span>
          </h3>
          <ReceptionList label={label}>
            {expenses.map((one) => (
              <ExpenseRow key={one.expense.id} {...one} onSettle={onSettle} />
            ))}
          </ReceptionList>
        </section>
      )
    );
  });
}

/**
 * Takes a whole `DueExpense` spread into props but shows only the label, since the grouping has
 * already used `days`. The button hands over the full expense, because the dialog needs more than
 * its id.
 */
const ExpenseRow = ({ expense, label, onSettle }: DueExpense & Pick<ScheduledExpensesProps, 'onSettle'>) => (
  <ReceptionRow
    lead={<CalendarClock aria-hidden />}
    title={expense.concept}
    details={label}
    end={
      <>
        <span className="font-medium tabular-nums">{formatMoney(expense.amount)}</span>
        <PermissionGuard access="reception.expenses.settle" accion="saldarGasto">
          <Button
            variant="neutral"
            outline
            size="small"
            aria-label={`Registrar salida de ${expense.concept}`}
            onClick={() => onSettle(expense)}
          >
            Registrar salida
          </Button>
        </PermissionGuard>
      </>
    }
  />
);
