/** Hires somebody: with the account that they have at the gym, or with a new one. */
import { useEffect, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { esRechazoSeguro } from '@/common/server/server-error';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { useZodForm, type ZodForm } from '@/common/ui/forms/use-zod-form';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { useUserIdentitySection } from '@/features/people/identity/public/use-user-identity-section';
import { UserIdentitySection } from '@/features/people/identity/public/user-identity-section';
import { useMissingEmail } from '@/features/people/users/public/missing-email';
import { type AssignableRole, useAssignableRoles } from '@/features/people/users/public/user-roles';
import type { EmployeeOfUser, EmployeeWithNewUser } from '@/features/staff/records/public/employee-services';
import { type EmployeePosition, useEmployeePositions } from '../positions/use-employee-positions';
import { useCreateEmployee } from '../records/use-employee-changes';
import { weekText } from '../schedules/week-rows';
import { AccountFields } from './account-fields';
import {
  classifyEmployeeEmailHit,
  employeeFormSchema,
  type EmployeeFormState,
  newEmployeeForm,
  parseSalaryInput,
} from './employee-form';
import { EmployeeFormShell, type EmployeeFormTab } from './employee-form-shell';
import { EmploymentFields } from './employment-fields';
import { roleChoice } from './role-choice';
import { useProposals } from './use-proposals';

interface NewEmployeeDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Checked at once. */
  initialEmail?: string | undefined;
}

/**
 * One shared array keeps its identity from render to render, where a new [] each time would look
 * like a change to whatever compares it.
 */
const NO_ROLES: AssignableRole[] = [];

/** Mount it anew for each opening. */
export function NewEmployeeDialog({ initialEmail, ...dialog }: NewEmployeeDialogProps) {
  // May be null. It is the branch that the form starts with, and also the one sent when the field
  // is empty.
  const { branchId } = useGymContext();
  const [tab, setTab] = useState<EmployeeFormTab>('personal');
  // The personal data live in this section's own state, outside the form. That is why saving
  // validates twice, and why the edits and errors of the section are handed on separately below.
  const identity = useUserIdentitySection({
    mode: 'create',
    collectFields: ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address'],
    requiredFields: ['firstName', 'email'],
    classifyEmailHit: classifyEmployeeEmailHit,
  });
  const form = useZodForm(employeeFormSchema, newEmployeeForm(branchId), {
    alsoEdited: identity.values,
    // When the schema refuses, save doesn't run, so the checks it would have made are made here:
    // the user sees the faults of the identity and of the role together with the rest. They are on
    // the personal tab, and the week has no check in the schema.
    onInvalid() {
      setTab('personal');
      identity.validate();
      requireRole();
    },
  });
  const { data: roleAnswer } = useAssignableRoles();
  // While the roles are loading, or when their answer is a failure, there are none to choose from
  // or propose.
  const roles = roleAnswer?.success ? roleAnswer.data : NO_ROLES;
  // Null stands for a new account. A linked one whose data are absent becomes {}, so that it isn't
  // taken for a new one.
  const account = identity.isLinked ? (identity.existingUserData ?? {}) : null;
  // Worked out again on each render from the account, the roles and the field. What is checked and
  // sent is choice.roleId, not the field's own value.
  const choice = roleChoice(account, roles, form.watch('roleId'));
  const { hasAccess: canSetSalary } = usePermissionGuard({
    accion: 'sueldo',
    module: 'payroll',
    permissionLevel: 'update',
  });
  const creating = useCreateEmployee();
  // Undefined until they are read, so the dialog is blocked for lack of positions only once the
  // list is known to be empty.
  const { data: positions } = useEmployeePositions();
  /** Of an attempt without an answer: asked about again, it would be refused as that of the account just created. */
  const [unansweredEmail, setUnansweredEmail] = useState<string | null>(null);

  const { isLinked } = identity;
  const storeEmail = useMissingEmail(identity);
  const { setValue } = form;
  // That account keeps its own. A short one in the field that is now gone would stop the form without a reason.
  useEffect(() => {
    if (isLinked) setValue('password', '');
  }, [isLinked, setValue]);

  // The stable callback keeps the effect below from running again when the identity changes with a
  // render, which would put the initial e-mail over what was typed since. It also means that a
  // later initialEmail isn't followed.
  const prefill = useStableCallback(() => initialEmail && identity.prefillEmail(initialEmail));
  useEffect(() => void prefill(), [prefill]);

  const propose = useProposals(form);
  // Both fields are proposed even when the position has nothing for them: going from one with a
  // department to one without proposes '', which takes the earlier proposal back.
  function suggest({ defaultDepartment, roleKey }: EmployeePosition) {
    propose('department', defaultDepartment ?? '');
    // The position names a role by key and the form needs its id: cashier becomes the id of the
    // role with that key. Without a key, or when that role isn't among those this user may assign,
    // '' is proposed.
    propose('roleId', (roleKey && roles.find(({ key }) => key === roleKey)?.id) || '');
  }

  // Builds one of two bodies from the same employment: with a userId for an existing account, or
  // with the personal data from which a new one is made. Optional texts that are empty go as null,
  // and a salary is sent only by who may set it.
  function employeeOf(values: EmployeeFormState, userId: string | null): EmployeeOfUser | EmployeeWithNewUser {
    const employment = {
      ...(choice.roleId && { roleId: choice.roleId }),
      positionId: values.positionId,
      department: values.department || null,
      startDate: values.startDate,
      branchId: values.branchId || branchId,
      monthlySalary: canSetSalary ? parseSalaryInput(values.monthlySalary) : null,
      emergencyContactName: values.emergencyContactName || null,
      emergencyContactPhone: values.emergencyContactPhone || null,
      workEmail: values.workEmail || null,
      workPhone: values.workPhone || null,
      isTrainer: values.isTrainer,
    };
    // Returns before the personal data and the password, so neither goes along in the hire of a
    // linked account.
    if (userId) return { ...employment, userId };
    const { firstName, lastName, email, phone, birthDate, gender, address } = identity.toUserPayload();
    return {
      ...employment,
      firstName,
      lastName: lastName || null,
      email,
      phone: phone || null,
      birthDate: birthDate || null,
      gender: gender || null,
      address: address || null,
      ...(values.password.trim() && { password: values.password, mustChangePassword: values.mustChangePassword }),
    };
  }

  // The schema can't demand the role, because whether one is needed depends on the account. The
  // error is set on the field, and true means that the save may go on.
  function requireRole(): boolean {
    const isMissing = choice.isRequired && !choice.roleId;
    if (isMissing) form.setError('roleId', { message: choice.missing });
    return !isMissing;
  }

  // The order matters: first the checks that need no server, then the account, then its missing
  // e-mail, and the hire last. A hire that fails is thrown on after its message, and true is
  // returned once the employee exists, even if the week failed.
  async function save(values: EmployeeFormState) {
    if (!requireRole()) {
      setTab('personal');
      return false;
    }
    if (!identity.validate()) {
      setTab('personal');
      throw new ActionError('Revisa los campos de identidad marcados.');
    }
    const isRepeated = !isLinked && identity.values.email === unansweredEmail;
    const account = isRepeated ? { ok: true, userId: null } : await identity.ensureResolvedOnSubmit();
    if (!account.ok) throw new ActionError(account.message ?? '');
    // Tried before the hire, but a refusal, for instance because somebody else has the e-mail,
    // doesn't stop it. What comes back is kept until the hire has succeeded, since only then is
    // there an employee to tell about.
    const tellMissingEmail = await storeEmail(account.userId);
    try {
      const { retryWeek } = await creating.mutateAsync({
        employee: employeeOf(values, account.userId),
        schedules: values.week,
      });
      // The employee exists at this point and only the week is missing, so the form isn't sent
      // again: that would repeat the hire. The toast offers to send the week alone.
      if (retryWeek) tellMissingWeek(retryWeek);
      else toast.success('Empleado creado correctamente');
      tellMissingEmail();
    } catch (error) {
      // After a certain refusal nothing was created, so the next save checks the e-mail again.
      // Otherwise the account may exist, and its e-mail is remembered. A linked account is known
      // by its id and needs none of this.
      setUnansweredEmail(isLinked || esRechazoSeguro(error) ? null : identity.values.email);
      toast.error('Error al guardar', { description: messageForUser(error, 'Error al crear el empleado') });
      throw error;
    }
    return true;
  }

  return (
    <EmployeeFormShell
      {...dialog}
      form={form}
      title="Añadir Nuevo Empleado"
      description="Completa la información para registrar un nuevo empleado."
      submitLabel="Guardar Empleado"
      // At once: whoever leaves to create one loses what was typed here.
      disabledReason={
        creating.reason ?? (positions?.length === 0 ? 'Crea antes un puesto, en la pestaña Puestos' : undefined)
      }
      alsoInvalid={Object.values(identity.fieldErrors).filter(Boolean).length}
      tab={tab}
      onTab={setTab}
      onSubmit={save}
      notice={tab === 'personal' && <WeekNotice form={form} onOpen={() => setTab('schedule')} />}
      identity={<UserIdentitySection api={identity} />}
      employment={
        <>
          <AccountFields form={form} choice={choice} />
          <EmploymentFields form={form} employee={null} canSetSalary={canSetSalary} onPosition={suggest} />
        </>
      }
    />
  );
}

/** Whoever may hire needn't be allowed to enter the week later, so it can be sent again from here. */
function tellMissingWeek(retry: () => Promise<boolean>) {
  // Stays until it is dismissed, because the retry lives only in this toast.
  toast.warning('Empleado creado, pero fallaron los horarios', {
    description: 'Reintenta guardar su semana, o captúrala en su ficha, en la pestaña Horario.',
    duration: Infinity,
    action: {
      label: 'Reintentar',
      // A retry that resolves to false shows the same warning again with the same retry, so the
      // user can go on trying.
      onClick: () =>
        void retry().then((isSaved) => (isSaved ? toast.success('Horario guardado') : tellMissingWeek(retry))),
    },
  });
}

/** The other tab may never be opened, and absences, lateness and pay are measured against its week. */
function WeekNotice({ form, onOpen }: { form: ZodForm<EmployeeFormState>; onOpen: () => void }) {
  // Subscribes the notice to the week, so it follows each edit made in the other tab. With no
  // active day the text is empty, which selects the other title and explanation.
  const week = weekText(useWatch({ control: form.control, name: 'week' }));
  return (
    <Alert
      title={week ? `Se guardará su horario: ${week}` : 'Se guardará sin horario'}
      action={
        <Button variant="neutral" size="small" onClick={onOpen}>
          Cambiar horario
        </Button>
      }
    >
      {week
        ? 'De él dependen sus faltas, sus retardos y su sueldo.'
        : 'No tendrá faltas ni retardos, y su sueldo saldrá de las horas que registre.'}
    </Alert>
  );
}
