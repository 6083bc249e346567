/** An employee's week, in which staff change one day at a time. */
import { Pencil } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { mapRead } from '@/common/async/read';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { useBulkUpsertSchedules, useEmployeeSchedules } from '@/features/staff/records/public/use-employee-schedules';
import { EditDayDialog } from './edit-day-dialog';
import {
  type ScheduleWeekRow,
  shiftLengthText,
  splitShiftDays,
  WEEK_NOT_READ,
  weekRowsOf,
  withEditedDays,
} from './week-rows';

/**
 * Shows one row for each day and opens the dialog for the row whose pencil was pressed. The dialog
 * returns only times; save puts them into the latest week read and sends all of it, because
 * storing replaces the whole week.
 */
export function EmployeeScheduleTable({ employeeId }: { employeeId: string }) {
  const read = useEmployeeSchedules(employeeId);
  // The rows are built again only when the read changes. The table, the dialog and save all use
  // this same mapped week.
  const week = useMemo(() => mapRead(read, weekRowsOf), [read]);
  // Holds the row as it was when the pencil was pressed, so it can be older than week.data by the
  // time of saving.
  const editing = useDialogFor<ScheduleWeekRow>();
  const saving = useBulkUpsertSchedules();

  /** The other days go back as they are now, also when they changed while the dialog was open. */
  async function save(edited: ScheduleWeekRow, times: { startTime: string; endTime: string }) {
    // Without the stored week there is nothing to merge the edited day into, and sending that day
    // alone would drop the others.
    if (!week.data) return void toast.error(WEEK_NOT_READ);
    // Checked again here although the pencils are disabled for such a week: a second slot may have
    // arrived while the dialog was open.
    if (splitShiftDays(week.data).length > 0)
      return void toast.error('Este empleado tiene turnos partidos; guardar desde esta tabla los borraría.');
    // Both times are needed for a working day. Clearing the start of a day from 09:00 to 18:00
    // gives '' and 18:00, which is stored as inactive.
    const isActive = times.startTime !== '' && times.endTime !== '';
    // Only the day and the new times come from the edit. If Tuesday changed elsewhere while Monday
    // was being edited, the Tuesday that is sent is the one in week.data.
    const schedules = withEditedDays(week.data, [{ dayOfWeek: edited.dayOfWeek, ...times, isActive }]);
    try {
      // Awaited so that a rejection skips the success message and lands in the catch. The error
      // goes no further, so the dialog's onSave resolves on failure too.
      await saving.mutateAsync({ employeeId, schedules });
      toast.success(`Horario de ${edited.day} actualizado`);
    } catch (error) {
      toast.error(`Error al actualizar horario: ${(error as Error).message}`);
    }
  }

  return (
    <>
      <DataView read={week} what="los horarios" empty={null}>
        {(rows) => <Week rows={rows} onEdit={editing.show} />}
      </DataView>
      {editing.subject && (
        <EditDayDialog
          key={editing.key}
          {...editing.dialog}
          employeeId={employeeId}
          week={week.data ?? []}
          row={editing.subject}
          disabledReason={saving.reason}
          onSave={save}
        />
      )}
    </>
  );
}

const BLOCKED = 'Edición bloqueada: hay días con turno partido';

/**
 * Gets the number of slots that aren't shown: a day with three passes 2 and reads "+2 franjas sin
 * mostrar".
 */
const unseenSlots = (count: number) => `+${count} ${count === 1 ? 'franja' : 'franjas'} sin mostrar`;

function Week({ rows, onEdit }: { rows: readonly ScheduleWeekRow[]; onEdit: (row: ScheduleWeekRow) => void }) {
  // Decides both the header cell and the button cell of each row, which must appear together or
  // the columns won't line up.
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'hr.employees.edit' });
  // One split day blocks editing on every row, not just its own, because saving any day sends the
  // whole week with one slot per day.
  const split = splitShiftDays(rows);
  return (
    <div className="flex flex-col gap-3">
      {split.length > 0 && (
        <Alert kind="warning" title={`Turno partido en ${split.join(', ')}`}>
          Este empleado tiene más de una franja en {split.length === 1 ? 'ese día' : 'esos días'} y esta tabla solo
          muestra una por día. La edición está bloqueada porque guardar aquí reemplaza la semana completa y borraría las
          franjas que no se ven.
        </Alert>
      )}
      <Table>
        <TableHeader>
          <tr>
            <TableHead>Día</TableHead>
            <TableHead>Hora de Entrada</TableHead>
            <TableHead>Hora de Salida</TableHead>
            <TableHead>Horas</TableHead>
            {mayEdit && <TableHead className="text-right">Acciones</TableHead>}
          </tr>
        </TableHeader>
        <TableBody>
          {rows.map((row) => {
            // An inactive day reads "Descanso" even if it still has times, and so does an empty
            // time on an active day. The length needs both times and an active day; otherwise it
            // is a dash.
            const { day, isActive, startTime, endTime, slotCount } = row;
            // The label also tells why the button is disabled.
            const label = split.length > 0 ? BLOCKED : `Editar horario de ${day}`;
            return (
              <TableRow key={day}>
                <TableCell className="font-medium">
                  {day}
                  {slotCount > 1 && (
                    <span className="ml-2 text-xs font-normal text-warning">{unseenSlots(slotCount - 1)}</span>
                  )}
                </TableCell>
                <TableCell>{(isActive && startTime) || 'Descanso'}</TableCell>
                <TableCell>{(isActive && endTime) || 'Descanso'}</TableCell>
                <TableCell>{isActive && startTime && endTime ? shiftLengthText(row) : '-'}</TableCell>
                {mayEdit && (
                  <TableCell className="text-right">
                    <IconButton
                      label={label}
                      disabled={split.length > 0}
                      icon={<Pencil aria-hidden />}
                      onClick={() => onEdit(row)}
                    />
                  </TableCell>
                )}
              </TableRow>
            );
          })}
        </TableBody>
      </Table>
    </div>
  );
}
