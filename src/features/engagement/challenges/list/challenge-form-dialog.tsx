/** The dialog that creates a challenge or changes one. */
import { Plus, X } from 'lucide-react';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { type Control, type ControllerRenderProps, useController } from 'react-hook-form';
import { CHALLENGE_LIMITS } from '@/common/rules/challenges/challenge-rules';
import { choicesWith } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { toast } from '@/common/ui/feedback/toast';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { FieldContext } from '@/common/ui/fields/field-context';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import {
  type Challenge,
  type ChallengeInput,
  KIND_LABELS,
  METRIC_LABELS,
  VALIDATION_LABELS,
} from '../records/challenge';
import { useCreateGymChallenge, useUpdateGymChallenge } from '../records/use-challenge-changes';
import {
  CHALLENGE_FORM_DEFAULTS,
  challengeFormSchema,
  type ChallengeFormValues,
  challengeFormValuesOf,
  TOO_MANY_PRIZES,
} from './challenge-form';

const { TITLE_MAX, DESCRIPTION_MAX, PRIZES_MAX } = CHALLENGE_LIMITS;

interface ChallengeFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Null for a new one. */
  challenge: Challenge | null;
}

/**
 * One form serves both cases: a null challenge starts from the defaults and is created, another
 * starts from its stored values and is updated. What is typed has the schema's input type, and
 * `save` receives its output, with trimmed texts, ISO instants and ranked prizes.
 */
export function ChallengeFormDialog({ challenge, ...dialog }: ChallengeFormDialogProps) {
  const form = useZodForm(challengeFormSchema, challenge ? challengeFormValuesOf(challenge) : CHALLENGE_FORM_DEFAULTS);
  const { control } = form;
  // Both hooks are called whatever the case, since hooks can't be called conditionally. `write`
  // picks the one to use.
  const creation = useCreateGymChallenge();
  const update = useUpdateGymChallenge();

  const write = (data: ChallengeInput) => {
    if (!challenge) return creation.mutateAsync(data);
    // The stored values take the same way through the form and the schema as the typed ones, so
    // that an untouched field compares equal. A start stored as "2020-01-01 06:00:00Z", for
    // instance, is "2020-01-01T06:00:00.000Z" on both sides. Comparing with the raw challenge
    // would take such a difference in spelling for an edit.
    const { data: before } = challengeFormSchema.safeParse(challengeFormValuesOf(challenge));
    // An edit sends what differs from the challenge the form was opened with, so a goal that was
    // synced from elsewhere meanwhile isn't overwritten. A stored challenge that doesn't pass the
    // schema gives no `before`, and then the whole form is sent.
    return update.mutateAsync({
      id: challenge.id,
      data: before ? changedValues(data, before, 'title', 'startsAt', 'endsAt') : data,
    });
  };

  const save = (data: ChallengeInput) =>
    write(data).catch((error: Error) => {
      // The toast tells why it failed, and `false` keeps the dialog open with what was typed, so
      // that saving can be tried again.
      toast.error(error.message);
      return false;
    });

  // Draws the select for a field that holds a code. The three names exist both in the form and in
  // the challenge, so `name` can index either. `onChange` is taken out of the field because the
  // select reports its value through `onValueChange`.
  const choice = (
    name: 'metric' | 'kind' | 'requiresValidation',
    label: string,
    placeholder: string,
    labels: Readonly<Record<string, string>>,
  ) => (
    <FormField control={control} name={name} label={label}>
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder={placeholder}>
          {choicesWith(labels, challenge?.[name]).map(([value, text]) => (
            <SelectItem key={value} value={value}>
              {text}
            </SelectItem>
          ))}
        </SelectField>
      )}
    </FormField>
  );

  return (
    <FormDialog
      {...dialog}
      form={form}
      size="wide"
      title={challenge ? 'Editar reto' : 'Nuevo reto'}
      description="Configura un reto para tus socios. Se publica en la app y los premios los comprometes tú (salen de tu inventario)."
      submitLabel={challenge ? 'Guardar cambios' : 'Crear reto'}
      busyLabel="Guardando…"
      onSubmit={save}
    >
      <FormField control={control} name="title" label="Título" className="col-span-full">
        {(field) => <Input {...field} autoFocus maxLength={TITLE_MAX} placeholder="Reto de asistencia — julio" />}
      </FormField>
      <FormField control={control} name="description" label="Descripción (opcional)" className="col-span-full">
        {(field) => (
          <Textarea {...field} rows={2} maxLength={DESCRIPTION_MAX} placeholder="Detalles del reto para los socios" />
        )}
      </FormField>
      {choice('metric', 'Métrica', 'Selecciona métrica', METRIC_LABELS)}
      <FormField control={control} name="goal" label="Meta">
        {(field) => <Input {...field} type="number" min={1} />}
      </FormField>
      {choice('kind', 'Tipo', 'Selecciona tipo', KIND_LABELS)}
      {choice('requiresValidation', 'Validación presencial', 'Selecciona validación', VALIDATION_LABELS)}
      <FormField control={control} name="startsAt" label="Inicio">
        {(field) => <DayAndTime {...field} timeLabel="Hora de inicio" usualTime="00:00" />}
      </FormField>
      <FormField control={control} name="endsAt" label="Fin">
        {(field) => <DayAndTime {...field} timeLabel="Hora de fin" usualTime="23:59" />}
      </FormField>
      <Prizes control={control} />
    </FormDialog>
  );
}

interface DayAndTimeProps extends ControllerRenderProps<ChallengeFormValues, 'startsAt' | 'endsAt'> {
  /**
   * Names the time picker, because the field's own label goes to the day input.
   */
  timeLabel: string;
  /** Shown until another is typed. */
  usualTime: string;
}

/**
 * Two inputs edit one string, "2026-07-01T06:30". Each joins its new half with the current other
 * half, so changing the day keeps the time and the other way round.
 */
function DayAndTime({ value, onChange, timeLabel, usualTime, ...field }: DayAndTimeProps) {
  // An empty value splits into one empty part, so the day is empty and the time is the usual one.
  // Picking 31 July 2026 as the end then stores "2026-07-31T23:59" without the time being touched.
  // A time picked first gives "T06:30", which the schema refuses until there is a day. The usual
  // time replaces a missing part, not an empty one: "2026-07-31T" shows no time.
  const [day = '', time = usualTime] = value.split('T');
  return (
    <div className="grid grid-cols-[1fr_8rem] gap-2">
      <Input {...field} type="date" value={day} onChange={({ target }) => onChange(`${target.value}T${time}`)} />
      <FieldContext value={null}>
        <TimePicker aria-label={timeLabel} value={time} onChange={(next) => onChange(`${day}T${next}`)} />
      </FieldContext>
    </div>
  );
}

/**
 * Controls the list of labels as one field, so adding, typing and removing each hand the form a
 * new array. Ranks aren't kept here: a prize's number is its position, and the schema gives out
 * the ranks on saving.
 */
function Prizes({ control }: { control: Control<ChallengeFormValues, unknown, ChallengeInput> }) {
  const { field, fieldState } = useController({ control, name: 'prizes' });
  const { value: labels, onChange } = field;
  const list = useRef<HTMLOListElement>(null);
  const adding = useRef<HTMLButtonElement>(null);

  function add() {
    // Without `flushSync` the new row wouldn't be in the page yet on the next line, and the focus
    // would go to the previous prize, or nowhere in an empty list.
    flushSync(() => onChange([...labels, '']));
    list.current?.lastElementChild?.querySelector('input')?.focus();
  }

  return (
    <div role="group" aria-label="Premios" className="col-span-full flex flex-col gap-2 pb-3">
      <div className="flex items-center justify-between">
        <h3 className="text-sm font-medium">Premios</h3>
        <Button
          ref={adding}
          variant="neutral"
          size="small"
          icon={<Plus aria-hidden />}
          disabledReason={labels.length >= PRIZES_MAX && TOO_MANY_PRIZES}
          onClick={add}
        >
          Agregar premio
        </Button>
      </div>
      {labels.length === 0 && <p className="text-sm text-secondary">Sin premios. Un reto puede correr sin premio.</p>}
      <ol ref={list} className="flex flex-col gap-2 empty:hidden">
        {labels.map((label, index) => (
          <li key={index} className="grid grid-cols-[2rem_1fr_auto] items-center gap-2">
            <span className="text-secondary tabular-nums">#{index + 1}</span>
            <Input
              aria-label={`Premio ${index + 1}`}
              aria-invalid={(fieldState.invalid && label.trim() === '') || undefined}
              placeholder="1 mes de membresía"
              value={label}
              onChange={({ target }) => onChange(labels.with(index, target.value))}
            />
            <Button
              variant="neutral"
              text
              aria-label={`Quitar premio ${index + 1}`}
              icon={<X aria-hidden />}
              onClick={({ detail }) => {
                // The second click of a double click would remove the next prize, which has taken this one's place.
                if (detail > 1) return;
                // Rows are keyed by position, so React removes the last row and moves the labels
                // up. Focus left on this button would now belong to the next prize, or vanish
                // along with the last row.
                adding.current?.focus();
                // Removing index 1 from Mes, Termo, Toalla leaves Mes, Toalla, and Toalla becomes
                // number 2.
                onChange(labels.toSpliced(index, 1));
              }}
            />
          </li>
        ))}
      </ol>
      <ErrorLine>{fieldState.error?.message}</ErrorLine>
    </div>
  );
}
