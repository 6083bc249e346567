/** The gym's one row of settings, which a new gym may not have yet. */
import { randomUUID } from 'node:crypto';
import { gymConfigurations } from '@main/powersync/tables/gym.tables';
import type { Bookkeeper } from './bookkeeper';
import { changeRow, createRow } from './resources';
import type { Call } from './routes';
import type { Row, RowOf } from './rows';

/**
 * Finds the settings of the caller's gym, preferring the row updated last if there are several,
 * and stores changes in that same row or in a new one.
 */
export const gymConfigurationOf = ({ store, session }: Bookkeeper) =>
  store.get<RowOf<typeof gymConfigurations>>(
    'SELECT * FROM "GYM_CONFIGURATIONS" WHERE gym_id = ? AND deleted_at IS NULL ORDER BY updated_at DESC',
    session.gymId,
  );

export function changeGymConfiguration(call: Call, changes: Row): void {
  const current = gymConfigurationOf(call);
  // A new row gets a random id unless `changes` brings its own, which is spread later and wins.
  if (current) changeRow(call, gymConfigurations, current.id, changes);
  else createRow(call, gymConfigurations, { id: randomUUID(), ...changes });
}
