/** What is known of one expense. What it doesn't have is left out. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { calendarDay } from '@/common/days/calendar-days';
import { formatDay, formatMoment } from '@/common/days/date-texts';
import { personFullName } from '@/common/people/person-name';
import { paymentReferenceLabel } from '@/common/rules/expenses/payment-reference';
import { Card, CardContent } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { expenseCategoryLabel, expensePaymentMethodLabel, expenseTypeLabel } from '../public/expense-labels';
import { usePurchaseOrderOfExpense } from '../public/use-expenses';
import { ExpenseAmount } from '../records/expense-amount';
import type { ExpenseWithRelations } from '../records/expense-reads';
import { ExpenseStatusBadge } from '../records/expense-status';

export function ExpenseFacts({ expense }: { expense: ExpenseWithRelations }) {
  const zone = useGymTimeZone();
  // Called also when the expense has no order, since a hook can't be skipped between renders.
  const order = usePurchaseOrderOfExpense(expense.purchaseOrderId);
  const { authorizedByEmployee, paymentMethod } = expense;
  // The order of the keys is the order on screen, and a falsy value drops its line, so null and
  // empty text both disappear. The key of the payment reference is computed: a label equal to
  // another name here would overwrite that fact. The expense's date is a calendar day and takes no
  // zone, whereas paidAt is an instant and needs the gym's. An order not read yet, or without a
  // folio, reads "a proveedor".
  const facts = {
    'Fecha del gasto': formatDay(calendarDay(expense.date)),
    'Previsto para': expense.dueDate && formatDay(expense.dueDate),
    Categoría: expenseCategoryLabel(expense),
    Tipo: expenseTypeLabel(expense.expenseType),
    Sucursal: expense.branch?.name ?? 'Sin asignar',
    'Pago del pedido': expense.purchaseOrderId && (order?.folio || 'a proveedor'),
    'Método de pago': expensePaymentMethodLabel(paymentMethod),
    [paymentReferenceLabel(paymentMethod)]: expense.paymentReference,
    'Pagado el': expense.paidAt && formatMoment(expense.paidAt, zone),
    'Recibido por': expense.receivedBy,
    'Autorizado por': authorizedByEmployee && personFullName(authorizedByEmployee.user),
    'N° de factura': expense.invoiceNumber,
    Comentarios: expense.comments,
  };
  // The amount stays out of the facts and goes through ExpenseAmount, which hides it from a reader
  // who may not see it; createdBy goes along for that decision.
  return (
    <Card aria-label="Datos del gasto">
      <CardContent className="pb-2">
        <div className="mb-2 flex items-center justify-between gap-4">
          <p className="font-display text-2xl font-semibold tabular-nums">
            <ExpenseAmount amount={expense.amount} createdBy={expense.createdBy} />
          </p>
          <ExpenseStatusBadge status={expense.status} tinted />
        </div>
        <Facts className="whitespace-pre-wrap wrap-anywhere">
          {Object.entries(facts).map(
            ([name, value]) =>
              value && (
                <Fact key={name} name={name}>
                  {value}
                </Fact>
              ),
          )}
        </Facts>
      </CardContent>
    </Card>
  );
}
