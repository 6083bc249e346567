/** Asks who a person is, or shows it where it is edited elsewhere. */
import { CircleHelp } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDayLong } from '@/common/days/date-texts';
import { personFullName } from '@/common/people/person-name';
import { ROUTES } from '@/common/routing/routes';
import { choicesWith, labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { withRequiredMark } from '@/common/ui/fields/label';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Hint } from '@/common/ui/overlays/tooltip';
import { EmployeeBadge } from '@/features/people/picker/public/user-autocomplete';
import { ExistingUserDialog } from './existing-user-dialog';
import { birthDateLimits, IDENTITY_GENDER_LABELS, type IdentityField } from './identity-rules';
import type { UserIdentityApi } from './use-user-identity-section';

interface UserIdentitySectionProps {
  /**
   * Comes from useUserIdentitySection in the form that owns the section, so the form and these
   * fields work on the same store.
   */
  api: UserIdentityApi;
  /** The colony picker with its label, where the colony is asked. */
  colonySlot?: ReactNode;
  /** Whose page a record that exists leads to. */
  hubUserId?: string;
}

/**
 * Edit mode mounts the summary alone, so no input, existence check on blur or dialog is there.
 * Choosing between two components also keeps the refs and effects of the fields out of the
 * summary.
 */
export const UserIdentitySection = ({ hubUserId, ...props }: UserIdentitySectionProps) =>
  props.api.mode === 'edit' ? <IdentitySummary api={props.api} hubUserId={hubUserId} /> : <IdentityFields {...props} />;

const WILL_CHECK = 'Se verificará automáticamente si el usuario ya existe en el sistema';

/**
 * The word lands in the middle of a Spanish sentence after "el", so it has to be a lower-case
 * masculine noun, such as "correo" or "teléfono".
 */
const detectionHelp = (word: string) => (
  <>
    <strong className="font-semibold">Detección de usuarios existentes:</strong> Al salir de este campo, el sistema
    verificará si el {word} ya está registrado (ej. un socio o empleado). Si existe, podrás vincular esa cuenta en lugar
    de crear una nueva.
  </>
);

/**
 * E-mail and first name are drawn whatever collectFields holds; the remaining fields appear only
 * when it names them. Linking locks the inputs drawn here, but colonySlot comes from the caller,
 * which has to lock its own picker.
 */
function IdentityFields({ api, colonySlot }: UserIdentitySectionProps) {
  const { values, fieldErrors, isLinked, setField, emailProps, phoneProps, dialogProps } = api;
  const linkedNotice = useRef<HTMLDivElement>(null);
  // Keyed by the two values of identifierType, so the dialog's type picks the field to return to.
  // The object is new on each render, but the refs inside stay the same, and both hooks run in a
  // fixed order.
  const identifierFields = { email: useRef<HTMLInputElement>(null), phone: useRef<HTMLInputElement>(null) };
  const has = (field: IdentityField) => api.collectFields.includes(field);
  const isRequired = (field: IdentityField) => api.requiredFields.includes(field);
  // Puts the star into the label text itself: "Teléfono" becomes "Teléfono *" when required. An
  // optional field keeps the bare label, and its Field is told separately that it is optional.
  const markedLabel = (field: IdentityField, label: string) => (isRequired(field) ? `${label} *` : label);

  // For the two fields that are looked up when left. The status role lets screen readers announce
  // the running check without moving the focus out of the field being typed in.
  const checkedLabel = (field: 'email' | 'phone', label: string, word: string, isChecking: boolean) => (
    <span className="inline-flex items-center gap-1.5">
      <span>{withRequiredMark(markedLabel(field, label))}</span>
      <Hint text={detectionHelp(word)}>
        <span>
          <CircleHelp aria-hidden className="size-3.5 text-secondary" />
        </span>
      </Hint>
      {isChecking && (
        <span role="status" className="font-normal text-secondary">
          Verificando...
        </span>
      )}
    </span>
  );
  // The same hook gives the section hook its day, so the calendar limits and the age rule start
  // from the same today.
  const today = useTodayDateString();
  // Shared by the plain inputs and spread first, so that props written after it, such as type or
  // the calendar limits, can add to it or override it. PhoneInput and SelectField are wired by
  // hand because they report the new value and not an event.
  const text = (field: IdentityField) => ({
    value: values[field],
    onChange: (event: { target: { value: string } }) => setField(field, event.target.value),
    disabled: isLinked,
    autoComplete: 'off',
  });

  // The fields close when an account is linked, and its notice goes when it isn't any more.
  const wasLinked = useRef(isLinked);
  // The move has to wait for the commit: the notice is mounted only once isLinked is true, and the
  // e-mail field can't take focus while it is still disabled. It runs after every render, and the
  // ref tells whether anything changed.
  useEffect(() => {
    // The ref starts with the first value, so a form that opens already linked doesn't pull the
    // focus to the notice.
    if (wasLinked.current === isLinked) return;
    wasLinked.current = isLinked;
    // The notice is a plain div, and its tabIndex of -1 is what allows focus from code while
    // keeping it out of the tab order. Unlinking goes to the e-mail field even when the phone led
    // to the account, as that field is there in every form.
    (isLinked ? linkedNotice : identifierFields.email).current?.focus();
  });

  /** Back to the field that was emptied, unless the user emptied it and is in the next one by now. */
  const focusAfterDialog = () => {
    const field = identifierFields[dialogProps.identifierType].current;
    // Matches an editable input or text area, but not a button, the page body or a disabled input.
    // Somebody who has gone on to the next text field therefore keeps the cursor there.
    const isTyping = document.activeElement?.matches(':read-write');
    // Three conditions must hold: the field is mounted and visible, it is empty, and nobody is
    // typing elsewhere. If the phone was refused and emptied while a button has the focus, the
    // phone field is returned; if it still holds text, the result is null. The dialog receives
    // this function as finalFocus.
    return field?.checkVisibility() && !field.value && !isTyping ? field : null;
  };

  // A fragment and not a wrapper, so that notices and fields become direct children of the form's
  // grid and sm:col-span-2 can stretch the notices over both columns. Under the phone, the field's
  // own error goes before conflictError, so the latter shows once the former is gone. While
  // linked, the hints about checking are dropped, since the locked fields can't be retyped.
  return (
    <>
      {isLinked && (
        <div ref={linkedNotice} tabIndex={-1} className="rounded-control outline-none sm:col-span-2">
          <Alert
            title={
              <span className="flex flex-wrap items-center gap-2">
                Usando cuenta de usuario existente; los datos se pre-llenaron y quedan bloqueados.
                {api.existingUserData?.isEmployee && <EmployeeBadge />}
              </span>
            }
            action={
              <Button variant="neutral" size="small" onClick={api.unlink}>
                Desvincular y capturar otros datos
              </Button>
            }
          />
        </div>
      )}
      {api.blockedError && (
        <Alert kind="danger" className="sm:col-span-2">
          {api.blockedError}
        </Alert>
      )}

      <Field
        label={checkedLabel('email', 'Correo Electrónico', 'correo', emailProps.isChecking)}
        mark={isRequired('email') ? undefined : 'optional'}
        error={fieldErrors.email}
        hint={
          !isLinked &&
          (isRequired('email')
            ? WILL_CHECK
            : 'Opcional — necesario para invitarlo a Nubo o enviarle correos. Se verificará si ya existe.')
        }
      >
        <Input
          {...text('email')}
          ref={identifierFields.email}
          type="email"
          onBlur={emailProps.onBlur}
          placeholder="nombre@correo.mx"
        />
      </Field>
      {has('phone') && (
        <Field
          label={checkedLabel('phone', 'Teléfono', 'teléfono', phoneProps.isChecking)}
          optional={!isRequired('phone')}
          error={fieldErrors.phone || api.conflictError}
          hint={!isLinked && WILL_CHECK}
        >
          <PhoneInput
            ref={identifierFields.phone}
            value={values.phone}
            onChange={(phone) => setField('phone', phone)}
            onBlur={phoneProps.onBlur}
            disabled={isLinked}
            placeholder="(555) 123 4567"
          />
        </Field>
      )}
      <Field label={markedLabel('firstName', 'Nombre')} error={fieldErrors.firstName}>
        <Input {...text('firstName')} data-no-codes placeholder="Nombre" />
      </Field>
      {has('lastName') && (
        <Field
          label={markedLabel('lastName', 'Apellidos')}
          optional={!isRequired('lastName')}
          error={fieldErrors.lastName}
        >
          <Input {...text('lastName')} data-no-codes placeholder="Apellidos" />
        </Field>
      )}
      {has('birthDate') && (
        <Field
          label={markedLabel('birthDate', 'Fecha de Nacimiento')}
          optional={!isRequired('birthDate')}
          error={fieldErrors.birthDate}
        >
          <Input {...text('birthDate')} {...birthDateLimits(today)} type="date" />
        </Field>
      )}
      {has('gender') && (
        <Field label={markedLabel('gender', 'Género')} optional={!isRequired('gender')} error={fieldErrors.gender}>
          <SelectField
            value={values.gender}
            onValueChange={(gender) => setField('gender', gender)}
            disabled={isLinked}
            placeholder="Selecciona el género"
          >
            {choicesWith(IDENTITY_GENDER_LABELS, values.gender).map(([gender, label]) => (
              <SelectItem key={gender} value={gender}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
      )}
      {has('colonyId') && colonySlot}
      {has('address') && (
        <Field
          label={markedLabel('address', 'Dirección')}
          optional={!isRequired('address')}
          error={fieldErrors.address}
        >
          <Input {...text('address')} placeholder="Calle, número, ciudad" />
        </Field>
      )}
      <ExistingUserDialog {...dialogProps} finalFocus={focusAfterDialog} />
    </>
  );
}

/**
 * The name is shown whatever is collected, with first name and surnames joined into one fact. The
 * colony has no row here, even when the form collects it.
 */
function IdentitySummary({ api, hubUserId }: Pick<UserIdentitySectionProps, 'api' | 'hubUserId'>) {
  const { values, collectFields } = api;
  // Each entry pairs a label with its text, and the order written here is the order on screen,
  // whatever the order in collectFields. An empty birth date short-circuits before it is
  // formatted, stays an empty string and is shown as a dash like any other missing value.
  const shown = {
    email: ['Correo', values.email],
    phone: ['Teléfono', values.phone],
    birthDate: ['Fecha de nacimiento', values.birthDate && formatDayLong(values.birthDate)],
    gender: ['Género', labelOf(IDENTITY_GENDER_LABELS, values.gender)],
    address: ['Dirección', values.address],
  } as const;
  // The link to edit appears only with a hubUserId; without one the summary is plain text, and the
  // closing note still says where the data is edited.
  return (
    <section className="sm:col-span-2">
      <header className="flex items-center justify-between gap-3">
        <h3 className="text-base font-semibold">Identidad del usuario</h3>
        {hubUserId && (
          <Button variant="neutral" size="small" linkTo={ROUTES.USERS.DETAIL(hubUserId)}>
            Editar identidad
          </Button>
        )}
      </header>
      <Facts className="my-2">
        <Fact name="Nombre">{personFullName({ name: values.firstName, lastName: values.lastName }) || '—'}</Fact>
        {(Object.keys(shown) as (keyof typeof shown)[])
          .filter((field) => collectFields.includes(field))
          .map((field) => (
            <Fact key={field} name={shown[field][0]}>
              {shown[field][1] || '—'}
            </Fact>
          ))}
      </Facts>
      <p className="text-sm text-secondary">
        Estos datos pertenecen al usuario (puede tener otras funciones en el gimnasio) y se editan desde su perfil en el
        hub de Usuarios.
      </p>
    </section>
  );
}
