/** How often and how much of the stock is counted. */
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/inventory-count-policies',
    table: inventoryCountPolicies,
    rights: { create: 'inventory:update', update: 'inventory:update', delete: 'inventory:delete' },
    fields:
      'cadenceDays graceDays intervalDaysA intervalDaysB intervalDaysC maxSkusPerSession paretoCutA paretoCutB ' +
      'rotationWindowDays heldValueFloorB smallCatalogThreshold starvationDays starvationQuota watchDays ' +
      'watchIntervalDays watchCleanStreak watchLookbackDays toleranceUnits toleranceValue isEnabled',
  }),
];
