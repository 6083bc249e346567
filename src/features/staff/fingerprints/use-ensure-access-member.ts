/** Employees pass the door by an access record: a member without a membership. It is created when the first finger is taken. */
import { ActionError } from '@/common/async/action-error';
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { readRow } from '@/common/replica/read-rows';
import { waitForRow } from '@/common/replica/wait-for-row';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { membersWritesService } from '@/features/members/records/public/members-writes-service';

const ACCESS_MEMBER_WAIT_MS = 15_000;

const FIND = 'SELECT id FROM members WHERE user_id = ? AND +deleted_at IS NULL LIMIT 1';

/** By user. A repetition sends the same id, so that an attempt whose answer was lost leaves no second record. */
const records = new Map<string, { id: string; isCreated: boolean }>();

async function findAccessMember(userId: string): Promise<string | null> {
  try {
    return (await readRow<{ id: string }>(FIND, [userId]))?.id ?? null;
  } catch (error) {
    console.error('[Fingerprints] The access record could not be read:', error);
    throw new ActionError('No se pudo consultar el registro de acceso en la réplica local.');
  }
}

export function useEnsureAccessMember() {
  const { gymId } = useGymContext();
  const creation = useServerAction({
    send: membersWritesService.create,
    failure: 'No se pudo crear el registro de acceso para este empleado.',
    mayHaveHappened: 'el registro de acceso sí se haya creado',
  });

  /** Rejects with a text for the user. */
  return async function ensureAccessMember(userId: string): Promise<{ memberId: string; created: boolean }> {
    if (!gymId)
      throw new ActionError('No hay un gimnasio activo en la sesión; vuelve a iniciar sesión e inténtalo de nuevo.');
    const found = (memberId: string, created: boolean) => {
      // Somebody may delete the record later, and then another one is needed.
      records.delete(userId);
      return { memberId, created };
    };
    const known = await findAccessMember(userId);
    if (known) return found(known, false);
    const record = records.get(userId) ?? { id: crypto.randomUUID(), isCreated: false };
    records.set(userId, record);
    if (!record.isCreated) {
      await creation.mutateAsync({ id: record.id, userId, joinDate: await readTodayInGymZone(), status: 'ACTIVE' });
      record.isCreated = true;
    }
    const arrived = await waitForRow(FIND, [userId], ACCESS_MEMBER_WAIT_MS);
    if (!arrived)
      throw new ActionError(
        'El registro de acceso se creó, pero aún no se ha sincronizado en este equipo. Espera unos segundos y vuelve a intentarlo.',
      );
    return found(String(arrived.id), true);
  };
}
