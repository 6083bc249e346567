/*
 * Edits the start and end time of one weekday and warns about unpaid wages once either time
 * differs from the row. The form's values are watched; while they differ, the week with this day
 * replaced goes to the notice, which can tell what the unpaid days would come to. Nothing is
 * stored here: submitting hands the row and the new times to onSave.
 */
import { z } from 'zod';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useUnpaidWages } from '@/features/staff/payroll/public/unpaid-wages';
import { PAY_BEFORE_SAVING, UnpaidWagesNotice } from '../records/unpaid-wages-notice';
import { endsNextDay, type ScheduleWeekRow, shiftLengthText, withEditedDays, workingDays } from './week-rows';

/**
 * Only equal times are refused: 09:00 to 09:00 fails, while 22:00 to 06:00 passes as a shift that
 * ends the next day. An empty start passes whatever the end is, since it makes a day of rest.
 */
const schema = z
  .object({ startTime: z.string(), endTime: z.string() })
  .refine(({ startTime, endTime }) => !startTime || startTime !== endTime, {
    path: ['endTime'],
    message: 'La hora de salida debe ser posterior a la de entrada',
  });

interface EditDayDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  employeeId: string;
  /**
   * Serves only to work out the warning; onSave gets the row and the times, not this week.
   */
  week: readonly ScheduleWeekRow[];
  row: ScheduleWeekRow;
  disabledReason: string | undefined;
  /** Reports its own outcome. */
  onSave: (row: ScheduleWeekRow, times: z.infer<typeof schema>) => Promise<void>;
}

export function EditDayDialog({ employeeId, week, row, onSave, ...dialog }: EditDayDialogProps) {
  const form = useZodForm(schema, { startTime: row.startTime, endTime: row.endTime }, { mode: 'onChange' });
  const { control } = form;
  const [startTime, endTime] = form.watch(['startTime', 'endTime']);
  const unpaid = useUnpaidWages(employeeId);
  const isChanged = startTime !== row.startTime || endTime !== row.endTime;
  // Marked active even when a time is empty, because workingDays then drops a day that lacks one.
  const edited = { dayOfWeek: row.dayOfWeek, startTime, endTime, isActive: true };
  return (
    <FormDialog
      {...dialog}
      form={form}
      notice={
        isChanged && (
          <UnpaidWagesNotice read={unpaid} change={{ schedules: workingDays(withEditedDays(week, [edited])) }}>
            {PAY_BEFORE_SAVING}
          </UnpaidWagesNotice>
        )
      }
      title="Editar Horario"
      description={`Ajusta el horario para ${row.day}.`}
      submitLabel="Guardar Cambios"
      busyLabel="Guardando..."
      onSubmit={(times) => onSave(row, times)}
    >
      <FormField control={control} name="startTime" label="Hora de Entrada" hint="Vacía, el día es de descanso.">
        {(field) => <TimePicker {...field} />}
      </FormField>
      <FormField
        control={control}
        name="endTime"
        label="Hora de Salida"
        hint={
          endsNextDay({ startTime, endTime }) && `Termina al día siguiente: ${shiftLengthText({ startTime, endTime })}.`
        }
      >
        {(field) => <TimePicker {...field} />}
      </FormField>
    </FormDialog>
  );
}
