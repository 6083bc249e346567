/** Creating, changing and removing challenges, also offline. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { writeLocally } from '@/common/replica/write-locally';
import { isUnderWay } from '@/common/rules/challenges/challenge-rules';
import { useAuthStore } from '@/common/session/session';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import type { ChallengeStatus } from '@main/powersync/tables/enums';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { type ChallengeInput, parseChallengeRow } from './challenge';

const options = writeOptionsOf(gymChallenges);

/**
 * Turns form values into column values. Prizes that weren't given stay out of the result, so a
 * partial edit leaves the stored ones alone; an empty list is still truthy and is written as "[]",
 * which clears them.
 */
const columnsOf = ({ prizes, ...input }: Partial<ChallengeInput>) => ({
  ...input,
  ...(prizes && { prizes: JSON.stringify(prizes) }),
});

const NOT_WRITTEN = 'Failed to write the challenge';

/**
 * Creation and deletion run their single statement through here, with the id as the result's data
 * and the same failure text as update.
 */
const store = (id: string, statement: SqlStatement) => writeLocally([statement], id, NOT_WRITTEN);

const update = (id: string, changes: ChangesOf<typeof gymChallenges>) =>
  updateRow(gymChallenges, id, changes, { data: id, failure: NOT_WRITTEN });

async function createChallenge(input: ChallengeInput): Promise<ResultEnvelope<string>> {
  // Read from the store at the moment of writing, since this runs outside rendering, where a hook
  // can't be called.
  const gymId = useAuthStore.getState().currentGymContext?.gymId;
  if (!gymId) return refusedResult('No hay gym en contexto.');
  // The id is made here, so a creation needs no answer from the server. One reading of the clock
  // serves both timestamps, which therefore start out equal.
  const [id, now] = [crypto.randomUUID(), new Date().toISOString()];
  // The fixed fields come after the spread, so nothing in the input can replace the id, the gym or
  // the DRAFT status.
  const row = { ...columnsOf(input), id, gymId, status: 'DRAFT', createdAt: now, updatedAt: now };
  return store(id, buildInsert(gymChallenges.name, row, options));
}

/** It may have begun, or been published or cancelled at another desk, while its form was open here. */
async function editChallenge({ id, data }: { id: string; data: Partial<ChallengeInput> }) {
  // Read afresh instead of relying on what the form was opened with. If no row comes back, both
  // checks below are skipped and the outcome is left to updateRow.
  const row = await readRow('SELECT * FROM gym_challenges WHERE id = ?', [id]);
  const stored = row && parseChallengeRow(row);
  // Checked before the dates, so a cancelled challenge whose start has passed is refused for being
  // cancelled.
  if (stored?.status === 'CANCELLED') return refusedResult('El reto está cancelado: ya no se puede editar.');
  if (stored && isUnderWay(stored, Date.now())) return refusedResult('El reto ya empezó: ya no se puede editar.');
  return update(id, columnsOf(data));
}

export const useCreateGymChallenge = () =>
  useLocalWrite({ write: createChallenge, failure: 'Error al crear el reto en la réplica.' });

export const useUpdateGymChallenge = () =>
  useLocalWrite({ write: editChallenge, failure: 'Error al actualizar el reto.' });

export const useSetGymChallengeStatus = () =>
  useLocalWrite({
    // Goes straight to update without the checks of editChallenge, so a challenge that has already
    // begun can still be cancelled.
    write: ({ id, status }: { id: string; status: ChallengeStatus }) => update(id, { status }),
    failure: 'Error al cambiar el estado del reto.',
  });

export const useDeleteGymChallenge = () =>
  useLocalWrite({
    write: (id: string) => store(id, buildDelete(gymChallenges.name, id)),
    failure: 'Error al eliminar el reto.',
  });
