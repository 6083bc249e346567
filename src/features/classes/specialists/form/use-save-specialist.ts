/** The save button of the specialist form. */
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { ROUTES } from '@/common/routing/routes';
import { useLeavePage } from '@/common/routing/use-leave-page';
import { toast } from '@/common/ui/feedback/toast';
import type { UserIdentityApi } from '@/features/people/identity/public/use-user-identity-section';
import { useMissingEmail } from '@/features/people/users/public/missing-email';
import type { RolPorOmision } from '@/features/settings/roles/public/default-role';
import { useDefaultRoleCheck } from '@/features/settings/roles/public/use-default-role-check';
import { fetchSpecialist } from '../public/specialists';
import { formOfSpecialist, profileBodyOf, type SpecialistFormState } from './specialist-form';
import { createSpecialistSaver, type Person } from './specialist-saver';

/**
 * What was and wasn't stored when the specialist went through but some of the services did not.
 */
export interface PartialSaveReport {
  headline: string;
  saved: string[];
  failed: string[];
}

/**
 * Empty optional values are left out instead of being sent as null or as empty text. `userId` is
 * there only when the person already has an account.
 */
function personOf(payload: ReturnType<UserIdentityApi['toUserPayload']>, userId: string | null): Person {
  const { firstName, lastName, email, phone, birthDate, gender, address } = payload;
  return {
    ...(userId && { userId }),
    firstName,
    lastName,
    email,
    ...(phone && { phone }),
    ...(birthDate && { birthDate }),
    ...(gender && { gender }),
    ...(address && { address }),
  };
}

interface SaveOptions {
  /** Undefined for a new specialist. */
  stored: { id: string; form: SpecialistFormState } | undefined;
  identity: UserIdentityApi;
  roleRule: RolPorOmision;
  /** Just before the page is left. */
  onSaved: () => void;
}

/**
 * Saves in a fixed order: first the specialist, whose id the services need, then the services, and
 * the page is left only when nothing failed. After a partial failure the user stays on the form
 * with a report and can press save again.
 */
export function useSaveSpecialist({ stored, identity, roleRule, onSaved }: SaveOptions) {
  const leaveFor = useLeavePage();
  const checkRole = useDefaultRoleCheck(roleRule, 'No puedes dar de alta este especialista.');
  const storeEmail = useMissingEmail(identity);
  // Created once, through the state initialiser, because the saver has to remember between presses
  // what is already stored. For the same reason `stored` is read only on the first render; a later
  // value doesn't change the basis for comparison.
  const [saver] = useState(() =>
    createSpecialistSaver(
      stored
        ? {
            id: stored.id,
            profile: profileBodyOf(stored.form),
            services: stored.form.services,
            // Passes no services, so the slot and durations of this profile mean nothing. The
            // saver takes only the week and the booking rules from it.
            async readProfile() {
              const specialist = await fetchSpecialist(stored.id);
              return specialist && profileBodyOf(formOfSpecialist(specialist, []));
            },
          }
        : null,
    ),
  );
  const [report, setReport] = useState<PartialSaveReport | null>(null);

  const action = useAction(async (form: SpecialistFormState) => {
    setReport(null);
    // Filled in by `resolvePerson`, but shown only once the specialist is stored, so a failed
    // attempt doesn't announce them. When nobody has to be created they stay as they are and
    // nothing is shown.
    let roleNotice: { titulo: string; descripcion: string } | null = null;
    let tellMissingEmail = () => {};

    // Called by the saver only when a specialist has to be created. The identity comes first,
    // since the role check and the email both need its `userId`, and a refused role stops the
    // attempt before `storeEmail` runs.
    async function resolvePerson(): Promise<Person | null> {
      const { ok, userId, message } = await identity.ensureResolvedOnSubmit();
      if (!ok) {
        if (message) toast.error(message);
        return null;
      }
      const { refusal, notice } = await checkRole(userId, userId && identity.existingUserData?.rolDeLaCuenta);
      if (refusal) {
        toast.error(refusal);
        return null;
      }
      roleNotice = notice;
      tellMissingEmail = await storeEmail(userId);
      return personOf(identity.toUserPayload(), userId);
    }

    try {
      const specialistId = await saver.saveSpecialist(profileBodyOf(form), resolvePerson);
      // `resolvePerson` gave up and has dealt with its own message, so there is nothing to add
      // here.
      if (specialistId === null) return;
      // The cast is needed because TypeScript doesn't follow the assignment inside
      // `resolvePerson`: it would still take the variable for null and the branch below for
      // unreachable.
      const notice = roleNotice as { titulo: string; descripcion: string } | null;
      if (notice) toast.warning(notice.titulo, { description: notice.descripcion });
      tellMissingEmail();
      const failed = await saver.saveServices(specialistId, form.services);
      // Failed services come back as a list instead of being thrown, so the ones that worked can
      // be reported beside them.
      if (failed.length > 0) {
        setReport({
          headline: stored
            ? 'Los cambios se guardaron sólo en parte'
            : 'El especialista quedó registrado, pero faltan servicios',
          saved: [
            stored ? 'Ficha del especialista actualizada' : 'Ficha del especialista creada',
            ...form.services
              .filter((service) => saver.wasCreated(service.id))
              .map(({ name }) => `Servicio «${name}» creado`),
          ],
          failed,
        });
        const what =
          failed.length === 1 ? 'Una operación no se completó.' : `${failed.length} operaciones no se completaron.`;
        toast.error(`${what} Revisa el detalle y vuelve a guardar: sólo se reintentará lo que falta.`);
        return;
      }
      toast.success(stored ? 'Especialista actualizado exitosamente' : 'Especialista registrado exitosamente');
      onSaved();
      leaveFor(ROUTES.APPOINTMENTS.LIST);
    } catch (error) {
      // Reached when the specialist could not be stored, among others. The error ends here as a
      // toast, and the page stays open for another attempt.
      console.error('Error creating specialist:', error);
      toast.error((error instanceof Error && error.message) || 'Error desconocido al registrar especialista');
    }
  });

  return { save: action.mutate, isSaving: action.isPending, report };
}
