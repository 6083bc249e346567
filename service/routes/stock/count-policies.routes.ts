/** How often and how much of the stock is counted. */
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';

export default [
  ...crudRoutes({
    path: '/inventory-count-policies',
    table: inventoryCountPolicies,
    rights: { create: 'inventory:update', update: 'inventory:update', delete: 'inventory:delete' },
    fields:
      'cadenceDays graceDays intervalDaysA intervalDaysB intervalDaysC maxSkusPerSession paretoCutA paretoCutB ' +
      'rotationWindowDays heldValueFloorB smallCatalogThreshold starvationDays starvationQuota watchDays ' +
      'watchIntervalDays watchCleanStreak watchLookbackDays toleranceUnits toleranceValue isEnabled',
    // Two computers may each save the first rules while offline. Desks read only one row.
    beforeCreate({ store, session }, row) {
      const other = 'SELECT 1 FROM inventory_count_policies WHERE gym_id = ? AND id <> ? AND deleted_at IS NULL';
      if (store.get(other, session.gymId, String(row.id)))
        throw new Refusal(409, 'El gimnasio ya tiene reglas de conteo: revísalas y vuelve a cambiarlas.');
      return row;
    },
  }),
];
