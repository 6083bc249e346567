/** The gym's catalogue of positions: read from the replica, changed on the server. */

import { useRows } from '@/common/replica/use-rows';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { employeePositions } from '@main/powersync/tables/staff.tables';

/**
 * The record type is derived from the table definition, so a column changed there changes this
 * type too.
 */
export type EmployeePosition = RecordOf<typeof employeePositions>;

/** What a form sends. The key and the place in the list are the server's. */
export interface PositionBody {
  name: string;
  /**
   * Null is a real value here: the body must carry the field, even when the position has no
   * default department.
   */
  defaultDepartment: string | null;
  roleKey: string | null;
  payableFromCash?: boolean;
}

const client = createApiClient('/employee-positions');

const employeePositionsService = {
  create: (body: PositionBody, key?: IdempotencyKey) =>
    restCall(client, 'post', '/', body, 'Failed to create position', key),
  // Takes either some of the form's fields or just isActive, so a position can be switched on or
  // off without sending the rest.
  update: (id: string, body: Partial<PositionBody> | { isActive: boolean }, key?: IdempotencyKey) =>
    restCall(client, 'patch', pathOf(id), body, 'Failed to update position', key),
  delete: (id: string, key?: IdempotencyKey) =>
    restDelete(client, employeePositions, id, 'Failed to delete position', key),
};

/**
 * Handed to useRows as its transform, so callers get records shaped by the table definition rather
 * than raw rows.
 */
const positionOf = (row: Record<string, unknown>) => recordOf(employeePositions, row);

/**
 * Without an argument the list holds only rows with is_active = 1; with includeInactive it holds
 * the others as well. Rows with a deleted_at are left out either way.
 */
export function useEmployeePositions({ includeInactive = false } = {}) {
  const { gymId } = useGymContext();
  // The flag is part of the key because it changes the SQL: otherwise both lists would share one
  // entry. While gymId is null the key says 'none' and the query is disabled.
  return useRows(
    ['employeePositions', gymId ?? 'none', includeInactive],
    `SELECT * FROM employee_positions WHERE deleted_at IS NULL AND gym_id = ? ${includeInactive ? '' : 'AND is_active = 1'}
     ORDER BY sort_order, ${sqlSpanishOrder('name')}`,
    [gymId],
    { transform: positionOf, enabled: gymId !== null },
  );
}

/**
 * An action takes one variable, so the id and the data travel together; data follows the signature
 * of update.
 */
type PositionChange = { id: string; data: Parameters<typeof employeePositionsService.update>[1] };

/** Call it in the dialog itself: repeated after a lost answer, it adds no second position. */
export const useCreatePosition = () =>
  useServerAction({
    send: employeePositionsService.create,
    key: 'kept',
    failure: 'No se pudo crear el puesto',
    mayHaveHappened: 'el puesto sí se haya creado',
  });

export const useUpdatePosition = () =>
  useServerAction({
    // Unpacks the single variable into the separate arguments that update expects.
    send: ({ id, data }: PositionChange, key) => employeePositionsService.update(id, data, key),
    targetOf: ({ id }) => id,
    failure: 'No se pudo actualizar el puesto',
  });

export const useDeletePosition = () =>
  useServerAction({
    send: employeePositionsService.delete,
    // The variable of a deletion is the id itself, not an object that holds it.
    targetOf: (id) => id,
    failure: 'No se pudo eliminar el puesto',
    mayHaveHappened: 'el puesto sí se haya eliminado',
  });
