/** The branch's scheduled expenses that are due, so that none is forgotten before the cut closes. */
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDay } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SettleExpenseDialog } from '@/features/finance/expenses/public/settle-expense-dialog';
import { useScheduledExpensesDueBy } from '@/features/finance/expenses/public/use-expenses';
import { MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import type { Expense } from '@main/powersync/tables/row-types';

/**
 * Heading and accessible name of the card in one, so that a screen reader announces the region by
 * the words on screen.
 */
const TITLE = 'Gastos programados por pagar';

/**
 * Renders no card while the list is empty and no read has failed, which covers loading, nothing
 * due and a role without the figure. A failed read does show the card, because silence would look
 * like "nothing to pay". The dialog for paying stays mounted in every case.
 */
export function DaySalesScheduledExpenses({ branchId }: { branchId: string }) {
  // Any answer but 'show', a masked figure included, counts as not shown.
  const isShown = useFigure('sales.day_sales.scheduled_expenses') === 'show';
  // A null branch keeps the query from reading, so a role without the figure costs nothing and
  // receives nothing. The day comes from a hook, so the limit for "due" is today's date and not
  // one fixed when the module loaded. Until the first answer `due` is the empty list.
  const { data: due = [], error, refetch } = useScheduledExpensesDueBy(isShown ? branchId : null, useTodayDateString());
  // Decides only the advice after a failed read: whoever can open the expenses page is sent there,
  // anyone else to management.
  const seesExpenses = usePermissionGuard({ access: 'finance.expenses' }).hasAccess;
  // The expense whose button was pressed, or null while the dialog is closed. It is a copy of the
  // row and doesn't follow the list, so it survives the expense leaving `due`.
  const [settled, setSettled] = useState<Expense | null>(null);
  return (
    <>
      {(error || due.length > 0) && (
        <Card aria-label={TITLE} className="shrink-0 gap-1 py-2">
          <h2 className="px-4 font-semibold">{error ? TITLE : `${TITLE} (${due.length})`}</h2>
          {error && (
            <Alert
              kind="danger"
              title="No se pudo leer lo programado"
              action={<RetryButton onClick={() => void refetch()} />}
              className="mx-4"
            >
              {seesExpenses
                ? 'Esta lista no está disponible ahora mismo. No significa que no haya nada que pagar: consúltalo en Gestión de Gastos antes de cerrar el corte.'
                : 'Esta lista no está disponible ahora mismo. No significa que no haya nada que pagar: pregunta a gerencia antes de cerrar el corte.'}
            </Alert>
          )}
          <ul className="max-h-26 divide-y divide-line overflow-y-auto px-4">
            {due.map((expense) => (
              <li key={expense.id} className="flex h-10 items-center gap-4">
                <span className="min-w-0 flex-1 truncate font-medium">{expense.concept}</span>
                <span className="text-sm text-secondary">Previsto para {formatDay(expense.dueDate!)}</span>
                <span className="min-w-24 text-right font-medium tabular-nums">{formatMoney(expense.amount)}</span>
                <PermissionGuard access="sales.day_sales.settle_expense" accion="saldarGasto">
                  <Button size="small" variant="neutral" onClick={() => setSettled(expense)}>
                    Registrar salida
                  </Button>
                </PermissionGuard>
              </li>
            ))}
          </ul>
        </Card>
      )}
      {/* Outside the card, which goes away when its last expense is paid, perhaps before the answer arrives. */}
      <SettleExpenseDialog
        expense={settled}
        onOpenChange={() => setSettled(null)}
        registerId={MAIN_REGISTER_ID}
        importeVisible
      />
    </>
  );
}
