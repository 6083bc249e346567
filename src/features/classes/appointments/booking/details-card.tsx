/** Why the client comes, and what goes with the appointment: on the pages that book and edit one. */
import { memo } from 'react';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { Textarea } from '@/common/ui/fields/textarea';

/**
 * The part of a page's form that this card shows and edits. The card keeps no state of its own.
 */
interface AppointmentDetails {
  reason: string;
  notes: string;
  isFirstAppointment: boolean;
  sendReminder: boolean;
}

interface DetailsCardProps extends AppointmentDetails {
  /**
   * Called with just the one field that changed, so the owner must merge it into the rest. It
   * should be the same function from one drawing to the next, or the memo below has no effect.
   */
  change: (changes: Partial<AppointmentDetails>) => void;
  notesPlaceholder: string;
  /**
   * Locks the two text fields, drops their "optional" mark and changes the card's description. The
   * two flags don't depend on it.
   */
  isReadOnly?: boolean;
  /** Of an appointment that can no longer be moved, nobody is reminded. */
  hasFlags?: boolean;
}

/** Memoized, so that a press on another day doesn't draw it again. */
export const DetailsCard = memo(function DetailsCard(props: DetailsCardProps) {
  // By default the card can be edited and shows its flags, so a page that books passes neither.
  // With `hasFlags` false both checkboxes are left out, and their values stay as the owner has
  // them.
  const { change, notesPlaceholder, isReadOnly = false, hasFlags = true } = props;
  // The fields show what the owner passes in: a keystroke goes out through `change` and comes back
  // as a new `reason` or `notes`. An owner that ignores the call leaves the text as it was.
  return (
    <Card>
      <CardHeader>
        <CardTitle>Detalles de la Cita</CardTitle>
        <CardDescription>{isReadOnly ? 'Solo lectura' : 'Información adicional'}</CardDescription>
      </CardHeader>
      <CardContent>
        <Field label="Motivo de la Cita" mark={isReadOnly ? undefined : 'optional'}>
          <Textarea
            value={props.reason}
            onChange={({ target }) => change({ reason: target.value })}
            placeholder="Describe el motivo de la cita..."
            disabled={isReadOnly}
          />
        </Field>
        <Field label="Notas Adicionales" mark={isReadOnly ? undefined : 'optional'}>
          <Textarea
            value={props.notes}
            onChange={({ target }) => change({ notes: target.value })}
            placeholder={notesPlaceholder}
            disabled={isReadOnly}
          />
        </Field>
        {hasFlags && (
          <>
            <LabeledCheckbox
              checked={props.isFirstAppointment}
              onCheckedChange={(isFirstAppointment) => change({ isFirstAppointment })}
              label="Primera cita con este especialista"
            />
            <LabeledCheckbox
              checked={props.sendReminder}
              onCheckedChange={(sendReminder) => change({ sendReminder })}
              label="Enviar recordatorio al cliente"
            />
          </>
        )}
      </CardContent>
    </Card>
  );
});
