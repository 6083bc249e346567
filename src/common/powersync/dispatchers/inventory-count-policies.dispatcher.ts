/** How often and how much of the stock is counted. */
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(inventoryCountPolicies, '/inventory-count-policies')];
