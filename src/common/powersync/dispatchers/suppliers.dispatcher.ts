/** The suppliers of the gym's products. */
import { suppliers } from '@main/powersync/tables/products.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(suppliers, '/suppliers')];
