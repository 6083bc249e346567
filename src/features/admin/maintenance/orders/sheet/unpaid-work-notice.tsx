/** Tells that the expense which was to pay a reviewed order never did: the order itself can't be paid again. */
import { useRecord } from '@/common/replica/use-rows';
import { isExpenseLive } from '@/common/rules/expenses/expense-state';
import { Alert } from '@/common/ui/feedback/alert';
import { maintenanceQueryKeys } from '../../maintenance-queries';

interface OrderExpense {
  status: string;
  deleted_at: string | null;
}

const outcomeOf = ({ status, deleted_at }: OrderExpense): string | null => {
  if (!isExpenseLive({ status })) return status === 'REJECTED' ? 'se rechazó' : 'se canceló';
  return deleted_at && 'se eliminó';
};

/** Renders nothing on a computer that doesn't receive the expense. */
export function UnpaidWorkNotice({ expenseId }: { expenseId: string }) {
  const outcome = useRecord(
    maintenanceQueryKeys.ORDER_EXPENSE(expenseId),
    'SELECT status, deleted_at FROM "EXPENSES" WHERE id = ?',
    [expenseId],
    { transform: (row) => outcomeOf(row as unknown as OrderExpense) },
  ).data;
  return (
    outcome && (
      <Alert kind="warning" title={`El gasto de esta orden ${outcome}`}>
        Con él no se le pagó al técnico. Si todavía se le debe, registra el pago de nuevo en «Gastos».
      </Alert>
    )
  );
}
