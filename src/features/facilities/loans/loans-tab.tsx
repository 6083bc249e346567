/** What members have borrowed and not brought back. */
import { Bell, Plus, Undo2 } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { tiempoRelativo } from '@/common/days/clock-times';
import { formatMoment } from '@/common/days/date-texts';
import { Button } from '@/common/ui/controls/button';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import {
  lastAnnouncementFor,
  useRecentAnnouncementsStore,
} from '@/features/people/notices/public/recent-announcements';
import { ConditionBadge } from './condition-badge';
import { LoanReminderDialog } from './loan-reminder-dialog';
import { isLoanOverdue, overdueDurationText } from './loan-rules';
import { NewLoanDialog } from './new-loan-dialog';
import { LOAN_CONDITION_OPTIONS } from './public/loan-texts';
import { ReturnLoanDialog } from './public/return-loan-dialog';
import { type ActiveLoanRow, useActiveLoansTable } from './use-loans';

/**
 * The time zone comes from a hook, so this has to be a component that the cell renders; the column
 * list lives outside any component and can't call hooks itself.
 */
function LoanedAt({ instant }: { instant: string }) {
  const zone = useGymTimeZone();
  return formatMoment(instant, zone);
}

/**
 * Looks up the last announcement to this member in the store of recent ones and, if there is one,
 * says how long ago it went out, so that nobody reminds the same person twice unawares. The text
 * ages with the clock tick. A loan whose member has no name shows N/A but still gets the hint,
 * because the lookup goes by userId.
 */
function Borrower({ loan: { memberName, userId } }: { loan: ActiveLoanRow }) {
  const now = useClockTick();
  const last = useRecentAnnouncementsStore(({ recent }) => lastAnnouncementFor(recent, userId));
  return (
    <span className="font-medium">
      {memberName ?? 'N/A'}
      {last && (
        <span className="ml-1.5 text-xs font-normal text-secondary">
          ya le avisaste {tiempoRelativo(last.sentAt, now)} · en este equipo
        </span>
      )}
    </span>
  );
}

/**
 * Whether a loan is overdue isn't stored in the row: it is worked out here from the due date and
 * the ticking clock, so a row can turn from "En tiempo" to "Vencido" with no new data. The verdict
 * and the duration use the same now and so can't contradict each other.
 */
function Due({ date }: { date: string }) {
  const now = useClockTick();
  if (!isLoanOverdue(date, now)) return <Status>En tiempo</Status>;
  return (
    <span className="flex items-center gap-2">
      <Status tone="danger">Vencido</Status>
      <span className="text-xs text-secondary">Hace {overdueDurationText(date, now)}</span>
    </span>
  );
}

/**
 * What the actions column needs from the tab. COLUMNS is a constant outside the component and
 * can't reach its dialogs, so LoansTab hands these two over as the table's meta.
 */
interface Actions {
  remind: (loan: ActiveLoanRow) => void;
  takeBack: (loan: ActiveLoanRow) => void;
}

/**
 * The column keys are also the names by which selectLoans sorts and filters: it reads the loan's
 * field of that name, and looks for the filter under conditionWhenLoaned. Renaming a key here
 * without changing it there breaks that column's sorting or filter.
 */
const COLUMNS: DataTableColumn<ActiveLoanRow>[] = [
  {
    accessorKey: 'memberName',
    header: 'Miembro',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '26%', minWidth: '10rem' },
    cell: ({ row }) => <Borrower loan={row.original} />,
  },
  {
    accessorKey: 'itemName',
    header: 'Artículo',
    enableSorting: true,
    cell: ({ row }) => row.original.itemName ?? 'N/A',
  },
  {
    accessorKey: 'loanedAt',
    header: 'Fecha Préstamo',
    enableSorting: true,
    cell: ({ row }) => <LoanedAt instant={row.original.loanedAt} />,
  },
  {
    id: 'status',
    // The column is called status, yet its value is the due date, since every loan listed has the
    // same status. selectLoans makes the same swap when it sorts.
    accessorFn: ({ expectedReturnDate }) => expectedReturnDate,
    header: 'Estado',
    enableSorting: true,
    cell: ({ row }) => <Due date={row.original.expectedReturnDate} />,
  },
  {
    accessorKey: 'conditionWhenLoaned',
    header: 'Condición',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: LOAN_CONDITION_OPTIONS },
    cell: ({ row }) => <ConditionBadge condition={row.original.conditionWhenLoaned} />,
  },
  {
    accessorKey: 'loanNotes',
    header: 'Notas',
    enableSorting: false,
    meta: { minWidth: '5rem', yields: true },
    // An empty note gets the dash too, which ?? would let through as a blank cell.
    cell: ({ row }) => row.original.loanNotes || '-',
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row: { original: loan }, table }) => {
      // The cast turns off type checking between the table and this cell: a table that uses
      // COLUMNS without passing Actions as its meta fails right here.
      const { remind, takeBack } = table.options.meta as Actions;
      return (
        <PermissionGuard access="loans.active.return">
          <span className="flex justify-end gap-1.5">
            <Button
              variant="neutral"
              text
              size="small"
              icon={<Bell aria-hidden />}
              title="Recordarle que pase a devolverlo"
              onClick={() => remind(loan)}
            >
              <span className="max-xl:sr-only">Recordar</span>
            </Button>
            <Button variant="neutral" outline size="small" icon={<Undo2 aria-hidden />} onClick={() => takeBack(loan)}>
              Devolver
            </Button>
          </span>
        </PermissionGuard>
      );
    },
  },
];

export function LoansTab() {
  // There is no row to lend from, so true merely marks the dialog as open.
  const lending = useDialogFor<true>();
  const returning = useDialogFor<ActiveLoanRow>();
  // The time is taken once, at the click, and travels with the loan, so the reminder is built on
  // one fixed moment and not on a ticking clock.
  const reminding = useDialogFor<{ loan: ActiveLoanRow; now: number }>();
  // Needed as a value besides the guard around the button, because the dialog depends on it as
  // well: if the right goes away while the dialog is open, the dialog goes too.
  const mayLend = usePermissionGuard({ access: 'loans.active.lend' }).hasAccess;
  const actions: Actions = {
    takeBack: returning.show,
    remind: (loan) => reminding.show({ loan, now: Date.now() }),
  };
  // The dialog gets its loan from here and not from the table's rows, so it doesn't depend on the
  // row still being in the live list, which a loan leaves once it is no longer active.
  const returned = returning.subject;
  return (
    <>
      <QueryDataTable
        queryHook={useActiveLoansTable}
        columns={COLUMNS}
        columnPicker={{ storageKey: 'nubo.columnas.prestamos-socios' }}
        firstStep={{
          access: 'loans.active.lend',
          text: 'Nadie tiene algo prestado. Presta un artículo con «Nuevo Préstamo».',
        }}
        meta={actions}
        extraButtons={
          <PermissionGuard access="loans.active.lend">
            <Button icon={<Plus aria-hidden />} onClick={() => lending.show(true)}>
              Nuevo Préstamo
            </Button>
          </PermissionGuard>
        }
      />
      {mayLend && lending.subject && <NewLoanDialog key={lending.key} {...lending.dialog} />}
      {returned && (
        <ReturnLoanDialog
          key={returning.key}
          {...returning.dialog}
          loan={{
            loanId: returned.id,
            itemName: returned.itemName ?? '',
            conditionWhenLoaned: returned.conditionWhenLoaned,
          }}
          onReturned={(_, earlier) => void toast.success(earlier ?? 'Devolución registrada correctamente')}
          onFailed={(description) => void toast.error('No se pudo registrar la devolución', { description })}
        />
      )}
      {reminding.subject && <LoanReminderDialog key={reminding.key} {...reminding.subject} {...reminding.dialog} />}
    </>
  );
}
