/** Employees pass the door by an access record: a member without a membership. It is created when the first finger is taken. */
import { ActionError } from '@/common/async/action-error';
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { waitForRow } from '@/common/replica/wait-for-row';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { membersWritesService } from '@/features/members/records/public/members-writes-service';
import { members } from '@main/powersync/tables/members.tables';

const ACCESS_MEMBER_WAIT_MS = 15_000;

const NOT_MOVED = 'No se pudo cambiar la sucursal de su registro de acceso.';

const FIND = 'SELECT id, preferred_branch_id FROM members WHERE user_id = ? AND +deleted_at IS NULL LIMIT 1';

interface AccessRecord {
  id: string;
  /** Its terminals admit them. */
  preferred_branch_id: string | null;
}

interface Enrolled {
  userId: string;
  /** Where they work; null for the whole gym. */
  branchId: string | null;
}

/** By user. A repetition sends the same id, so that an attempt whose answer was lost leaves no second record. */
const records = new Map<string, { id: string; isCreated: boolean }>();

async function findAccessMember(userId: string): Promise<AccessRecord | null> {
  try {
    return await readRow<AccessRecord>(FIND, [userId]);
  } catch (error) {
    console.error('[Fingerprints] The access record could not be read:', error);
    throw new ActionError('No se pudo consultar el registro de acceso en la réplica local.');
  }
}

/** Whoever takes the finger may belong to another branch than the terminals here. */
async function branchOfTerminals(): Promise<string | null> {
  const devices = await answerOf(() => window.api!.accessControl.listDevices(), {
    log: '[Fingerprints] No terminals:',
  });
  return (devices.success && devices.data.find(({ isActive, branchId }) => isActive && branchId)?.branchId) || null;
}

export function useEnsureAccessMember() {
  const { gymId, branchId: ownBranchId } = useGymContext();
  const creation = useServerAction({
    send: membersWritesService.create,
    failure: 'No se pudo crear el registro de acceso para este empleado.',
    mayHaveHappened: 'el registro de acceso sí se haya creado',
  });
  const move = useLocalWrite({
    write: ({ id, preferredBranchId }: { id: string; preferredBranchId: string }) =>
      updateRow(members, id, { preferredBranchId }, { data: null, failure: NOT_MOVED }),
    failure: NOT_MOVED,
  });

  /** Rejects with a text for the user. */
  return async function ensureAccessMember({
    userId,
    branchId,
  }: Enrolled): Promise<{ memberId: string; created: boolean }> {
    if (!gymId)
      throw new ActionError('No hay un gimnasio activo en la sesión; vuelve a iniciar sesión e inténtalo de nuevo.');
    const found = (memberId: string, created: boolean) => {
      // Somebody may delete the record later, and then another one is needed.
      records.delete(userId);
      return { memberId, created };
    };
    const known = await findAccessMember(userId);
    if (known) {
      if (branchId && known.preferred_branch_id !== branchId)
        await move.mutateAsync({ id: known.id, preferredBranchId: branchId });
      return found(known.id, false);
    }
    const record = records.get(userId) ?? { id: crypto.randomUUID(), isCreated: false };
    records.set(userId, record);
    if (!record.isCreated) {
      const doorBranchId = branchId ?? (await branchOfTerminals()) ?? ownBranchId;
      if (!doorBranchId) throw new ActionError('Asígnale una sucursal al empleado: sus terminales lo dejarán pasar.');
      const fields = { userId, branchId: doorBranchId, joinDate: await readTodayInGymZone(), status: 'ACTIVE' };
      await creation.mutateAsync({ id: record.id, ...fields });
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
