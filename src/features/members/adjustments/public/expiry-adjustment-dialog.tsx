/** Moves one member's expiration to a chosen date: later as a gift, earlier as a sanction. */
import { Lock } from 'lucide-react';
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { GRANT_REASONS, MAX_NOTE_LENGTH, MIN_PENALTY_NOTE_LENGTH } from '@/common/rules/membership/adjustments';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { ADJUSTMENT_REASON_LABELS, daysText } from '../adjustment-texts';
import { type AdjustmentMode, expiryBounds, judgeExpiry } from '../expiry-choice';
import { ReasonSelect } from '../reason-select';
import { useOperationId } from '../use-operation-id';
import { giftOccasion } from './gift-occasion';
import { type ExpiryAdjustmentRequest, type ExpiryMove, NOT_GRANTED } from './use-submit-expiry-adjustment';

interface ExpiryAdjustmentDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  memberId: string;
  memberName?: string | undefined;
  /**
   * Null or undefined leads to NothingToAdjust instead of the form. It may change while the dialog
   * is open, which ExpiryForm allows for.
   */
  expirationDate: string | null | undefined;
  startDate: string | null | undefined;
  /**
   * Used only to name the occasion of a birthday gift.
   */
  birthDate: string | null | undefined;
  /** Throws an error whose message is for the user. */
  onSubmit: (request: ExpiryAdjustmentRequest) => Promise<unknown>;
  isPending: boolean;
}

const TITLE = 'Ajustar vencimiento';
/**
 * Takes its number from the same constant that isNoteShort compares with, so the text and the
 * check cannot drift apart.
 */
const NOTE_TOO_SHORT = `Escribe al menos ${MIN_PENALTY_NOTE_LENGTH} caracteres: esta nota es el respaldo de la sanción.`;

/**
 * Checks only shapes. Whether the date suits the mode is judged by judgeExpiry, and the length of
 * a sanction's note by isNoteShort, because both depend on values outside a single field.
 */
const schema = z.object({
  mode: z.enum(['grant', 'deduct']),
  date: z.string(),
  reasonCode: z.enum(GRANT_REASONS),
  note: z.string().trim(),
});

/**
 * Decides before any form state exists, so ExpiryForm can count on having a calendar day to start
 * from.
 */
export function ExpiryAdjustmentDialog(props: ExpiryAdjustmentDialogProps) {
  const expiration = calendarDay(props.expirationDate);
  return expiration ? <ExpiryForm {...props} expiration={expiration} /> : <NothingToAdjust {...props} />;
}

function ExpiryForm(props: ExpiryAdjustmentDialogProps & { expiration: DayString }) {
  const { open, memberId, memberName } = props;
  // The id changes with an opening, and also on demand after a refusal, without the dialog having
  // to close.
  const [operationId, renewOperationId] = useOperationId(open);
  const network = useOnlineOnlyAction();
  const { hasAccess: mayDeduct } = usePermissionGuard({ access: 'members.detail.remove_days' });
  const form = useZodForm(schema, { mode: 'grant', date: '', reasonCode: 'COURTESY', note: '' });
  // Watched, not read once, because the days, the error, the button's label and the notice are
  // worked out again with each keystroke. The note arrives here as typed; the schema trims it only
  // for save.
  const [chosenMode, date, note] = useWatch({ control: form.control, name: ['mode', 'date', 'note'] });

  // The new date may arrive by sync before the answer, or in place of a lost one. The form still means the move that
  // was sent: it shows no error about its own result, and a second press repeats the same request.
  const [sent, setSent] = useState<ExpiryMove>();
  // Suppose 2026-03-10 was moved to 2026-03-20 and the new date is already in the props. Counting
  // from there, the chosen date would be no move at all. With the same operation and the same date
  // still in the field, the form goes on counting from 2026-03-10, so the days stay 10. Choosing
  // another date ends this, and the count starts from the member's present expiration.
  const hasArrived = sent?.operationId === operationId && sent.newExpirationDate === date && props.expiration === date;
  const expiration = hasArrived ? sent.currentExpirationDate : props.expiration;

  // Without the permission the mode is a grant whatever the form holds, even if the permission
  // goes away after "deduct" was chosen. Use this value below, not chosenMode.
  const mode = mayDeduct ? chosenMode : 'grant';
  const isDeduction = mode === 'deduct';
  const period = { expiration, start: calendarDay(props.startDate) };
  const today = useTodayDateString();
  const { days, error, leavesLapsed } = judgeExpiry(mode, date, period, today);
  // Trimmed before counting, so spaces do not make up the minimum. Grants are exempt: their note
  // is optional.
  const isNoteShort = isDeduction && note.trim().length < MIN_PENALTY_NOTE_LENGTH;
  // The date is asked for before the note, and the result is false when nothing is missing. The
  // dialog shows it only if the network gives no reason of its own.
  const missing =
    days === null ? 'Elige la nueva fecha de vencimiento.' : isNoteShort && 'Falta la nota de la sanción.';

  // The submitted values give only the reason and the note; mode, days and expiration come from
  // the render, where the permission and an early arrival are already accounted for. The note is
  // renamed because the watched, untrimmed one has the same name.
  async function save({ reasonCode, note: reasonNote }: z.output<typeof schema>) {
    if (days === null) return false;
    const move = { operationId, memberId, days, currentExpirationDate: expiration, newExpirationDate: date };
    // Must come before the await: the new date can arrive while the request is still on its way,
    // and hasArrived needs the sent move to recognise it.
    setSent(move);
    // The props serve as the only recipient, since they carry birthDate. An illness gives today; a
    // birthday in May, given on 2026-05-03, gives "cumpleanos 2026-05"; other reasons give
    // undefined.
    const occasionTag = giftOccasion({ reason: reasonCode, hasClosure: false, people: [props], today });
    try {
      // A deduction carries no reason code or occasion, but says whether the member is left
      // lapsed. A grant leaves out the occasion and the note when they are empty, so no empty text
      // is sent for them.
      await props.onSubmit(
        isDeduction
          ? { ...move, mode, reasonNote, leavesLapsed }
          : { ...move, mode, reasonCode, ...(occasionTag && { occasionTag }), ...(reasonNote && { reasonNote }) },
      );
      return true;
    } catch (failure) {
      // Under the same id the server would repeat this answer, or refuse another reason.
      if (failure instanceof ActionError && failure.code === NOT_GRANTED) renewOperationId();
      toast.error(messageForUser(failure, 'No se pudo ajustar el vencimiento'));
      return false;
    }
  }

  // The label, the colour, the reason field and the notice follow mode, so they cannot disagree
  // with what save sends. While days is null, the button reads "Quitar días" without a number and
  // the notice is hidden.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={props.onOpenChange}
      title={TITLE}
      description={`${memberName ? `${memberName} — ` : 'Su membresía '}vence el ${formatDayShort(expiration)}.`}
      submitLabel={isDeduction ? `Quitar ${days === null ? 'días' : daysText(days)}` : 'Guardar'}
      variant={isDeduction ? 'danger' : 'primary'}
      disabledReason={network.reason ?? missing}
      isBusy={props.isPending}
      onSubmit={save}
    >
      {mayDeduct && (
        <ModeSwitch
          mode={mode}
          disabled={form.isBusy}
          onChange={(next) => {
            form.setValue('mode', next);
            // The two modes have different date limits, so a date chosen for one would not fit the
            // other. Clearing it makes the user choose again.
            form.setValue('date', '');
          }}
        />
      )}
      <FormField control={form.control} name="date" mark="required" label="Nueva fecha de vencimiento" error={error}>
        {(field) => <Input {...field} {...expiryBounds(mode, period)} type="date" autoFocus />}
      </FormField>
      {isDeduction ? (
        <Field label="Motivo">
          <Input readOnly value={ADJUSTMENT_REASON_LABELS.PENALTY} />
        </Field>
      ) : (
        <FormField control={form.control} name="reasonCode" label="Motivo">
          {({ value, onChange, disabled }) => <ReasonSelect value={value} onChange={onChange} disabled={disabled} />}
        </FormField>
      )}
      {days !== null && (
        <Alert
          kind={isDeduction ? 'danger' : 'info'}
          className="mb-3 sm:col-span-2"
          title={
            <>
              {isDeduction ? `Se le quitarán ${daysText(days)}.` : `Se le sumarán ${daysText(days)}.`}
              {leavesLapsed && (
                <>
                  {' '}
                  <strong>Quedará vencida</strong> y no podrá entrar hasta que renueve.
                </>
              )}
            </>
          }
        >
          Su vencimiento pasaría del {formatDayShort(expiration)} al {formatDayShort(date)}.
        </Alert>
      )}
      <FormField
        control={form.control}
        name="note"
        mark={undefined}
        className="sm:col-span-2"
        label={
          <>
            Nota <span className="font-normal text-secondary">· {isDeduction ? 'obligatoria' : 'opcional'}</span>
          </>
        }
        hint={
          <>
            {isNoteShort && note !== '' && <ErrorLine>{NOTE_TOO_SHORT}</ErrorLine>}
            Queda en su ficha: es lo que recepción tendrá que leerle cuando reclame.
          </>
        }
      >
        {(field) => (
          <Textarea
            {...field}
            rows={3}
            maxLength={MAX_NOTE_LENGTH}
            aria-invalid={(isNoteShort && note !== '') || undefined}
            placeholder={
              isDeduction
                ? 'Ej. Uso indebido del área de pesas tras dos avisos (23/08)'
                : 'Ej. Disculpa por la avería del aire acondicionado'
            }
          />
        )}
      </FormField>
      {isDeduction && (
        <p className="mb-2 flex items-center gap-1.5 text-sm text-secondary sm:col-span-2">
          <Lock aria-hidden className="size-3.5" /> Sólo gerencia
        </p>
      )}
    </FormDialog>
  );
}

/**
 * Controlled by ExpiryForm, which renders it only for those who may take days away.
 */
interface ModeSwitchProps {
  mode: AdjustmentMode;
  disabled: boolean;
  onChange: (mode: AdjustmentMode) => void;
}

/**
 * The cast to AdjustmentMode holds as long as the items' values are modes; a new item needs its
 * value in that type and in the schema.
 */
const ModeSwitch = ({ mode, disabled, onChange }: ModeSwitchProps) => (
  <RadioGroup
    aria-label="Qué se le hace a la vigencia"
    value={mode}
    disabled={disabled}
    onValueChange={(next) => onChange(next as AdjustmentMode)}
    className="mb-3 grid grid-cols-2 gap-4 sm:col-span-2"
  >
    <RadioItem card value="grant">
      Dar días
    </RadioItem>
    <RadioItem card value="deduct">
      Quitar días
    </RadioItem>
  </RadioGroup>
);

/**
 * Uses no form or operation id, so opening it can send nothing. Closing is all it offers.
 */
const NothingToAdjust = ({ open, onOpenChange }: ExpiryAdjustmentDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>{TITLE}</DialogTitle>
        <DialogDescription>Este socio no tiene una fecha de vencimiento que ajustar.</DialogDescription>
      </DialogHeader>
      <p>
        Sin una membresía a la que sumarle o restarle días no hay nada que ajustar. Véndele o renuévale una y vuelve a
        esta ficha.
      </p>
      <DialogFooter>
        <DialogCancel />
      </DialogFooter>
    </DialogContent>
  </Dialog>
);
