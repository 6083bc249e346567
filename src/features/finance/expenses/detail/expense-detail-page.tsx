/** One expense: what it is, what can be done with it, its files and its history. */
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { ExpenseAttachmentsCard } from '../attachments/expense-attachments-card';
import { useExpenseDetailQuery } from '../public/use-expenses';
import { ExpenseActionsBar } from './expense-actions-bar';
import { ExpenseFacts } from './expense-facts';
import { ExpenseHistoryTimeline } from './expense-history-timeline';

/**
 * The key on the actions bar drops an open dialog when the page moves on to another id, so that it
 * can't act on the next expense. Attachments and history are read by the id of the route, each on
 * its own.
 */
export function ExpenseDetailPage({ id }: { id: string }) {
  // One read feeds both the header and the body. Without data the title falls back to "Gasto" and
  // the bar is left out, along with any dialog open in it, while DataView shows the state of the
  // read or the empty text.
  const read = useExpenseDetailQuery(id);
  return (
    <Page>
      <PageHeader
        title={read.data?.concept ?? 'Gasto'}
        subtitle="Detalle de gasto"
        backTo={ROUTES.EXPENSES.LIST}
        backLabel="Volver a Gastos"
        rightContent={read.data && <ExpenseActionsBar key={id} expense={read.data} />}
      />
      <DataView
        read={read}
        what="los datos del gasto"
        empty={{
          title: 'No se encontró el gasto',
          description: 'Se eliminó, o todavía no llega a este equipo.',
        }}
      >
        {(expense) => (
          <div className="grid items-start gap-3 lg:grid-cols-2">
            <ExpenseFacts expense={expense} />
            <div className="flex min-w-0 flex-col gap-3">
              <ExpenseAttachmentsCard expenseId={id} />
              <Card>
                <CardHeader>
                  <CardTitle>Historial</CardTitle>
                </CardHeader>
                <CardContent>
                  <ExpenseHistoryTimeline expenseId={id} />
                </CardContent>
              </Card>
            </div>
          </div>
        )}
      </DataView>
    </Page>
  );
}
