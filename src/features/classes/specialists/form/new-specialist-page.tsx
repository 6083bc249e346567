/** Registers a specialist, or changes what members can book with one. */
import { Save } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useReport } from '@/common/replica/use-report';
import { ROUTES } from '@/common/routing/routes';
import { INSTRUCTOR_ROLES } from '@/common/rules/people/staff-roles';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { hasBadText } from '@/common/ui/forms/form';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import { AppointmentsGuard } from '@/features/classes/calendar/public/appointments-guard';
import { usePrefillEmailFromUrl } from '@/features/people/identity/public/prefill-email';
import { useUserIdentitySection } from '@/features/people/identity/public/use-user-identity-section';
import { UserIdentitySection } from '@/features/people/identity/public/user-identity-section';
import { useRolPorOmision } from '@/features/settings/roles/public/default-role';
import { RolPorOmisionAlert } from '@/features/settings/roles/public/rol-por-omision-alert';
import { fetchSpecialist, fetchSpecialistServices, type Specialist } from '../public/specialists';
import { BookingFields } from './booking-fields';
import { ProfileFields } from './profile-fields';
import { ScheduleFields } from './schedule-fields';
import { ServiceFields } from './service-fields';
import {
  type FormErrors,
  formOfSpecialist,
  newSpecialist,
  type SpecialistFormState,
  type StatusChoice,
  validateSpecialistForm,
} from './specialist-form';
import { type PartialSaveReport, useSaveSpecialist } from './use-save-specialist';

/** With an id it edits. */
export const NewSpecialistPage = ({ id }: { id?: string }) => (
  <AppointmentsGuard
    access={id ? 'classes.appointments.specialists.edit' : 'classes.appointments.specialists.new'}
    subtitle={`No tienes permisos para ${id ? 'editar' : 'registrar'} especialistas`}
    needs={id ? 'actualización' : 'creación'}
  >
    <Page>
      <PageHeader
        title={id ? 'Editar Especialista' : 'Nuevo Especialista'}
        subtitle={id ? 'Actualiza la información del especialista' : 'Registra un nuevo especialista en el sistema'}
        backTo={ROUTES.APPOINTMENTS.LIST}
        backLabel="Volver a citas"
      />
      {id ? <EditSpecialist key={id} id={id} /> : <SpecialistForm />}
    </Page>
  </AppointmentsGuard>
);

/**
 * Both reads must succeed: if one fails, the whole load fails and no form is built from half the
 * data. 'all' includes inactive services, which would otherwise be missing from the form. A
 * specialist that is not found comes out as null, which the caller tells apart from undefined, the
 * state before any answer.
 */
async function loadSpecialistForEdit(id: string) {
  const [specialist, services] = await Promise.all([fetchSpecialist(id), fetchSpecialistServices(id, 'all')]);
  return specialist && { specialist, form: formOfSpecialist(specialist, services) };
}

/**
 * The page gives this component the id as its key, so another id mounts it afresh, with a new
 * visit and a new read, rather than leaving the previous person's form in place.
 */
function EditSpecialist({ id }: { id: string }) {
  // Read anew at each visit, and never again while somebody edits.
  const [visit] = useState(() => crypto.randomUUID());
  // The random visit makes the cache key unique to this mount, so an earlier visit's data is not
  // reused. The infinite stale time then keeps the data from counting as outdated while the form
  // is open.
  const read = useReport(['specialist-form', id, visit], () => loadSpecialistForEdit(id), { staleTime: Infinity });
  // Checked before the data, so that a failed read never leads to a form. The retry is disabled
  // while a read is under way.
  if (read.error)
    return (
      <Alert
        kind="danger"
        title="Error al cargar datos"
        action={<RetryButton disabled={read.isFetching} onClick={() => void read.refetch()} />}
      >
        {read.error.message || 'Error al cargar datos del especialista'}
      </Alert>
    );
  // Null is an answer, "no such specialist", so no retry is offered. Undefined, handled next,
  // means that there is no answer yet.
  if (read.data === null)
    return (
      <Alert kind="danger" title="Error al cargar datos">
        Especialista no encontrado
      </Alert>
    );
  if (!read.data) return <Alert>Cargando información del especialista...</Alert>;
  // The form is mounted only once the data is there, because it copies them into its state a
  // single time.
  return <SpecialistForm stored={read.data} />;
}

/**
 * Typed by StatusChoice, so a new status without a label does not compile. The order here is the
 * order in the select.
 */
const STATUS_CHOICES: Record<StatusChoice, string> = {
  activo: 'Activo',
  inactivo: 'Inactivo',
  pendiente: 'Pendiente de Aprobación',
};

interface SpecialistFormProps {
  /**
   * Both halves of what was read: the specialist fills the identity fields, and the form is the
   * starting point as well as what the save hook is given as stored.
   */
  stored?: { specialist: Specialist; form: SpecialistFormState };
}

/**
 * Registers without stored data and edits with it. What the user types lives in two places: the
 * identity hook holds the personal data, and the local state holds profile, booking rules,
 * services and days. Submitting validates both and hands over to the save hook, whose report of a
 * partial save is shown above the fields.
 */
function SpecialistForm({ stored }: SpecialistFormProps) {
  const isNew = !stored;
  // Read at the first render only; a later change of stored would not reach the fields.
  const [form, setForm] = useState(() => stored?.form ?? newSpecialist());
  // Builds on the latest state, so two changes in one event do not undo each other. The merge is
  // shallow: a nested value such as the cancellation policy must be passed complete.
  const change = (changes: Partial<SpecialistFormState>) => setForm((before) => ({ ...before, ...changes }));
  // Replaced at each submit and not while typing, so a message stays until the next attempt even
  // when its field has been corrected.
  const [errors, setErrors] = useState<FormErrors>({});
  const element = useRef<HTMLFormElement>(null);

  const identity = useUserIdentitySection({
    mode: isNew ? 'create' : 'edit',
    collectFields: ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address'],
    requiredFields: ['firstName', 'lastName', 'email', 'phone'],
  });
  usePrefillEmailFromUrl(identity.prefillEmail);
  const { seed } = identity;
  const specialist = stored?.specialist;
  // Copies the stored person into the identity fields, with '' for what is missing. It runs again
  // whenever specialist or seed changes identity and would then overwrite what was typed, so both
  // have to stay the same object between renders.
  useEffect(() => {
    if (!specialist) return;
    const { firstName, lastName, user } = specialist;
    const { email, phone, birthDate, gender, address } = user;
    seed({
      firstName,
      lastName,
      email: email ?? '',
      phone: phone ?? '',
      birthDate: birthDate ?? '',
      gender: gender ?? '',
      address: address ?? '',
    });
  }, [specialist, seed]);

  // Joins both halves of the input, so that an edit in either counts as unsaved.
  const edits = useUserChanges(() => ({ ...form, ...identity.values }));
  const roleRule = useRolPorOmision(INSTRUCTOR_ROLES, 'appointments:create', 'especialistas');
  const network = useOnlineOnlyAction();
  // The save hook gets the stored form next to the id, which lets it compare and send only the
  // differences. After a complete save the edits are forgotten, so they no longer count as
  // unsaved.
  const { save, isSaving, report } = useSaveSpecialist({
    stored: stored && { id: stored.specialist.id, form: stored.form },
    identity,
    roleRule,
    onSaved: edits.forget,
  });
  const saveLabel = isNew ? 'Registrar Especialista' : 'Actualizar Especialista';
  // Only registering can be refused on account of the role. Nothing is refused while the rule is
  // still loading, nor when the identity section is linked to an existing person.
  const isRefused = isNew && !roleRule.cargando && !roleRule.puedeAsignar && !identity.isLinked;
  // Being offline comes first, as it blocks edits too. The result is false when nothing stands in
  // the way.
  const disabledReason = network.blocked ? network.reason : isRefused && roleRule.motivo;

  function submit() {
    // The same conditions that hold back the button are checked here, so a submit that comes by
    // another way, such as Enter in a field, meets them too. The element is set by now, since only
    // the form's own event leads here.
    if (isSaving || disabledReason || hasBadText(element.current!)) return;
    // The personal data is validated only when registering; for an edit the flag is simply true.
    // The rest is validated even if the identity fails, so all messages appear after one press.
    const found = validateSpecialistForm(form, !isNew || identity.validate());
    // Set also when empty, which clears the messages of an earlier attempt before saving.
    setErrors(found);
    if (Object.keys(found).length === 0) return save(form);
    // Once the errors are on the screen.
    requestAnimationFrame(() =>
      element.current
        ?.querySelector('[aria-invalid=true], [data-fields] [role=alert]')
        ?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
    );
  }

  // The data-fields attribute is what submit searches for field errors. The summary and the
  // partial-save alert stand outside it, so scrolling goes to the first faulty field and not to an
  // alert above the fields.
  return (
    <form
      ref={element}
      noValidate
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and reload the page, losing what was
        // typed.
        event.preventDefault();
        // React passes a submit up the component tree, even out of a form rendered in a dialog
        // elsewhere in the page. Only a submit of this very form may save the specialist.
        if (event.target === event.currentTarget) submit();
      }}
    >
      {isNew && <RolPorOmisionAlert omision={roleRule} />}
      <GuardedEdits edits={edits}>
        {report && <PartialSave report={report} saveLabel={saveLabel} />}
        <ErrorSummary errors={errors} />
        <div data-fields className="grid items-start gap-3 xl:grid-cols-2">
          <div className="flex min-w-0 flex-col gap-3">
            <Section title="Información Personal" note="Datos básicos del especialista">
              <div className="grid gap-x-4 sm:grid-cols-2">
                <UserIdentitySection api={identity} hubUserId={specialist?.userId} />
              </div>
            </Section>
            <Section title="Información Profesional" note="Especialidad, experiencia y certificaciones">
              <ProfileFields form={form} change={change} errors={errors} />
            </Section>
            <Section title="Configuración de Citas" note="Parámetros para el agendamiento">
              <BookingFields form={form} change={change} errors={errors} />
            </Section>
            <Section title="Estado y Acceso" note="Configuración de cuenta">
              <Field label="Estado">
                <SelectField value={form.status} onValueChange={(status) => change({ status: status as StatusChoice })}>
                  {Object.entries(STATUS_CHOICES).map(([value, label]) => (
                    <SelectItem key={value} value={value}>
                      {label}
                    </SelectItem>
                  ))}
                </SelectField>
              </Field>
            </Section>
          </div>
          <div className="flex min-w-0 flex-col gap-3">
            <Section
              title="Configuración de Servicios"
              note="Tipos de consulta, duración y precios"
              badge={`${form.services.length} ${form.services.length === 1 ? 'servicio' : 'servicios'}`}
            >
              <ServiceFields services={form.services} onChange={(services) => change({ services })} errors={errors} />
            </Section>
            <Section title="Horarios de Disponibilidad" note="Configura los días y horarios de trabajo">
              <ScheduleFields days={form.days} onChange={(days) => change({ days })} errors={errors} />
            </Section>
          </div>
        </div>
      </GuardedEdits>
      <div data-main-action className="flex justify-end gap-2">
        <Button variant="neutral" linkTo={ROUTES.APPOINTMENTS.LIST}>
          Cancelar
        </Button>
        <Button type="submit" icon={<Save aria-hidden />} isLoading={isSaving} disabledReason={disabledReason}>
          {isSaving ? 'Guardando...' : saveLabel}
        </Button>
      </div>
    </form>
  );
}

interface SectionProps {
  title: string;
  note: string;
  badge?: string;
  children: ReactNode;
}

/**
 * The badge takes the free space to its left and so sits at the right edge of the header; without
 * text it is left out.
 */
const Section = ({ title, note, badge, children }: SectionProps) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      <CardDescription>{note}</CardDescription>
      {badge && <Badge className="ml-auto">{badge}</Badge>}
    </CardHeader>
    <CardContent className="pt-3">{children}</CardContent>
  </Card>
);

const SHOWN_ERRORS = 5;

/**
 * Lists the first five messages and counts the rest: with 7 errors the title says 7, five are
 * listed and the last line reads "...y 2 error(es) más". Without errors it renders nothing.
 */
function ErrorSummary({ errors }: { errors: FormErrors }) {
  const messages = Object.entries(errors);
  const count = messages.length;
  if (count === 0) return null;
  return (
    <Alert kind="danger" title={`Se encontraron ${count} error${count === 1 ? '' : 'es'} en el formulario`}>
      <p>Por favor revisa los campos marcados y corrige los errores antes de continuar.</p>
      <ul className="list-disc pl-4">
        {messages.slice(0, SHOWN_ERRORS).map(([key, message]) => (
          <li key={key}>{message}</li>
        ))}
      </ul>
      {count > SHOWN_ERRORS && <p>...y {count - SHOWN_ERRORS} error(es) más</p>}
    </Alert>
  );
}

/**
 * Takes the label from the form so that the text names the button exactly as it is shown. Its
 * promise that nothing is repeated rests on the save hook remembering what has already been
 * stored.
 */
const PartialSave = ({ report, saveLabel }: { report: PartialSaveReport; saveLabel: string }) => (
  <Alert kind="warning" title={report.headline}>
    <p>
      Vuelve a pulsar <strong>{saveLabel}</strong> para completar lo que falta: no se repetirá nada de lo que ya se
      guardó.
    </p>
    <div className="mt-2 grid gap-3 sm:grid-cols-2">
      <Outcomes title="Ya guardado" texts={report.saved} />
      <Outcomes title="Pendiente" texts={report.failed} />
    </div>
  </Alert>
);

/**
 * The text itself is the key, so the texts within one list should differ.
 */
const Outcomes = ({ title, texts }: { title: string; texts: readonly string[] }) => (
  <div>
    <p className="font-medium">{title}</p>
    <ul className="list-disc pl-4">
      {texts.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  </div>
);
