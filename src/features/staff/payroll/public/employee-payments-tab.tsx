/** The payroll payments of one employee. */
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { TableQuery } from '@/common/data-table/table-query';
import { type PayrollPaymentsTableMeta, usePayrollPaymentColumns } from '../records/payment-rows';
import { usePaymentSteps } from '../records/use-payment-steps';
import { useEmployeePayments } from './payroll-payments';

const AMOUNTS = 'hr.employees.detail.payments.amounts';

/**
 * Defined outside the component, so the table gets the same hook on every render. Without the
 * right to see amounts, sorting and filtering by them is dropped, as the order of the rows would
 * give them away.
 */
const usePaymentsPage = (query: TableQuery) =>
  useEmployeePayments(query, { showsAmounts: useFigure(AMOUNTS) === 'show' });

export function EmployeePaymentsTab({ employee }: { employee: { id: string } }) {
  // The steps only open their dialogs, so these must be rendered next to the table.
  const { onApprove, onCancel, onDelete, dialogs } = usePaymentSteps(AMOUNTS);
  const columns = usePayrollPaymentColumns(AMOUNTS);
  // Memoized so that the table gets a new meta object only when one of the handlers changes. The
  // access keys are those of the employee's detail page.
  const meta = useMemo<PayrollPaymentsTableMeta>(
    () => ({
      amounts: AMOUNTS,
      access: { approve: 'hr.employees.detail.payments.approve', delete: 'hr.employees.detail.payments.delete' },
      onApprove,
      onCancel,
      onDelete,
    }),
    [onApprove, onCancel, onDelete],
  );
  return (
    <>
      <QueryDataTable
        queryHook={usePaymentsPage}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.nomina-empleado' }}
        firstStep="Sus pagos aparecen aquí cuando se registran en «Nómina»."
        externalFilters={{ filters: { employeeId: employee.id }, areGiven: true }}
        meta={meta}
        autoFocusSearch={false}
      />
      {dialogs}
    </>
  );
}
