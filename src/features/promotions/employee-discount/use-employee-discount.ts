/** The staff's discount: read live from the replica, changed on the server. */
import { useRecord } from '@/common/replica/use-rows';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import type { SqlRow } from '@main/bridge/types/db.types';
import { employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import type { EmployeeDiscountConfig } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import type { EmployeeDiscountBody } from './employee-discount-form';
import { employeeDiscountService } from './employee-discount-service';

/**
 * Kept outside the hook so that each render passes the same function.
 */
const configOf = (row: SqlRow): EmployeeDiscountConfig => recordOf(employeeDiscountConfig, row);

/** Null for a gym that has never saved one. */
export function useEmployeeDiscountConfig() {
  const { gymId } = useGymContext();
  // The gym is part of the key, which keeps the settings of different gyms apart. Rows marked as
  // deleted count as absent, so they too lead to the null case.
  return useRecord(
    ['employee-discount-config', gymId ?? 'none'],
    'SELECT * FROM employee_discount_config WHERE gym_id = ? AND deleted_at IS NULL LIMIT 1',
    [gymId ?? ''],
    { transform: configOf },
  );
}

/**
 * Nothing is written to the replica here: the saved row comes back through the live read above.
 */
export function useUpsertEmployeeDiscountConfig() {
  const failure = 'Error al guardar configuración de descuento';
  return useServerAction({
    send: (body: EmployeeDiscountBody) => employeeDiscountService.upsert(body),
    failure,
  });
}

/**
 * The extra text is for an answer that leaves open whether the plans were stored. It names the
 * plans, since a general wording could be taken to mean the settings sent just before.
 */
export function useSetEligibleMemberships() {
  const failure = 'Error al guardar membresías elegibles';
  return useServerAction({
    send: (ids: string[]) => employeeDiscountService.setEligibleMemberships(ids),
    failure,
    mayHaveHappened: 'las membresías elegibles sí se hayan guardado',
  });
}
