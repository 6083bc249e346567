/** Makes somebody an instructor, or changes what the gym says of them; who they are is edited on their own page. */
import { type ReactNode, useEffect } from 'react';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { FormPage, type FormPageProps } from '@/common/page/form-page';
import { RecordGate } from '@/common/page/record-gate';
import { ROUTES } from '@/common/routing/routes';
import { useLeavePage } from '@/common/routing/use-leave-page';
import { INSTRUCTOR_ROLES } from '@/common/rules/people/staff-roles';
import { choicesWith } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { type Instructor, useInstructor } from '@/features/classes/templates/public/instructors';
import { usePrefillEmailFromUrl } from '@/features/people/identity/public/prefill-email';
import {
  type IdentitySectionOptions,
  useUserIdentitySection,
} from '@/features/people/identity/public/use-user-identity-section';
import { UserIdentitySection } from '@/features/people/identity/public/user-identity-section';
import { useMissingEmail } from '@/features/people/users/public/missing-email';
import { useRolPorOmision } from '@/features/settings/roles/public/default-role';
import { RolPorOmisionAlert } from '@/features/settings/roles/public/rol-por-omision-alert';
import { useDefaultRoleCheck } from '@/features/settings/roles/public/use-default-role-check';
import { useCreateInstructor, useUpdateInstructor } from './use-instructor-changes';

/**
 * The presence of an id decides everything here: which permission is asked for, how the refusal is
 * worded and which form is mounted. The two forms are separate components because they use
 * different hooks, and hooks may not be called conditionally.
 */
export const InstructorFormPage = ({ id }: { id?: string }) => (
  <ClassesGuard
    access={id ? 'classes.group_classes.instructors.edit' : 'classes.group_classes.instructors.new'}
    subtitle={`No tienes permisos para ${id ? 'editar' : 'registrar'} instructores`}
    needs={id ? 'actualización' : 'creación'}
  >
    {id ? <EditInstructor id={id} /> : <NewInstructor />}
  </ClassesGuard>
);

/**
 * The keys are what is saved and the values what the list shows. The select also hands the form's
 * default status to choicesWith, beside these labels.
 */
const STATUS_LABELS = { active: 'Activo', inactive: 'Inactivo', vacation: 'Vacaciones' };
/**
 * Shown as a hint under the field; they do not limit what may be typed.
 */
const SUGGESTIONS = ['Yoga', 'Pilates', 'Spinning', 'Crossfit', 'Funcional'];

/**
 * Trimming happens in the schema, so a bio of nothing but spaces reaches save as an empty string
 * and is treated as no bio.
 */
const text = z.string().trim();
/** Items separated by commas. */
const list = z.string().transform((typed) =>
  typed
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean),
);
/**
 * The two lists are typed as one text and come out as arrays: 'Yoga,, Pilates ,' becomes ['Yoga',
 * 'Pilates'], and a blank text becomes []. z.custom without a check accepts whatever it gets, so
 * status is typed here but not tested against STATUS_LABELS.
 */
const schema = z.object({
  bio: text,
  specialties: list,
  certifications: list,
  status: z.custom<Instructor['status']>(),
});
/**
 * What the fields hold, with both lists still as text; Profile below is what save receives after
 * parsing, with both lists as arrays.
 */
type ProfileValues = z.input<typeof schema>;
type Profile = z.output<typeof schema>;

const NEW_PROFILE: ProfileValues = { bio: '', specialties: '', certifications: '', status: 'active' };

interface InstructorFormProps extends Omit<FormPageProps<ProfileValues, Profile>, 'children'> {
  /** Above the cards. */
  notices?: ReactNode;
  /** Who the instructor is. */
  identity: ReactNode;
}

/** Tells a failure in a notice and stays on the form. */
async function saving(save: () => Promise<unknown>): Promise<unknown> {
  try {
    // The await matters: if the promise were returned as it is, its rejection would pass by this
    // catch and reach the caller.
    return await save();
  } catch (error) {
    console.error('Error saving instructor:', error);
    toast.error(messageForUser(error, 'Error al guardar el instructor'));
    return false;
  }
}

/**
 * The part that creating and editing share. The caller brings the form, the save and the identity
 * fields; whatever is not a notice or the identity goes on to FormPage untouched.
 */
function InstructorForm({ notices, identity, ...page }: InstructorFormProps) {
  const { control } = page.form;
  return (
    <FormPage {...page}>
      {notices}
      <div className="grid items-start gap-3 lg:grid-cols-2">
        <Card>
          <CardHeader>
            <CardTitle>Información Personal</CardTitle>
            <CardDescription>Datos básicos del instructor</CardDescription>
          </CardHeader>
          <div className="grid gap-x-4 p-4 pt-3 sm:grid-cols-2">
            {identity}
            <FormField control={control} name="status" label="Estado" className="pt-2">
              {({ onChange, ...field }) => (
                <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar estado">
                  {choicesWith(STATUS_LABELS, page.form.formState.defaultValues?.status).map(([status, label]) => (
                    <SelectItem key={status} value={status}>
                      {label}
                    </SelectItem>
                  ))}
                </SelectField>
              )}
            </FormField>
          </div>
        </Card>
        <Card>
          <CardHeader>
            <CardTitle>Perfil Profesional</CardTitle>
            <CardDescription>Especialidades y certificaciones</CardDescription>
          </CardHeader>
          <div className="flex flex-col p-4 pt-3">
            <FormField control={control} name="bio" label="Biografia">
              {(field) => <Textarea {...field} rows={3} placeholder="Breve descripción del instructor..." />}
            </FormField>
            <FormField
              control={control}
              name="specialties"
              label="Especialidades"
              hint={`Sugerencias: ${SUGGESTIONS.join(', ')}...`}
            >
              {(field) => <Textarea {...field} rows={2} placeholder="Yoga, Pilates, Funcional (separadas por comas)" />}
            </FormField>
            <FormField control={control} name="certifications" label="Certificaciones">
              {(field) => (
                <Textarea
                  {...field}
                  rows={2}
                  placeholder="Certificación Yoga Alliance, Instructor HIIT (separadas por comas)"
                />
              )}
            </FormField>
          </div>
        </Card>
      </div>
    </FormPage>
  );
}

/**
 * The phone is asked for but may stay empty. Both modes spread this into their identity section,
 * so a field added here appears when creating and when editing.
 */
const IDENTITY = {
  collectFields: ['firstName', 'lastName', 'email', 'phone'],
  requiredFields: ['firstName', 'lastName', 'email'],
} satisfies Partial<IdentitySectionOptions>;

const LINK_ONLY_TITLE = 'Sólo puedes vincular a alguien que ya tenga cuenta';
const LINK_ONLY_MESSAGE =
  'Tu rol no puede crear la cuenta de una persona nueva (lo que pide «Crear la cuenta de una persona nueva»). ' +
  'Escribe el correo de alguien que ya tenga cuenta para vincularlo.';

/**
 * Ends a save that must not go on. The false it returns has the same meaning as in saving: nothing
 * was stored and the form stays. Without a message it stops silently.
 */
const refuse = (message: string | null | undefined) => {
  if (message) toast.error(message);
  return false;
};

/**
 * Two sets of state meet here: the profile in the zod form and the person in the identity section.
 * Saving checks the person, the permission and the role before the first write, so a refusal
 * leaves nothing half done.
 */
function NewInstructor() {
  const leaveFor = useLeavePage();
  const identity = useUserIdentitySection({ mode: 'create', ...IDENTITY });
  // The identity fields are not part of the schema, so their values are passed in beside it as
  // alsoEdited.
  const form = useZodForm(schema, NEW_PROFILE, { alsoEdited: identity.values });
  usePrefillEmailFromUrl(identity.prefillEmail);
  const { hasAccess: mayCreatePerson } = usePermissionGuard({
    access: 'classes.group_classes.instructors.new.new_person',
  });
  // The same rule serves three places: the alert above the cards, the condition that opens the
  // form, and the check made on saving.
  const rule = useRolPorOmision(INSTRUCTOR_ROLES, 'classes:create', 'instructores');
  const checkRole = useDefaultRoleCheck(rule, 'No puedes dar de alta este instructor.');
  const storeEmail = useMissingEmail(identity);
  const create = useCreateInstructor();

  // True as long as the user may not create people and has not linked an existing account; linking
  // one turns it off.
  const isLinkOnly = !mayCreatePerson && !identity.isLinked;
  // A linked account opens the form even if the rule does not let the default role be assigned;
  // that case is left to checkRole on saving. A new person needs both the permission and an
  // assignable role.
  const isOpen = identity.isLinked || (mayCreatePerson && rule.puedeAsignar);

  const save = ({ bio, certifications, ...profile }: Profile) =>
    saving(async () => {
      // The schema knows nothing of the identity fields, so a valid profile still gets here with
      // an empty name; this is where that is caught.
      if (!identity.validate()) return refuse('Revisa los campos de identidad marcados');
      const { ok, userId, message } = await identity.ensureResolvedOnSubmit();
      if (!ok) return refuse(message);
      // Without a userId, going on would create a person. The permission is therefore tested again
      // on the outcome of resolving, not just on what the form showed earlier.
      if (!userId && !mayCreatePerson) return refuse(LINK_ONLY_MESSAGE);
      // Asked before anything is written. A refusal stops here, while a notice is kept until the
      // instructor exists.
      const { refusal, notice } = await checkRole(userId, identity.existingUserData?.rolDeLaCuenta);
      if (refusal) return refuse(refusal);

      // Comes before the creation, and gives back a function that is called after it, so the user
      // hears about the e-mail once the instructor has been saved.
      const tellMissingEmail = await storeEmail(userId);
      const { firstName, lastName, email, phone } = identity.toUserPayload();
      // Empty optional values are left out instead of being sent as '' or []. The profile rest
      // adds specialties, even when empty, and the status.
      await create.mutateAsync({
        ...(userId && { userId }),
        firstName,
        lastName,
        email,
        ...(phone && { phone }),
        ...(bio && { bio }),
        ...(certifications.length > 0 && { certifications }),
        ...profile,
      });
      toast.success('Instructor creado exitosamente');
      if (notice) toast.warning(notice.titulo, { description: notice.descripcion });
      tellMissingEmail();
      leaveFor(ROUTES.CLASSES.LIST);
      return true;
    });

  // disabledReason is false once the form is open. Otherwise a link-only user reads that they must
  // link an account, and others read the rule's own reason if it has one.
  return (
    <InstructorForm
      title="Nuevo Instructor"
      subtitle="Agrega un nuevo instructor al equipo"
      cancelTo={ROUTES.CLASSES.LIST}
      form={form}
      onSubmit={save}
      disabledReason={!isOpen && (isLinkOnly ? LINK_ONLY_TITLE : (rule.motivo ?? LINK_ONLY_TITLE))}
      notices={
        <>
          <RolPorOmisionAlert omision={rule} />
          {isLinkOnly && (rule.cargando || rule.puedeAsignar) && (
            <Alert kind="warning" title={LINK_ONLY_TITLE}>
              {LINK_ONLY_MESSAGE}
            </Alert>
          )}
        </>
      }
      identity={<UserIdentitySection api={identity} />}
    />
  );
}

/**
 * The id as key gives each instructor a form of their own, so what was typed for one does not
 * carry over to the next.
 */
const EditInstructor = ({ id }: { id: string }) => (
  <RecordGate
    key={id}
    read={useInstructor(id)}
    title="Editar Instructor"
    backTo={ROUTES.CLASSES.LIST}
    backLabel="Volver a Clases"
    what="los datos del instructor"
    keepsForm
    empty={{
      title: 'Instructor no encontrado',
      action: <Button linkTo={ROUTES.CLASSES.LIST}>Volver a Clases</Button>,
    }}
  >
    {(instructor) => <StoredInstructor instructor={instructor} />}
  </RecordGate>
);

/**
 * In an update null clears a column, so an emptied text or list has to become null: '' and [] give
 * null, ['FMFF'] stays as it is.
 */
const orNull = <Value extends string | unknown[]>(value: Value) => (value.length > 0 ? value : null);

/**
 * The identity section is filled from the instructor, but save does not send it; what is saved
 * here is the profile.
 */
function StoredInstructor({ instructor }: { instructor: Instructor }) {
  const leaveFor = useLeavePage();
  const identity = useUserIdentitySection({ mode: 'edit', ...IDENTITY });
  const { firstName, lastName, email, phone } = instructor;
  const { seed } = identity;
  // The effect depends on the single texts and not on the instructor object, so a fresh read with
  // the same values does not seed the section again. Null becomes '' because the fields hold text.
  useEffect(
    () => seed({ firstName: firstName ?? '', lastName: lastName ?? '', email: email ?? '', phone: phone ?? '' }),
    [seed, firstName, lastName, email, phone],
  );

  // Joining with ', ' is the reverse of the schema's list: ['Yoga', 'Pilates'] is shown as 'Yoga,
  // Pilates' and parsed back to the same two items.
  const form = useStoredForm(schema, {
    bio: instructor.bio ?? '',
    specialties: instructor.specialties.join(', '),
    certifications: instructor.certifications?.join(', ') ?? '',
    status: instructor.status,
  });
  // Read during render on purpose: React Hook Form tracks the parts of formState that a render has
  // read, and save relies on this one being up to date.
  const { dirtyFields } = form.formState;

  const update = useUpdateInstructor();
  const save = ({ bio, certifications, specialties, status }: Profile) =>
    saving(async () => {
      // Untouched fields are left out, so a change made to them elsewhere is not overwritten.
      // Emptied specialties are sent as [], not null, because that column's list is not nullable
      // in the profile.
      await update.mutateAsync({
        id: instructor.id,
        data: {
          ...(dirtyFields.bio && { bio: orNull(bio) }),
          ...(dirtyFields.specialties && { specialties }),
          ...(dirtyFields.certifications && { certifications: orNull(certifications) }),
          ...(dirtyFields.status && { status }),
        },
      });
      toast.success('Instructor actualizado exitosamente');
      leaveFor(ROUTES.CLASSES.LIST);
      return true;
    });

  return (
    <InstructorForm
      title="Editar Instructor"
      subtitle="Modifica los datos del instructor"
      backTo={ROUTES.CLASSES.INSTRUCTORS.DETAIL(instructor.id)}
      form={form}
      onSubmit={save}
      identity={<UserIdentitySection api={identity} hubUserId={instructor.userId} />}
    />
  );
}
